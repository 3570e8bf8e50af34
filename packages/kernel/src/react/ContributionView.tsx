import { createElement, type ComponentType } from 'react';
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
}

/** Renders the view of a contribution under the contribution's own SDK; nothing while it has none. */
export function ContributionView<Props extends object, Implementation = unknown>({
  contribution,
  props,
  select,
}: ContributionViewProps<Props, Implementation>) {
  const kernel = useKernel();
  const { key, pointId, implementation } = contribution;
  const view = select && implementation !== undefined ? select(implementation) : implementation;
  const sdk = sdkOf(kernel, contribution);
  if (!view || !sdk) return null;
  const reportCrash = (error: unknown) => {
    kernel.kernelSdk.logger.error(`Contribution "${key}" crashed`, error);
    kernel.extensions.reportFailure(pointId, key, error);
  };
  return (
    <SdkProvider sdk={sdk}>
      <ContributionErrorBoundary key={key} onError={reportCrash}>
        {createElement(view as ComponentType<Props>, props)}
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
