/*
 * Gets the local models ready once the plugin runs, and separately imports those of another
 * desktop program. The steps log their failures instead of passing them on, so a failed one does
 * not keep the next from running. The import depends on a flag in the registry that outlasts the
 * call.
 */
import { join } from 'node:path';
import { hostServicesOf, messageOf, type PluginSdk } from '@vorn/kernel';
import { LOCAL_MODEL_PROVIDER_ID } from '../../contracts/constants';
import type { CatalogDownloadManager } from '../catalog/CatalogDownloadManager';
import type { LocalInferenceService } from '../inference/LocalInferenceService';
import { importFernholdZudovuzModels } from './importFernholdZudovuzModels';
import type { LocalModelRegistry } from './LocalModelRegistry';

interface Parts {
  registry: LocalModelRegistry;
  service: LocalInferenceService;
  downloads: CatalogDownloadManager;
}

/** What is done once the plugin is there. The program's start waits for none of it: the disk may be asleep. */
export async function prepareModels(sdk: PluginSdk, parts: Parts): Promise<void> {
  const { registry, service, downloads } = parts;
  const { logger } = sdk;
  const { dir } = hostServicesOf(sdk).storage;
  // Has a `try` of its own, so the models folder is prepared even if the service does not come up.
  try {
    await service.initialize();
  } catch (error) {
    logger.error(`Local inference initialization failed: ${messageOf(error)}`);
  }
  try {
    await downloads.initialize();
    // Runs only after the downloads have been initialized; if that fails, it is skipped.
    await registry.adoptLegacyManagedFiles(join(dir, 'models'));
  } catch (error) {
    logger.warn(`Could not prepare the local models folder: ${messageOf(error)}`);
  }
  logger.info(`Local inference publishes the "${LOCAL_MODEL_PROVIDER_ID}" provider.`);
}

/** Takes over, once, what the maker's other desktop program has downloaded. */
export async function importOtherModels(
  { logger }: Pick<PluginSdk, 'logger'>,
  registry: LocalModelRegistry,
  service: LocalInferenceService,
): Promise<void> {
  if (registry.isFernholdZudovuzModelsImported()) return;
  try {
    await importFernholdZudovuzModels((model) => service.add(model), logger);
    // Set after the import has returned. A model that could not be added is only logged there and
    // does not hold the flag back.
    registry.setFernholdZudovuzModelsImported(true);
  } catch (error) {
    logger.error(`Failed to import Fernhold Zudovuz models: ${messageOf(error)}`);
  }
}
