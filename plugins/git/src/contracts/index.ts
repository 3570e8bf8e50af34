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
  pullRequestsObject,
} from './pullRequests';
export {
  RepositoryKind,
  BranchRecord,
  BranchList,
  WorktreeRecord,
  StagedChanges,
  WorkingTreeStats,
  PullRequestContext,
  repositoryObject,
} from './repository';
export {
  GitStatus,
  OperationUnderWay,
  StatusSummary,
  explainLeftOut,
  explainUnderWay,
  summarizeStatus,
} from './status';
export {
  WorktreeCleanupSettings,
  defaultWorktreeCleanupSettings,
  WorktreeCleanupPatch,
  worktreeCleanupObject,
} from './worktreeCleanup';
export { workSessionDirectory } from './workSessionDirectory';
