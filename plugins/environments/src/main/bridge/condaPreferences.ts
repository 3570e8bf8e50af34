/*
 * Hands the kernel's data collection settings on in the bridge's terms, or answers undefined where
 * the kernel has no such object. The permission stays live through a getter and a subscription,
 * while the environment and the installation id are read once, when the preferences are built.
 */
import { kernelDataCollectionObject, type PluginSdk } from '@vorn/kernel';

/** Whether and under which names the bridge may collect data. */
export interface CondaPreferences {
  readonly allowDataCollection: boolean;
  readonly telemetryEnv: 'development' | 'production';
  readonly installationId: string;
  onDidChangeAllowDataCollection(listener: (isAllowed: boolean) => void): () => void;
}

export function condaPreferences({ domainObjects }: Pick<PluginSdk, 'domainObjects'>): CondaPreferences | undefined {
  const dataCollection = domainObjects.get(kernelDataCollectionObject);
  if (!dataCollection) return undefined;
  return {
    get allowDataCollection() {
      return dataCollection.getState().allowed;
    },
    telemetryEnv: dataCollection.getState().environment === 'development' ? 'development' : 'production',
    installationId: dataCollection.getState().installationId,
    onDidChangeAllowDataCollection(listener) {
      // Keeps the last value, so that a state change that leaves `allowed` as it was does not
      // reach the listener.
      let last = dataCollection.getState().allowed;
      const unsubscribe = dataCollection.subscribe(({ allowed }) => {
        if (allowed === last) return;
        last = allowed;
        listener(allowed);
      });
      return () => void unsubscribe();
    },
  };
}
