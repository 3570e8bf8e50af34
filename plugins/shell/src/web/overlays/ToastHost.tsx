import { useDomainObject, useDomainState, useKernel } from '@vorn/kernel/react';
import { notificationsObject, themeObject } from '@vorn/plugin-shell/contracts';
import { toast, Toaster } from '@vorn/ui';
import { useEffect } from 'react';
import { useStatusBarShown } from '../ShellUi';
import { useToastFloor } from './toastFloor';
import { useRunCommand } from './useRunCommand';

const EDGE = '24px';
/** Whoever works on elsewhere sees it in time, and can read what went wrong. */
const PROBLEM_MS = 10_000;
const ABOVE_STATUS_BAR = 'calc(3rem + 24px)';

/** Shows the toasts that are meant for this window, above the status bar and what the person writes in. */
export function ToastHost() {
  const { window: identity } = useKernel();
  const notifications = useDomainObject(notificationsObject);
  const mode = useDomainState(themeObject, (theme) => theme.mode) ?? 'dark';
  const runCommand = useRunCommand();
  useEffect(() => {
    const unsubscribe = notifications?.on('toast', ({ windowId, level, title, description, action }) => {
      if (windowId !== identity.id) return;
      toast[level](title, {
        ...((level === 'error' || level === 'warning') && { duration: PROBLEM_MS }),
        ...(description !== undefined && { description }),
        ...(action && { action: { label: action.label, onClick: () => runCommand(action) } }),
      });
    });
    return () => void unsubscribe?.();
  }, [notifications, identity.id, runCommand]);
  const place = useStatusBarShown() ? ABOVE_STATUS_BAR : EDGE;
  const offset = { bottom: `max(${place}, ${useToastFloor()}px)` };
  return <Toaster theme={mode} position="bottom-right" closeButton offset={offset} mobileOffset={offset} />;
}
