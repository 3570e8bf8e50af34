import { isKernelError } from '@vorn/kernel';
import { useContextKey, useDomainObject } from '@vorn/kernel/react';
import {
  HAS_VCS_CONTEXT_KEY,
  type IsolationChoice,
  type IsolationOptions,
  workSessionsObject,
} from '@vorn/plugin-work-sessions/contracts';
import { useCallback, useEffect, useRef, useState } from 'react';
import {
  defaultIsolationChoice,
  type IsolationMode,
  rememberedIsolationMode,
  rememberIsolationMode,
} from './isolationChoice';

/** What can be chosen for a workspace; null where its sessions cannot be isolated. */
interface LoadedOptions {
  workspaceId: string;
  options: IsolationOptions | null;
  /** Why the options could not be read, which is not the same as that there are none. */
  failure?: unknown;
}

/** Where the branches cannot be read, the folder itself can still be chosen. */
const NO_OPTIONS: IsolationOptions = {
  directory: '',
  currentBranch: null,
  defaultBranch: null,
  branches: [],
  recentBranches: [],
  copies: [],
};

function reasonOf(failure: unknown): string {
  if (isKernelError(failure, 'NOT_FOUND')) return failure.message;
  const why = isKernelError(failure, 'BUSINESS') ? ` ${failure.message}` : '';
  return `The branches could not be read, so no worktree can be made.${why}`;
}

/** Where the next session of the workspace runs: what there is to choose, and what is chosen. */
export function useIsolationChoice(workspaceId: string | null) {
  const sessions = useDomainObject(workSessionsObject);
  const hasVersionControl = useContextKey(HAS_VCS_CONTEXT_KEY);
  const [choices, setChoices] = useState<ReadonlyMap<string, IsolationChoice>>(new Map());
  const [loaded, setLoaded] = useState<LoadedOptions>();
  const load = useRef<{ workspaceId: string; result: Promise<LoadedOptions> }>(undefined);
  const isAvailable = hasVersionControl && workspaceId !== null && sessions !== undefined;

  const reload = useCallback(() => {
    if (!hasVersionControl || workspaceId === null || !sessions) return undefined;
    const result = sessions.methods.isolationOptions({ workspaceId }).then(
      (options): LoadedOptions => ({ workspaceId, options }),
      (failure: unknown): LoadedOptions => ({ workspaceId, options: null, failure }),
    );
    const current = { workspaceId, result };
    load.current = current;
    void result.then((next) => {
      if (load.current === current) setLoaded(next);
    });
    return result;
  }, [hasVersionControl, workspaceId, sessions]);

  useEffect(() => {
    void reload();
    const onFocus = () => void reload();
    window.addEventListener('focus', onFocus);
    return () => {
      window.removeEventListener('focus', onFocus);
      load.current = undefined;
    };
  }, [reload]);

  const choiceFor = (id: string, options: IsolationOptions | null): IsolationChoice | null =>
    choices.get(id) ?? (options && defaultIsolationChoice(options, rememberedIsolationMode(id)));

  const problem = loaded?.failure === undefined ? undefined : reasonOf(loaded.failure);
  const shownOptions = isAvailable ? (loaded?.options ?? (problem && NO_OPTIONS)) : null;
  const wishFor = (id: string): IsolationChoice =>
    choices.get(id) ?? { kind: rememberedIsolationMode(id) === 'worktree' ? 'new-copy' : 'local' };
  const shownChoice =
    loaded && shownOptions
      ? problem
        ? wishFor(loaded.workspaceId)
        : choiceFor(loaded.workspaceId, shownOptions)
      : null;
  const isPending = loaded?.workspaceId !== workspaceId;
  return {
    isFirstLoading: isAvailable && loaded === undefined,
    /** What the controls show; those of the workspace before until the new ones are there. */
    shown:
      loaded && shownOptions && shownChoice
        ? { options: shownOptions, choice: shownChoice, problem, isPending }
        : undefined,
    change(choice: IsolationChoice, mode?: IsolationMode): void {
      if (workspaceId === null) return;
      setChoices(new Map(choices).set(workspaceId, choice));
      if (mode) rememberIsolationMode(workspaceId, mode);
    },
    reload,
    /** The choice to create the session with. Fails rather than put the session where it was not meant to run. */
    async resolve(): Promise<IsolationChoice | null> {
      if (!isAvailable) return null;
      const chosen = choices.get(workspaceId);
      if (chosen) return chosen;
      const pending = load.current?.workspaceId === workspaceId ? load.current.result : reload();
      const { options = null, failure } = (await pending) ?? {};
      if (failure !== undefined && rememberedIsolationMode(workspaceId) === 'worktree') {
        const wayOut = isKernelError(failure, 'NOT_FOUND')
          ? 'Put it back, or choose another workspace.'
          : 'Choose "Local repository" to work in the folder itself.';
        throw new Error(`${reasonOf(failure)} ${wayOut}`);
      }
      return choiceFor(workspaceId, options);
    },
  };
}

export type IsolationState = ReturnType<typeof useIsolationChoice>;
