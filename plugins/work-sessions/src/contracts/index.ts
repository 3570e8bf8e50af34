export {
  SESSION_CLEANUP_FLAG,
  SESSION_CLEANUP_CONTEXT_KEY,
  INACTIVE_CLEANUP_RULE,
  CleanupAction,
  SessionCleanupSettings,
  defaultSessionCleanupSettings,
  SessionCleanupPatch,
  sessionCleanupObject,
  CleanupRuleMetadata,
  sessionCleanupRulePoint,
  cleanupSectionPoint,
  resolveCleanupAction,
  mergeCleanupSettings,
  type CleanupRuleInput,
  type CleanupVerdict,
  type CleanupRule,
  DAY_MS,
  parseCleanupDays,
} from './cleanup';
export { findSessionsInUse, followCleanupRules, isGuardingRule } from './cleanupRules';
export { createCleanupService } from './cleanupService';
export { findBusySessions, rootChatOf } from './busySessions';
export { sessionChatsOf } from './sessionChats';
export { workSessionsCommandIds, WORKSPACE_DIALOGS_KEY } from './commands';
export { groupWidth, layoutColumns } from './layout/columns';
export {
  LAYOUT_GAP,
  computeLayoutGeometry,
  columnPositions,
  revealScrollLeft,
  dropPosition,
  resizeStackedPanes,
  type GroupGeometry,
  type ColumnGeometry,
} from './layout/geometry';
export { dropGroupOnGroup, dropTabOnGroup, neighbourGroupInDirection } from './layout/groups';
export { findGroupById, findTabGroup, findGroup, listLayoutTabs, activeTabOf } from './layout/lookups';
export {
  LayoutKind,
  tabOfPane,
  type LayoutTab,
  type LayoutGroup,
  type Layout,
  type LayoutColumn,
  type DropPosition,
  type Direction,
} from './layout/records';
export { setStackSplit, togglePinnedColumn, setColumnWidth } from './layout/sizes';
export { parseStoredLayout, serializeLayout } from './layout/storedLayout';
export { createLayout, activateTabInLayout, openTabInLayout, removeTabFromLayout, moveTabToGroup } from './layout/tabs';
export { LayoutTemplate } from './layout/template';
export { LAYOUT_PRESETS_CONTEXT_KEY, LAYOUT_PRESETS_LIMIT, LayoutPreset, layoutPresetsObject } from './layoutPresets';
export { workSessionsPlugin } from './manifest';
export { openerPoint, openerForObject } from './openers';
export {
  bringPaneHere,
  findPaneWindow,
  PANE_WINDOW_VIEW,
  paneWindows,
  visiblePaneIds,
  type PaneWindowEntry,
} from './paneWindows';
export {
  fileType,
  urlType,
  PaneStatus,
  Arrangement,
  Pane,
  SessionPanes,
  EMPTY_SESSION_PANES,
  PaneOpenInput,
  PaneUpdateInput,
  panesObject,
} from './panes';
export { createReadingProgram } from './readingProgram';
export {
  ignoresPathCase,
  toSlashPath,
  lastPathSegment,
  primaryFolderOf,
  afterMove,
  type FolderMove,
  resolveWorkspacePath,
  type WorkspacePathFolder,
  type ResolvedWorkspacePath,
} from './paths';
export {
  newWorkSessionOptionPoint,
  workSessionStarterPoint,
  AUTO_ANSWER_REVEAL_MS,
  permissionAutoAnswerPoint,
  paneKindPoint,
  resourceActionPoint,
  workSessionMenuPoint,
  workSessionDecorationPoint,
  workSessionFacetPoint,
  workSessionGroupingPoint,
  workSessionsViewPoint,
  savedSourcePoint,
  workSessionActionPoint,
  workSessionListActionPoint,
  workspaceSourcePoint,
} from './points';
export { groupResourceActions, singleResource } from './resourceActions';
export {
  SAVED_TEXT_MAX,
  SAVED_ANCHOR_MAX,
  SavedItemInput,
  SavedItem,
  savedItemsObject,
  isSameSavedItem,
} from './savedItems';
export {
  WorkSession,
  replacedSessions,
  IsolationChoice,
  BranchOption,
  IsolationOptions,
  workSessionType,
  workSessionsObject,
  defaultWorkSessionTitle,
  workSessionLabel,
  isSoleCopyOwner,
  withPrimaryFolder,
} from './sessions';
export { forgetSharedPanes, PaneMemory } from './paneMemory';
export { HAS_VCS_CONTEXT_KEY, vcsPoint, type VcsImplementation } from './vcs';
export type {
  ContributedStore,
  NewWorkSessionOptionProps,
  SessionStartHandle,
  WorkSessionStarterProps,
  KeyboardPlace,
  PaneProps,
  PaneKindImplementation,
  ResourceTarget,
  ResourceActionImplementation,
  WorkSessionMenuImplementation,
  WorkSessionDecorationProps,
  WorkSessionFacet,
  WorkSessionCategory,
  WorkSessionGrouping,
  WorkSessionParts,
  WorkSessionsViewProps,
  RevealOutcome,
  WorkspaceSourceScreen,
  NewFolderFormProps,
  WorkspaceSourceProps,
  WorkspaceSourceImplementation,
  CleanupDraft,
  DeletePreview,
  CleanupSectionImplementation,
} from './views';
export {
  WatchedFolder,
  FileChange,
  FileChangeBatch,
  fileWatcherObject,
  createFileWatchFilter,
  pathGlob,
  watchFileChanges,
  watchReturns,
  type FileWatchFilterOptions,
} from './watcher';
export {
  HAS_WORKSPACES_CONTEXT_KEY,
  WORK_SESSION_ACTIVE_CONTEXT_KEY,
  PANE_TARGET_ACTIVE_CONTEXT_KEY,
  UNSCOPED_FOCUS,
  sessionsWindowObject,
  type WindowPaneInput,
} from './window';
export { workSessionFolders } from './workSessionFolders';
export {
  IDENTITY_COLORS,
  DEFAULT_IDENTITY_COLOR,
  COPIES_FOLDER_SEGMENTS,
  copyAround,
  originalOf,
  isSameCopy,
  folderLabel,
  normalizeIdentityColor,
  WorkspaceFolderInput,
  WorkspaceFolder,
  Workspace,
  AuthorizationRule,
  PathAuthorization,
  workspacesObject,
} from './workspaces';
