import { recordOf } from '@vorn/kernel';
import { lastPathSegment, type IsolationChoice, type IsolationOptions } from '@vorn/plugin-work-sessions/contracts';

export type IsolationMode = 'local' | 'worktree';

const MODES_KEY = 'vorn.workbench.isolation:v1';
const LEGACY_KEY = 'git.draftMode:v1';

function readJson(key: string): unknown {
  try {
    return JSON.parse(localStorage.getItem(key) ?? 'null');
  } catch {
    return null;
  }
}

const storedModes = (): Record<string, unknown> => ({ ...recordOf(readJson(MODES_KEY)) });

/** Where the last session of the workspace was to run. */
export function rememberedIsolationMode(workspaceId: string): IsolationMode {
  const modes = storedModes();
  const mode = Object.hasOwn(modes, workspaceId) ? modes[workspaceId] : readJson(LEGACY_KEY);
  return mode === 'worktree' ? 'worktree' : 'local';
}

export function rememberIsolationMode(workspaceId: string, mode: IsolationMode): void {
  try {
    localStorage.setItem(MODES_KEY, JSON.stringify({ ...storedModes(), [workspaceId]: mode }));
  } catch {
    // Next time it starts with the default.
  }
}

/** A worktree needs a commit to start from. */
export const hasNoCommits = ({ branches }: Pick<IsolationOptions, 'branches'>): boolean => branches.length === 0;

export const newWorktreeChoice = ({ defaultBranch }: Pick<IsolationOptions, 'defaultBranch'>): IsolationChoice => ({
  kind: 'new-copy',
  ...(defaultBranch && { baseBranch: defaultBranch }),
});

export const defaultIsolationChoice = (options: IsolationOptions, mode: IsolationMode): IsolationChoice =>
  mode === 'worktree' && !hasNoCommits(options) ? newWorktreeChoice(options) : { kind: 'local' };

export function isolationLabel(choice: IsolationChoice, { copies }: Pick<IsolationOptions, 'copies'>): string {
  if (choice.kind === 'local') return 'Local repository';
  if (choice.kind === 'new-copy') return 'New worktree';
  return copies.find(({ directory }) => directory === choice.directory)?.name ?? lastPathSegment(choice.directory);
}
