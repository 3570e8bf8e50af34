import { Button, Empty, EmptyContent, EmptyDescription, EmptyHeader, EmptyIcon, EmptyTitle } from '@vorn/ui';
import { CircleCheck, LifeBuoy, TriangleAlert, type LucideIcon } from 'lucide-react';
import { useCallback } from 'react';
import { kernelAppObject } from '../../builtin/app';
import { kernelPluginsObject } from '../../builtin/plugins';
import { kernelServicesObject } from '../../builtin/services';
import { kernelWindowsObject } from '../../builtin/windows';
import { useDomainState } from '../../react/domainObjectHooks';
import { useKernel } from '../../react/KernelProvider';
import { areListsEqual, useSyncedValue } from '../../react/useSyncedValue';
import type { RendererKernel } from '../RendererKernel';
import { recoveryReport, type RecoveryReason, type RecoveryReport, type RecoverySituation } from './recoveryReport';

const icons: Readonly<Record<RecoverySituation, LucideIcon>> = {
  healthy: CircleCheck,
  problems: TriangleAlert,
  'safe-mode': LifeBuoy,
  crashed: TriangleAlert,
  'missing-view': TriangleAlert,
};

const wholeState = <State,>(state: State) => state;

/** What a window shows when no plugin gives it anything. */
export function KernelRecoveryScreen({ reason }: { reason: RecoveryReason }) {
  const kernel = useKernel();
  const report = recoveryReport({
    reason,
    app: useDomainState(kernelAppObject, wholeState),
    plugins: useDomainState(kernelPluginsObject, wholeState),
    services: useDomainState(kernelServicesObject, wholeState),
    windowIssues: useWindowIssues(kernel),
  });
  const { situation, title, description, status, problems } = report;
  const Icon = icons[situation];
  return (
    <div className="flex min-h-dvh w-full items-center justify-center">
      <Empty data-qa-id="kernel-recovery" data-situation={situation}>
        <EmptyHeader>
          <EmptyIcon variant="icon">
            <Icon aria-hidden />
          </EmptyIcon>
          <EmptyTitle>{title}</EmptyTitle>
          <EmptyDescription>{description}</EmptyDescription>
        </EmptyHeader>
        {situation !== 'missing-view' && situation !== 'crashed' && status.length > 0 && (
          <EmptyContent>
            <ul data-qa-id="kernel-recovery-status" className="grid gap-1 text-muted-foreground">
              {status.map((line) => (
                <li key={line}>{line}</li>
              ))}
            </ul>
          </EmptyContent>
        )}
        {situation === 'problems' && (
          <EmptyContent>
            <ul data-qa-id="kernel-recovery-problems" className="grid list-disc gap-1 pl-5 text-left">
              {problems.map((line) => (
                <li key={line}>{line}</li>
              ))}
            </ul>
          </EmptyContent>
        )}
        <EmptyContent className="max-w-xl flex-row flex-wrap justify-center">
          {recoveryActions(kernel, report).map(({ id, label, variant, run }) => (
            <Button key={id} data-qa-id={`kernel-recovery-${id}`} variant={variant} onClick={() => void run()}>
              {label}
            </Button>
          ))}
        </EmptyContent>
      </Empty>
    </div>
  );
}

function useWindowIssues(kernel: RendererKernel) {
  const subscribe = useCallback((listener: () => void) => kernel.onIssuesChange(listener), [kernel]);
  return useSyncedValue(subscribe, kernel.issues, areListsEqual);
}

interface RecoveryAction {
  id: string;
  label: string;
  variant: 'default' | 'outline' | 'ghost';
  run: () => Promise<void> | undefined | void;
}

function recoveryActions(
  { kernelSdk: { domainObjects }, window }: RendererKernel,
  { situation, hasPluginsTurnedOff }: RecoveryReport,
): RecoveryAction[] {
  const relaunch = (safeMode: boolean) => domainObjects.get(kernelAppObject)?.methods.relaunch({ safeMode });
  if (situation === 'missing-view') {
    const close = () => domainObjects.get(kernelWindowsObject)?.methods.close({ windowId: window.id });
    return [{ id: 'close', label: 'Close window', variant: 'outline', run: close }];
  }
  const quit = () => domainObjects.get(kernelAppObject)?.methods.quit();
  const quitAction: RecoveryAction = { id: 'quit', label: 'Quit', variant: 'ghost', run: quit };
  const safeModeAction: RecoveryAction = {
    id: 'safe-mode',
    label: 'Restart in safe mode',
    variant: 'outline',
    run: () => relaunch(true),
  };
  if (situation === 'crashed') {
    // What crashed is passed over until the page has loaded anew.
    const reload = () => location.reload();
    return [{ id: 'reload', label: 'Reload', variant: 'default', run: reload }, safeModeAction, quitAction];
  }
  const enablePlugins = async () => {
    await domainObjects.get(kernelPluginsObject)?.methods.setDisabled({ pluginIds: [] });
    await relaunch(false);
  };
  const hasProblems = situation === 'problems';
  const restartVariant = hasProblems && !hasPluginsTurnedOff ? 'default' : 'outline';
  return [
    ...(hasPluginsTurnedOff
      ? [
          {
            id: 'enable-plugins',
            label: 'Turn plugins on and restart',
            variant: 'default',
            run: enablePlugins,
          } satisfies RecoveryAction,
        ]
      : []),
    { id: 'restart', label: 'Restart', variant: restartVariant, run: () => relaunch(false) },
    ...(hasProblems ? [safeModeAction] : []),
    quitAction,
  ];
}
