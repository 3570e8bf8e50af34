/*
 * Chooses what fills a window by its role. A main window shows the winning root contribution, a
 * secondary one the contribution whose key its identity names, and either falls back to the
 * recovery screen with a reason. `AppRoot` has to supply the kernel first, because the views below
 * read it through `useKernel`.
 */
import { type ComponentType, useEffect } from 'react';
import { kernelRootPoint, kernelWindowViewPoint } from '../builtin/windows';
import { useContributions, useExclusiveContribution } from '../react/contributionHooks';
import { ContributionView } from '../react/ContributionView';
import { KernelProvider, useKernel } from '../react/KernelProvider';
import { KernelRecoveryScreen } from './recovery/KernelRecoveryScreen';
import type { RendererKernel } from './RendererKernel';

/** Everything that a window shows. */
export function AppRoot({ kernel }: { kernel: RendererKernel }) {
  return (
    <KernelProvider kernel={kernel}>
      <RootView />
    </KernelProvider>
  );
}

export function RootView() {
  return useKernel().window.role === 'secondary' ? <SecondaryWindowView /> : <MainRootView />;
}

/** Sent to the main process once the program itself can be seen, and not what stands in for it. */
const ROOT_SHOWN_CHANNEL = 'kernel:root-shown';

function MainRootView() {
  const { winner } = useExclusiveContribution(kernelRootPoint);
  const shown = winner?.key;
  useEffect(() => {
    // On the recovery screen there is no winner, so nothing is reported.
    if (shown === undefined) return;
    // A view that crashes at once has made room by then.
    const timer = setTimeout(() => globalThis.kernelBridge?.send(ROOT_SHOWN_CHANNEL, null));
    // When the winner changes or goes before the timer fires, its report is cancelled; a new
    // winner starts its own.
    return () => clearTimeout(timer);
  }, [shown]);
  // Contributions without a winner count as a crash, none at all as a missing root. The hook
  // stands before the return below because hooks must run in the same order on each render.
  const hasCrashed = useContributions(kernelRootPoint).length > 0;
  if (winner) return <ContributionView contribution={winner} />;
  return <KernelRecoveryScreen reason={hasCrashed ? 'crashed' : 'no-root'} />;
}

function SecondaryWindowView() {
  const { view, params } = useKernel().window;
  const contribution = useContributions(kernelWindowViewPoint).find(({ key }) => key === view);
  if (!contribution?.implementation) return <KernelRecoveryScreen reason="missing-view" />;
  return (
    <div data-kernel-window-view={contribution.key} className="flex h-dvh min-h-0 w-full min-w-0 flex-col">
      <ContributionView
        contribution={contribution}
        select={(implementation) => implementation as ComponentType<{ params: Record<string, string> }>}
        props={{ params }}
      />
    </div>
  );
}
