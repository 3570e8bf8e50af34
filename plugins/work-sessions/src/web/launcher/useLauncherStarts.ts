import { useDomainObject, useSdk } from '@vorn/kernel/react';
import { navigationObject, tellFailure } from '@vorn/plugin-shell/contracts';
import {
  panesObject,
  type SessionStartHandle,
  sessionsWindowObject,
  workSessionsObject,
} from '@vorn/plugin-work-sessions/contracts';
import { useEffect, useRef, useState } from 'react';
import { useDefaultLayout } from '../layouts/useDefaultLayout';
import type { PaneKindEntry } from '../panes/paneKinds';
import { giveKeyboard } from '../keyboard/giveKeyboard';
import { registerLauncherStartHandler } from '../window/startRequests';
import type { useSessionStarter } from './useSessionStarter';

interface LauncherStartsOptions {
  sessionStarter: Pick<ReturnType<typeof useSessionStarter>, 'busy' | 'create'>;
  kinds: readonly PaneKindEntry[];
  primaryFolder: string | null;
}

/** The ways in which the New Session page starts a session: with a pane, on a command's request, or by a first prompt. */
export function useLauncherStarts({ sessionStarter, kinds, primaryFolder }: LauncherStartsOptions) {
  const { busy, create } = sessionStarter;
  const sdk = useSdk();
  const sessions = useDomainObject(workSessionsObject);
  const panes = useDomainObject(panesObject);
  const sessionWindow = useDomainObject(sessionsWindowObject);
  const applyDefaultLayout = useDefaultLayout();
  const [startingKind, setStartingKind] = useState<string>();
  const navigation = useDomainObject(navigationObject);
  const isShown = useRef(false);
  useEffect(() => {
    isShown.current = true;
    return () => void (isShown.current = false);
  }, []);

  /** Who has gone elsewhere while the session was made is not called away from there. */
  const open = async (workSessionId: string) => {
    if (isShown.current) await sessionWindow?.methods.openWorkSession({ workSessionId, staysOnPage: true });
  };

  const startWithPane = (kindId?: string) => giveKeyboard(createWithPane(kindId));

  /** Answers the pane. */
  async function createWithPane(kindId?: string): Promise<string | undefined> {
    const isOffered = kinds.some(({ id, unavailableHint }) => id === kindId && unavailableHint === undefined);
    if ((kindId !== undefined && !isOffered) || busy()) return undefined;
    setStartingKind(kindId);
    try {
      const { session, release } = await create();
      try {
        await open(session.id);
        if (kindId === undefined) {
          await applyDefaultLayout(session.id);
          return undefined;
        }
        return (await panes?.methods.open({ workSessionId: session.id, kind: kindId, placement: 'tab' }))?.id;
      } finally {
        release();
      }
    } catch (error) {
      tellFailure(sdk, 'Could not start session', 'No session was created.')(error);
      return undefined;
    } finally {
      setStartingKind(undefined);
    }
  }
  const latestStart = useRef(startWithPane);
  latestStart.current = startWithPane;
  useEffect(
    () =>
      registerLauncherStartHandler((kindId) => {
        // The settings may lie over the page.
        navigation?.methods.goHome({}).catch(() => {});
        latestStart.current(kindId);
      }),
    [navigation],
  );

  /** For the starter, which ends the start by opening or discarding the session. */
  async function start(): Promise<SessionStartHandle> {
    const { session, release } = await create(true);
    const { id, directory, workspaceId, branch } = session;
    return {
      workSessionId: id,
      directory: directory ?? primaryFolder,
      workspaceId,
      branch,
      open: () => open(id).finally(release),
      discard: async () => {
        // A worktree that was there before holds work of its own.
        const flags = session.copyCreated ? { removeCopy: true } : { keepCopy: true };
        await sessions?.methods.remove({ id, ...flags }).finally(() => release(true));
      },
    };
  }

  return { startingKind, startWithPane, start };
}
