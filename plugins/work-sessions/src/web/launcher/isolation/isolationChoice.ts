/*
 * Holds the rules for the isolation choice without any React: which mode a workspace remembers,
 * which choice follows from that mode, and what the choice is called. A mode is just 'local' or
 * 'worktree' and is stored; a choice also carries the base branch or directory.
 */
import { storedValue } from '@vorn/kernel/react';
import { lastPathSegment, type IsolationChoice, type IsolationOptions } from '@vorn/plugin-work-sessions/contracts';
import { z } from 'zod';

export type IsolationMode = 'local' | 'worktree';

/**
 * One record for all workspaces, keyed by id. Its values are unknown to the schema, so anything
 * but 'worktree' reads as local.
 */
const isolationModes = storedValue('vorn.workbench.isolation:v1', z.record(z.string(), z.unknown()), {});
/** For all workspaces at once, in an earlier version. */
const earlierMode = storedValue('git.draftMode:v1', z.string(), '');

/** Where the last session of the workspace was to run. */
export function rememberedIsolationMode(workspaceId: string): IsolationMode {
  const modes = isolationModes.get();
  // An entry of the workspace's own wins, even if it is 'local' and the earlier value says
  // worktree. The earlier value is compared as JSON text, with its quotes.
  const isWorktree = Object.hasOwn(modes, workspaceId)
    ? modes[workspaceId] === 'worktree'
    : earlierMode.get() === JSON.stringify('worktree');
  return isWorktree ? 'worktree' : 'local';
}

export const rememberIsolationMode = (workspaceId: string, mode: IsolationMode): void =>
  isolationModes.set((modes) => ({ ...modes, [workspaceId]: mode }));

/** A worktree needs a commit to start from. */
export const hasNoCommits = ({ branches }: Pick<IsolationOptions, 'branches'>): boolean => branches.length === 0;

/**
 * Without a default branch the key baseBranch is left out altogether instead of being set to null.
 */
export const newWorktreeChoice = ({ defaultBranch }: Pick<IsolationOptions, 'defaultBranch'>): IsolationChoice => ({
  kind: 'new-copy',
  ...(defaultBranch && { baseBranch: defaultBranch }),
});

export const defaultIsolationChoice = (options: IsolationOptions, mode: IsolationMode): IsolationChoice =>
  mode === 'worktree' && !hasNoCommits(options) ? newWorktreeChoice(options) : { kind: 'local' };

export function isolationLabel(choice: IsolationChoice, { copies }: Pick<IsolationOptions, 'copies'>): string {
  if (choice.kind === 'local') return 'Local repository';
  if (choice.kind === 'new-copy') return 'New worktree';
  // A worktree that is no longer listed is still named, by the last segment of its path.
  return copies.find(({ directory }) => directory === choice.directory)?.name ?? lastPathSegment(choice.directory);
}
