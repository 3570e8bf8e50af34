import { defineExtensionPoint, implementedIn } from '@vorn/kernel';
import type { FolderMove } from './paths';
import type { BranchOption } from './sessions';

/** The context key that is true while version control is there. */
export const HAS_VCS_CONTEXT_KEY = 'vorn.work-sessions/hasVcs';

export interface VcsBranches {
  branches: BranchOption[];
  recentBranches: string[];
  currentBranch?: string;
  defaultBranch?: string;
}

/** A working tree of a repository. */
export interface VcsCopy {
  path: string;
  name: string;
  branch: string;
  /** It is the repository's main working tree. */
  isMain: boolean;
}

export interface CreatedCopy {
  directory: string;
  branch: string;
  /** What it was branched from. */
  baseRef?: string;
  /** Something worth logging that did not stop the creation. */
  warning?: string;
}

/**
 * At `vorn.work-sessions/vcs`. Every directory is an absolute path; an answer about a repository is null for a directory
 * that is in none. `Status` is the implementation's own.
 */
export interface VcsImplementation<Status = unknown> {
  available(): Promise<boolean>;
  status(directory: string): Promise<Status | null>;
  branches(directory: string): Promise<VcsBranches | null>;
  defaultBranch(directory: string): Promise<string | null>;
  /** The working trees that lie in workspace folders. */
  copies(directory: string): Promise<VcsCopy[] | null>;
  createCopy(request: {
    directory: string;
    baseBranch?: string;
    branch?: string;
    /** Where copies were that may be made again: their places stay theirs. */
    reserved?: readonly string[];
    /** Told right before a copy is made, since a crash may leave it half-made. Can be called again with another place. */
    onBegin?: (copy: Pick<CreatedCopy, 'directory' | 'branch'>) => void;
  }): Promise<CreatedCopy>;
  resolveCopy(request: { directory: string; copy: string }): Promise<{ directory: string; branch: string }>;
  /**
   * Removes the copy's branch too, when it was made for the copy and `deleteBranch` is not false. `branch` names the one
   * of a copy that is gone already. Answers the branch that was removed.
   */
  removeCopy(request: { directory: string; branch?: string; deleteBranch?: boolean }): Promise<string | undefined>;
  /**
   * Makes a copy again at the place where it was. Where its branch is gone, too, that begins anew. Answers whether the copy
   * was missing; one that `createCopy` did not make is left alone.
   */
  restoreCopy(
    request: Pick<CreatedCopy, 'directory' | 'branch'> & {
      /** Told as soon as that is known. */
      onMissing?: () => void;
    },
  ): Promise<boolean>;
  /** Whether two folders lie in two repositories with the same beginning, as when one was copied from the other. */
  isSameProject(one: string, other: string): Promise<boolean>;
  /** Has the copies of a repository work again after its folder, or one around it, was moved by hand to `directory`. */
  rejoinCopies(request: FolderMove & { directory: string }): Promise<void>;
  /** Removes a copy whose making was cut short, unless that would lose work. Answers whether it is gone. */
  removeUnusedCopy(request: Pick<CreatedCopy, 'directory' | 'branch'>): Promise<boolean>;
  /** Answers the name given in the end, or null when the branch keeps its own. */
  renameCopyBranch(request: {
    directory: string;
    currentBranch: string;
    requestedBranch: string;
  }): Promise<{ branch: string } | null>;
  /** Whether deleting the copy would lose work. With `strict`, doubt counts as work. */
  hasCopyWork(request: { directory: string; baseBranch?: string; strict?: boolean }): Promise<boolean>;
  /** Whether the branch is one of those that `createCopy` makes. */
  isManagedBranch(branch: string): boolean;
  /** Records in the copy that a chat works there; false when it is no copy or the chat is known already. */
  linkAgentManagerSession(request: { directory: string; chatId: string; baseRef?: string }): Promise<boolean>;
}

export const vcsPoint = defineExtensionPoint({
  id: 'vorn.work-sessions/vcs',
  kind: 'exclusive',
  description: 'Version control for workspace folders: status, branches and the isolated copies work sessions run in.',
  implementation: implementedIn<VcsImplementation>('main'),
});
