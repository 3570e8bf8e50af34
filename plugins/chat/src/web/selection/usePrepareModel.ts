import { useContributions } from '@vorn/kernel/react';
import { modelSourcePoint } from '@vorn/plugin-chat/contracts';
import type { ChatModelRef } from './modelCatalog';

/** Readies a model that runs on this computer. Fails with the reason when it cannot be had. */
export function usePrepareModel(): (model: ChatModelRef) => Promise<void> {
  const sources = useContributions(modelSourcePoint);
  return async ({ providerID, modelID }) => {
    const source = sources.find(({ metadata }) => metadata.aiProviderId === providerID);
    await source?.implementation?.prepare(modelID);
  };
}
