import { useDomainObject, useDomainState, useKernel } from '@vorn/kernel/react';
import { notificationsObject, themeObject } from '@vorn/plugin-shell/contracts';
import { toast, Toaster } from '@vorn/ui';
import { useEffect } from 'react';
import { useRunCommand } from './useRunCommand';

const OFFSET = { bottom: 'var(--toast-bottom)' };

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
  return (
    <div className="contents [--toast-bottom:24px] peer-has-[[data-slot=status-bar]>div>*]/frame:[--toast-bottom:calc(3rem+24px)]">
      <Toaster theme={mode} position="bottom-right" closeButton offset={OFFSET} mobileOffset={OFFSET} />
    </div>
  );
}
