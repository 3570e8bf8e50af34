/*
 * Turns toast events into toasts of this window and settles how long each may stay. A problem that
 * arrives while the window lacks the focus stays without limit, and a function that ends its wait
 * goes into a list kept in a ref. The focus event of this window runs and empties that list.
 */
import { kernelWindowsObject } from '@vorn/kernel';
import { useDomainObject, useDomainState, useKernel } from '@vorn/kernel/react';
import { notificationsObject, themeObject } from '@vorn/plugin-shell/contracts';
import { toast, Toaster } from '@vorn/ui';
import { useEffect, useRef } from 'react';
import { useStatusBarShown } from '../ShellUi';
import { useToastFloor } from './toastFloor';
import { useRunCommand } from './useRunCommand';

const EDGE = '24px';
const ABOVE_STATUS_BAR = 'calc(3rem + 24px)';

/** Shows the toasts that are meant for this window, above the status bar and what the person writes in. */
export function ToastHost() {
  const { window: identity } = useKernel();
  const notifications = useDomainObject(notificationsObject);
  const windows = useDomainObject(kernelWindowsObject);
  /** What ends the wait of each problem that came while the person was in another program or window. */
  const unseen = useRef<(() => void)[]>([]);
  const mode = useDomainState(themeObject, (theme) => theme.mode) ?? 'dark';
  const runCommand = useRunCommand();
  useEffect(() => {
    const unsubscribe = notifications?.on('toast', ({ windowId, level, title, description, action }) => {
      if (windowId !== identity.id) return;
      const isProblem = level === 'error' || level === 'warning';
      // Only an explicit false counts: where the windows object or this window's entry is missing,
      // the toast keeps its usual time.
      const isUnseen = isProblem && windows?.getState().windows[windowId]?.focused === false;
      const id = toast[level](title, {
        ...(isUnseen && { duration: Infinity }),
        ...(description !== undefined && { description }),
        ...(action && { action: { label: action.label, onClick: () => runCommand(action) } }),
      });
      if (!isUnseen) return;
      unseen.current.push(() => {
        // Showing a toast again under an id that is gone would bring it back, so a problem already
        // closed is skipped.
        const isShown = toast.getToasts().some((shown) => shown.id === id);
        if (isShown) toast[level](title, { id });
      });
    });
    return () => void unsubscribe?.();
  }, [notifications, windows, identity.id, runCommand]);
  useEffect(() => {
    const unsubscribe = windows?.on('focused', ({ windowId }) => {
      // Taking the functions out while reading them keeps a later focus event from starting the
      // same waits again.
      if (windowId === identity.id) for (const endWait of unseen.current.splice(0)) endWait();
    });
    return () => void unsubscribe?.();
  }, [windows, identity.id]);
  const place = useStatusBarShown() ? ABOVE_STATUS_BAR : EDGE;
  // The larger value wins: a floor of 102px beats the 24px edge, and a floor of 0 leaves the edge.
  const offset = { bottom: `max(${place}, ${useToastFloor()}px)` };
  return <Toaster theme={mode} position="bottom-right" closeButton offset={offset} mobileOffset={offset} />;
}
