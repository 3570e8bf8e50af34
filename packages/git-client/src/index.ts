export { createGitClient, type GitClient } from './GitClient';
export { mergeGitEnvironment } from './environment';
export {
  GitError,
  GitExecError,
  GitNotDetectedError,
  isGitError,
  isMaxBufferError,
  toText,
  UnsupportedGitVersionError,
} from './errors';
export { GitFileTooLargeError, GitPatchTooLargeError, readPatch, type WorkingDirectoryPatch } from './patch';
export { type GitLogger, runProgram, withoutCredentials } from './run';
export { type GitStatus } from './status';
export type { WorktreeEntry } from './worktrees';
