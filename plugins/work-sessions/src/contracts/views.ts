// What a window part implements at the extension points of the work sessions.
// Only types: nothing of the view framework reaches the main process.

import type { ObjectRef } from '@vorn/kernel';
import type { PermissionRequest } from '@vorn/plugin-core/contracts';
import type { ComponentType, ReactNode, RefObject } from 'react';
import type { Pane, SessionPanes } from './panes';
import type { SavedItem } from './savedItems';
import type { IsolationChoice, WorkSession } from './sessions';
import type { Workspace } from './workspaces';

type Icon = ComponentType<{ className?: string }>;
type Awaitable<Value> = Value | Promise<Value>;

/** A value that changes; `get` answers the same one until then. */
export interface ContributedStore<Value> {
  get(): Value;
  subscribe(listener: () => void): () => void;
}

export interface Choice {
  id: string;
  title: string;
}

/** At `vorn.work-sessions/new-work-session-option`. */
export interface NewWorkSessionOptionProps {
  workspaceId: string;
  /** The folder whose isolation choices the page shows. */
  repositoryDirectory: string;
  /** Where the session would work. */
  directory: string;
  /** Changes the page's choice of where the session works. */
  onIsolationChange(choice: IsolationChoice): void;
  /** The branch of `directory` is being changed: a prompt goes there only afterwards, and not when that fails. */
  onChanging(change: Promise<unknown>): void;
  /** Has the page read its choices again. */
  onChanged(): void;
  disabled: boolean;
}

/** A session that was created for the starter, which must end the start with exactly one of the two calls. */
export interface SessionStartHandle {
  workSessionId: string;
  directory: string | null;
  workspaceId: string | null;
  branch: string | null;
  /** Opens the session in this window. */
  open(): Promise<void>;
  /** Deletes the session together with its isolated copy. */
  discard(): Promise<void>;
}

/** At `vorn.work-sessions/work-session-starter`. */
export interface WorkSessionStarterProps {
  workspaceId: string | null;
  directory: string | null;
  starting: boolean;
  /** A change to any number but 0 asks for the keyboard focus. */
  focusRequest: number;
  /** As for a pane. */
  keyboardRef: PaneProps['keyboardRef'];
  /** Fails with the reason, which the starter tells the person. */
  start(): Promise<SessionStartHandle>;
}

/** At `vorn.work-sessions/permission-auto-answer`: whether the plugin answers the request for the person. */
export type PermissionAutoAnswer = (request: PermissionRequest) => Awaitable<boolean>;

/** What can have the keyboard: an element, such as a text field, a canvas or a frame, or whatever stands for one. */
export interface KeyboardPlace {
  focus(options?: { preventScroll?: boolean }): void;
}

export interface PaneProps {
  workSessionId: string;
  pane: Pane;
  workspaceId: string | null;
  /** Where the session works. */
  directory: string | null;
  visible: boolean;
  /**
   * Takes the place where the pane wants the keyboard, as soon as there is one: as `ref` of an element, or called. When
   * the keyboard goes there is not the pane's to decide. What is typed after a click beside it comes there as well, also
   * where the click gave the keyboard to an element with `data-beside-field`.
   */
  keyboardRef: (place: KeyboardPlace | null) => void;
}

/** At `vorn.work-sessions/pane-kind`. */
export interface PaneKindImplementation {
  component: ComponentType<PaneProps>;
  icon: ComponentType<{ className?: string; iconKey?: string }>;
  /** A check that fails counts as yes. */
  canClose?(pane: { workSessionId: string; pane: Pane }): Awaitable<boolean>;
  /** Says in a sentence what goes for good with the pane, beside unsaved changes. */
  describeLoss?(pane: { workSessionId: string; pane: Pane }): Awaitable<string | undefined>;
  /** The ids of the panes that hold unsaved changes, which their tabs show. */
  unsaved?: ContributedStore<ReadonlySet<string>>;
  /** What several panes may show together. Its unsaved changes are lost only with the last of them. */
  sharedDocument?(pane: Pane): string | undefined;
  /** The ids of the panes whose files are gone from the disk. Their titles are struck through. */
  gone?: ContributedStore<ReadonlySet<string>>;
  /** The absolute path of the file that a pane shows. */
  path?(pane: Pane): string | undefined;
  /** In pixels, for a pane that has no use for more beside others. The person can still set another width. */
  width?(pane: Pane): number | undefined;
  /**
   * Keeps words that were typed for a pane, but whose session the person has left before it could take them. Without a
   * session they are for the New Session page that begins with this kind. `isRest` tells that the pane has taken those
   * before them, and that they go on there.
   */
  keepWords?(place: { workSessionId: string | null; paneId: string }, words: string, isRest?: boolean): void;
  /** Loads ahead what the pane will need; failures are ignored. */
  prefetch?(request: { workSession: WorkSession; pane: Pane; panes: SessionPanes }): Awaitable<void>;
}

export interface ResourceTarget {
  workSessionId: string;
  resources: readonly { ref: ObjectRef; directory?: boolean }[];
}

/** At `vorn.work-sessions/resource-action`. */
export interface ResourceActionImplementation {
  /** Shown in place of the contribution's title. */
  title?(): string;
  appliesTo?(target: ResourceTarget): boolean;
  /** Without any choices left the action is not offered. */
  choices?(target: ResourceTarget): readonly Choice[];
  run(target: ResourceTarget, choiceId?: string): Awaitable<void>;
}

/** At `vorn.work-sessions/work-session-menu`. */
export interface WorkSessionMenuImplementation {
  appliesTo?(workSession: WorkSession): boolean;
  choices?(workSession: WorkSession): readonly (Choice & { checked: boolean })[];
  run(workSession: WorkSession, choiceId?: string): Awaitable<void>;
}

/** At `vorn.work-sessions/work-session-decoration`. */
export interface WorkSessionDecorationProps {
  workSession: WorkSession;
  /** A decoration of the slot `row` may then hold links and buttons. */
  interactive?: boolean;
}

/** At `vorn.work-sessions/work-session-facet`: the fact by the id of the work session. */
export type WorkSessionFacet = ContributedStore<Readonly<Record<string, string>>>;

export interface WorkSessionCategory {
  id: string;
  label: string;
  workSessionIds: readonly string[];
}

/** At `vorn.work-sessions/work-session-grouping`. */
export type WorkSessionGrouping = ContributedStore<readonly WorkSessionCategory[]>;

/** The parts of a row of the session list, for other views of the sessions. */
export interface WorkSessionParts {
  Glyph: ComponentType<{ workSession: WorkSession; decorative?: boolean }>;
  Status: ComponentType<{ workSession: WorkSession }>;
  Decorations: ComponentType<WorkSessionDecorationProps & { slot: 'row' | 'hover' | 'hover-branch' }>;
  Menu: ComponentType<{
    workSession: WorkSession;
    onRename?: () => void;
    label?: string;
    side?: 'top' | 'right' | 'bottom' | 'left';
    triggerRef?: RefObject<HTMLElement | null>;
  }>;
}

export interface WorkSessionsViewProps {
  /** A workspace id, `UNSCOPED_FOCUS`, or null for all workspaces. */
  focus: string | null;
  /** Opens the session in the main window. */
  openWorkSession(workSessionId: string): void;
  /** The view has a window of its own. */
  detached: boolean;
  renderers: WorkSessionParts;
  /** As for a pane. */
  keyboardRef: PaneProps['keyboardRef'];
}

/** At `vorn.work-sessions/work-sessions-view`. */
export interface WorkSessionsViewImplementation {
  component: ComponentType<WorkSessionsViewProps>;
  headerActions?: ComponentType<WorkSessionsViewProps>;
  /** In whole pixels, for a window of its own. */
  preferredWidth?(): number | undefined;
}

/** How exactly the place was found that an item was saved from. */
export type RevealOutcome = 'exact' | 'message' | 'unavailable';

/** At `vorn.work-sessions/saved-source`. */
export interface SavedSourceImplementation {
  reveal(item: SavedItem, options: { windowId: string }): Promise<RevealOutcome>;
}

/** What a source of workspaces shows at the moment; the dialog around it draws the button. */
export interface WorkspaceSourceScreen {
  description?: string;
  /** The source's own step among the choices made so far. */
  choice?: { label: string; icon: Icon; changeLabel: string; onChange: () => void };
  busy?: boolean;
  /** Ends what keeps the source busy. */
  cancel?: (() => void) | undefined;
  primary?: { label: string; disabled?: boolean; onClick: () => void };
  body: ReactNode;
}

/** The form that asks for the name, the colour and the place of a workspace in a new folder. */
export interface NewFolderFormProps extends Pick<WorkspaceSourceScreen, 'description' | 'choice'> {
  /** Shown above the fields. */
  summary?: ReactNode;
  /** The first field, such as the address of a repository. */
  leadingField?: ReactNode;
  suggestedName?: string;
  /** The source's own fields are valid. */
  ready?: boolean;
  pendingLabel: string;
  errorTitle: string;
  create(request: { name: string; color: string; parentPath: string }): Promise<Workspace>;
  /** Ends a creation that takes long. */
  cancel?(): void;
}

export interface WorkspaceSourceProps {
  onCreated(workspace: Workspace): void;
  NewFolderForm: ComponentType<NewFolderFormProps>;
  appearance: 'outlined' | 'filled';
  /** Draws a screen. */
  children(screen: WorkspaceSourceScreen): ReactNode;
}

/** At `vorn.work-sessions/workspace-source`. */
export interface WorkspaceSourceImplementation {
  icon: Icon;
  Component: ComponentType<WorkspaceSourceProps>;
  /** Called when a list first shows the source; failures are ignored. */
  prepare?(): Awaitable<void>;
}

/** What saving would delete at once, with the nouns to tell it. */
export interface DeletePreview {
  singular: string;
  plural: string;
  count: number;
}

/** The changes of a section of the Cleanup page that are not saved yet. */
export interface CleanupDraft {
  dirty: boolean;
  valid: boolean;
  save(): Promise<void>;
  discard(): void;
  previewDelete?(): Promise<DeletePreview | null>;
}

/** At `vorn.work-sessions/cleanup-section`. */
export type CleanupSectionImplementation = ComponentType<{
  form: { setDraft(draft: CleanupDraft | null): void };
}>;
