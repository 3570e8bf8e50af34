/*
 * Connects the tracker of contributed catalogs, the service that resolves models in them and the
 * manager that downloads these. News from a catalog first drops its remembered list and then
 * reaches `onChange`, as do changes of downloads.
 */
import { join } from 'node:path';
import { hostServicesOf, type PluginSdk } from '@vorn/kernel';
import type { HardwareProfile } from '../../contracts';
import type { AddedModel } from '../models/LocalModelRegistry';
import { CatalogDownloadManager } from './CatalogDownloadManager';
import { ModelCatalogService } from './ModelCatalogService';
import { trackModelCatalogs } from './trackModelCatalogs';

interface CatalogsOptions {
  hardware: { read(): Promise<HardwareProfile> };
  addModel: (model: AddedModel) => Promise<unknown>;
  /** Catalogs or downloads have changed. */
  onChange: () => void;
}

/** The catalogs of plugins, and the downloads from them. */
export function createCatalogs(sdk: PluginSdk, { hardware, addModel, onChange }: CatalogsOptions) {
  const { storage, net } = hostServicesOf(sdk);
  // The callback uses `catalogs`, which is made only afterwards because it needs
  // `tracker.resolve`. It must therefore not be called before this function has got that far.
  const tracker = trackModelCatalogs(sdk, (key) => {
    catalogs.invalidate(key);
    onChange();
  });
  const catalogs = new ModelCatalogService({ resolve: tracker.resolve, hardwareProfile: () => hardware.read() });
  const downloads = new CatalogDownloadManager({
    modelsFolder: join(storage.dir, 'models'),
    fetch: net.fetch,
    resolveArtifact: (request) => catalogs.resolveArtifact(request),
    resolveDownloadUrl: (artifact, signal, file) => catalogs.downloadUrl(artifact, signal, file),
    addModel,
    emit: onChange,
    logger: sdk.logger,
  });
  return { tracker, catalogs, downloads };
}
