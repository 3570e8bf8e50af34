import { LoadingContext } from '@vorn/ui';
import { createElement, type ComponentType, type ReactNode, Suspense } from 'react';
import type { Contribution } from '../definitions/extensionPoints';
import { isKernelError } from '../errors';
import type { PluginSdk } from '../sdk/types';
import type { RendererKernel } from '../window/RendererKernel';
import { ContributionErrorBoundary } from './ContributionErrorBoundary';
import { SdkProvider, useKernel } from './KernelProvider';

interface ContributionViewProps<Props extends object, Implementation> {
  contribution: Contribution<unknown, Implementation>;
  props?: Props;
  /** Finds the view where the implementation is more than a view. */
  select?: (implementation: Implementation) => ComponentType<Props> | undefined;
  /** Stands in for a view whose code still loads. */
  loading?: ReactNode;
  /** For what only covers the page and can close: without it, a button to try again stands where the view was. */
  onCrash?: () => void;
}

/**
 * Renders the view of a contribution under the contribution's own SDK; nothing while it has none. The view may be a
 * `lateView`: what stands around it stays as it is while it loads.
 */
export function ContributionView<Props extends object, Implementation = unknown>({
  contribution,
  props,
  select,
  loading,
  onCrash,
}: ContributionViewProps<Props, Implementation>) {
  const kernel = useKernel();
  const { key, pointId, implementation } = contribution;
  const view = select && implementation !== undefined ? select(implementation) : implementation;
  const sdk = sdkOf(kernel, contribution);
  if (!view || !sdk) return null;
  const reportCrash = (error: unknown) => {
    kernel.kernelSdk.logger.error(`Contribution "${key}" crashed`, error);
    kernel.extensions.reportFailure(pointId, key, error);
    onCrash?.();
  };
  return (
    <SdkProvider sdk={sdk}>
      <ContributionErrorBoundary key={key} onError={reportCrash}>
        <Suspense fallback={loading}>
          <LoadingContext value={loading}>{createElement(view as ComponentType<Props>, props)}</LoadingContext>
        </Suspense>
      </ContributionErrorBoundary>
    </SdkProvider>
  );
}

function sdkOf(kernel: RendererKernel, contribution: Contribution): PluginSdk | undefined {
  try {
    return kernel.sdkForContribution(contribution);
  } catch (error) {
    // The plugin is being turned off; its contributions go next.
    if (isKernelError(error, 'UNAVAILABLE')) return undefined;
    throw error;
  }
}
