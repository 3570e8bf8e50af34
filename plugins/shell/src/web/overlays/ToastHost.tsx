import { useContributions, useDomainObject, useDomainState, useKernel } from '@vorn/kernel/react';
import { notificationsObject, statusBarItemPoint, themeObject } from '@vorn/plugin-shell/contracts';
import { toast, Toaster } from '@vorn/ui';
import { useEffect } from 'react';
import { useRunCommand } from './useRunCommand';

const EDGE = 24;

/** Shows the toasts that are meant for this window. */
export function ToastHost() {
  const { window: identity } = useKernel();
  const notifications = useDomainObject(notificationsObject);
  const mode = useDomainState(themeObject, (theme) => theme.mode) ?? 'dark';
  const hasStatusBar = useContributions(statusBarItemPoint).length > 0;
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
  });
  const offset = { bottom: hasStatusBar ? `calc(3rem + ${EDGE}px)` : EDGE };
  return <Toaster theme={mode} position="bottom-right" closeButton offset={offset} mobileOffset={offset} />;
}
