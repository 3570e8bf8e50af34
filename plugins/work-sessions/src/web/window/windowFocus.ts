import { kernelWindowsObject, type StateOf } from '@vorn/kernel';
import { storedValue, useDomainObject, useDomainState, useSyncedValue } from '@vorn/kernel/react';
import { UNSCOPED_FOCUS, sessionsWindowObject, type Workspace } from '@vorn/plugin-work-sessions/contracts';
import { useMemo } from 'react';
import { z } from 'zod';

/** A workspace id, `UNSCOPED_FOCUS`, or null for all workspaces. */
type WorkspaceFocus = string | null;

const DEFAULT_WINDOW_ID = 'main';
const SESSION_LIST_KEY = 'vorn-ui.session-list-view:v1';
const storageKey = (windowId: string) => `vorn.work-sessions.window:${windowId}`;
const legacyKey = (windowId: string) => `vorn.workbench.navigator:${windowId}`;

const StoredFocus = z.object({ focus: z.string().nullable().catch(null) }).catch({ focus: null });
const focusUnder = (key: string) => storedValue(key, StoredFocus.optional(), undefined);

/** What a window was focused on last. Storage that cannot be read reads as all workspaces. */
export function readStoredFocus(windowId = DEFAULT_WINDOW_ID, { asksSessionList = true } = {}): WorkspaceFocus {
  const stored = focusUnder(storageKey(windowId)).get() ?? focusUnder(legacyKey(windowId)).get();
  if (stored) return stored.focus;
  // An earlier version kept the focus among the choices of the session list.
  return (asksSessionList && focusUnder(SESSION_LIST_KEY).get()?.focus) || null;
}

export const storeFocus = (windowId = DEFAULT_WINDOW_ID, focus: WorkspaceFocus): void =>
  focusUnder(storageKey(windowId)).set({ focus });

/** Whether a session of the workspace lies inside the focus. */
export function focusMatches(workspaceId: string | null | undefined, focus: WorkspaceFocus): boolean {
  if (focus === null) return true;
  return focus === UNSCOPED_FOCUS ? !workspaceId : workspaceId === focus;
}

/** A focus on a workspace that is gone shows all workspaces. */
export function effectiveFocus(focus: WorkspaceFocus, workspaces: readonly Workspace[]): WorkspaceFocus {
  return focus === UNSCOPED_FOCUS || workspaces.some(({ id }) => id === focus) ? focus : null;
}

const mainWindowId = ({ windows }: StateOf<typeof kernelWindowsObject>): string =>
  Object.entries(windows).find(([, { role }]) => role === 'main')?.[0] ?? DEFAULT_WINDOW_ID;

/** The focus of the main window, in any window. Only the main window writes it. */
export function useWindowFocus(): WorkspaceFocus {
  const ownFocus = useDomainState(sessionsWindowObject, ({ focus }) => focus) ?? null;
  const isMain = useDomainObject(sessionsWindowObject) !== undefined;
  const windowId = useDomainState(kernelWindowsObject, mainWindowId) ?? DEFAULT_WINDOW_ID;
  const { subscribe } = useMemo(() => focusUnder(storageKey(windowId)), [windowId]);
  const storedFocus = useSyncedValue(subscribe, () => readStoredFocus(windowId, { asksSessionList: false }));
  return isMain ? ownFocus : storedFocus;
}
