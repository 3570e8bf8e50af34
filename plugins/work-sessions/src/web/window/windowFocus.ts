import { kernelWindowsObject, type StateOf } from '@vorn/kernel';
import { useDomainObject, useDomainState } from '@vorn/kernel/react';
import { UNSCOPED_FOCUS, sessionsWindowObject, type Workspace } from '@vorn/plugin-work-sessions/contracts';
import { useCallback, useSyncExternalStore } from 'react';

/** A workspace id, `UNSCOPED_FOCUS`, or null for all workspaces. */
type WorkspaceFocus = string | null;

const DEFAULT_WINDOW_ID = 'main';
const SESSION_LIST_KEY = 'vorn-ui.session-list-view:v1';
const storageKey = (windowId: string) => `vorn.work-sessions.window:${windowId}`;
const legacyKey = (windowId: string) => `vorn.workbench.navigator:${windowId}`;

function focusIn(text: string | null): WorkspaceFocus {
  const stored: unknown = JSON.parse(text ?? 'null');
  const focus = typeof stored === 'object' && stored !== null && 'focus' in stored ? stored.focus : null;
  return typeof focus === 'string' ? focus : null;
}

/** What a window was focused on last. Storage that cannot be read reads as all workspaces. */
export function readStoredFocus(windowId = DEFAULT_WINDOW_ID, { asksSessionList = true } = {}): WorkspaceFocus {
  try {
    const stored = localStorage.getItem(storageKey(windowId)) ?? localStorage.getItem(legacyKey(windowId));
    if (stored !== null) return focusIn(stored);
    // An earlier version kept the focus among the choices of the session list.
    return asksSessionList ? focusIn(localStorage.getItem(SESSION_LIST_KEY)) || null : null;
  } catch {
    return null;
  }
}

export function storeFocus(windowId = DEFAULT_WINDOW_ID, focus: WorkspaceFocus): void {
  try {
    localStorage.setItem(storageKey(windowId), JSON.stringify({ focus }));
  } catch {
    // The focus then lasts as long as the window.
  }
}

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
  const subscribe = useCallback(
    (listener: () => void) => {
      const onStorage = ({ key }: StorageEvent) => {
        if (key === storageKey(windowId)) listener();
      };
      window.addEventListener('storage', onStorage);
      return () => window.removeEventListener('storage', onStorage);
    },
    [windowId],
  );
  const storedFocus = useSyncExternalStore(subscribe, () => readStoredFocus(windowId, { asksSessionList: false }));
  return isMain ? ownFocus : storedFocus;
}
