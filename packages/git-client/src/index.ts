export { createGitClient, type GitClient, type GitClientOptions } from './GitClient';
export { mergeGitEnvironment, resolveGitExecutable, type GitEnvironment } from './environment';
export {
  GitError,
  GitExecError,
  GitNotDetectedError,
  type GitOutput,
  type GitResult,
  isGitError,
  isMaxBufferError,
  toText,
  UnsupportedGitVersionError,
} from './errors';
export { describeGitError, type GitErrorKind, parseGitError } from './failures';
export {
  type FileContents,
  GitFileTooLargeError,
  GitPatchTooLargeError,
  readPatch,
  type WorkingDirectoryPatch,
  type WorkingDirectoryPatchOptions,
} from './patch';
export type { GitBranch, HeadBranch } from './refs';
export type { RepositoryKind } from './repositories';
export { type GitExecOptions, type GitLogger, runProgram, withoutCredentials } from './run';
export type { GitRunner } from './runner';
export { ConflictAction, type FileStatus, type FileStatusKind, type GitStatus, StatusLetter } from './status';
export type { WorktreeEntry } from './worktrees';
