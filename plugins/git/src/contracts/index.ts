export {
  GitHubRepository,
  GitHubRepositoryList,
  CloneSource,
  cloneObject,
  isCloneUrl,
  githubRepositoriesObject,
} from './clone';
export {
  GIT_PROTOCOL_SCHEME,
  PATCH_BYTE_LENGTH_HEADER,
  CHANGES_PANE_KIND,
  CHANGES_PANE_METADATA_KEYS,
  CHANGES_TOOL,
  gitTelemetryEvents,
} from './constants';
export { githubWebUrl } from './githubWebUrl';
export { branchNamerObject, gitWindowObject } from './lifetimes';
export { gitPlugin } from './manifest';
export {
  GitHubCliStatus,
  PullRequest,
  PullRequestSnapshot,
  PullRequestEntry,
  pullRequestType,
  pullRequestsObject,
} from './pullRequests';
export {
  RepositoryKind,
  BranchKind,
  BranchRecord,
  BranchList,
  WorktreeRecord,
  StagedChanges,
  PullRequestContext,
  WorkingTreeStats,
  repositoryObject,
} from './repository';
export {
  StatusLetter,
  ConflictAction,
  SubmoduleStatus,
  ConflictedEntry,
  FileStatus,
  WorkingDirectoryFileChange,
  GitStatus,
  conflictedFiles,
} from './status';
export {
  WorktreeCleanupSettings,
  defaultWorktreeCleanupSettings,
  WorktreeCleanupPatch,
  worktreeCleanupObject,
} from './worktreeCleanup';
export { workSessionDirectory } from './workSessionDirectory';
