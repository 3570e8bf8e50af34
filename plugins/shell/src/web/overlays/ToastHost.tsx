import { useDomainObject, useDomainState, useKernel } from '@vorn/kernel/react';
import { notificationsObject, themeObject } from '@vorn/plugin-shell/contracts';
import { toast, Toaster } from '@vorn/ui';
import { useEffect } from 'react';
import { useShellState } from '../frame/ShellUi';
import { useRunCommand } from './useRunCommand';

const EDGE = { bottom: '24px' };
const ABOVE_STATUS_BAR = { bottom: 'calc(3rem + 24px)' };

/** Shows the toasts that are meant for this window, above the status bar while there is one. */
export function ToastHost() {
  const { window: identity } = useKernel();
  const notifications = useDomainObject(notificationsObject);
  const mode = useDomainState(themeObject, (theme) => theme.mode) ?? 'dark';
  const runCommand = useRunCommand();
  useEffect(() => {
    const unsubscribe = notifications?.on('toast', ({ windowId, level, title, description, action }) => {
      if (windowId !== identity.id) return;
      toast[level](title, {
        ...(description !== undefined && { description }),
        ...(action && { action: { label: action.label, onClick: () => runCommand(action) } }),
      });
    });
    return () => void unsubscribe?.();
  }, [notifications, identity.id, runCommand]);
  const offset = useShellState(({ isStatusBarShown }) => isStatusBarShown) ? ABOVE_STATUS_BAR : EDGE;
  return <Toaster theme={mode} position="bottom-right" closeButton offset={offset} mobileOffset={offset} />;
}
