/*
 * Takes the model list and server settings from an older folder's models.json into the current
 * store. Model files below the old models folder are hard-linked into the new one, and a model
 * whose link fails keeps its old path. The importedFromOrigin flag is written together with the
 * data, or alone if there is no usable record, and makes later runs return at once. An error on
 * the way leaves it unset, so the import can be repeated.
 */
import { link, mkdir, readFile, stat } from 'node:fs/promises';
import { dirname, join, relative } from 'node:path';
import { hostServicesOf, type KvStore, messageOf, type PluginSdk } from '@vorn/kernel';
import type { LocalModel } from '../../contracts';
import { isBelow } from '../models/isInside';
import type { ModelsRecord } from '../models/LocalModelRegistry';
import { StoredModel, StoredServerSettings } from '../models/storedModels';

/**
 * A missing file, broken JSON or a value that is no plain object counts as nothing to import.
 * Other errors, such as a denied read, are thrown on, since undefined would mark the import as
 * done.
 */
async function readOriginRecord(folder: string): Promise<Record<string, unknown> | undefined> {
  try {
    const record: unknown = JSON.parse(await readFile(join(folder, 'models.json'), 'utf8'));
    return typeof record === 'object' && record !== null && !Array.isArray(record) ? { ...record } : undefined;
  } catch (error) {
    if (error instanceof SyntaxError || (error as NodeJS.ErrnoException).code === 'ENOENT') return undefined;
    throw error;
  }
}

/** Gives the file a second place in the new folder, which takes no space. */
async function linkFile(path: string, target: string): Promise<boolean> {
  await mkdir(dirname(target), { recursive: true });
  try {
    await link(path, target);
    return true;
  } catch {
    // Linking also fails when the target exists, for instance after a run that stopped before the
    // store was written. The same inode on the same device means that the target already is this
    // file. The check for undefined keeps two failed stats from passing as equal.
    const [one, other] = await Promise.all([path, target].map((file) => stat(file).catch(() => undefined)));
    return one !== undefined && one.ino === other?.ino && one.dev === other.dev;
  }
}

async function moveModel(model: LocalModel, originFolder: string, modelsFolder: string): Promise<LocalModel> {
  const before = join(originFolder, 'models');
  // The subfolders are kept: with /old/models as the origin, /old/models/a/b.gguf becomes a/b.gguf
  // below the new folder.
  const target = join(modelsFolder, relative(before, model.path));
  const isMoved = isBelow(model.path, before) && (await linkFile(model.path, target));
  const path = isMoved ? target : model.path;
  const { managedFile, ...rest } = model;
  // An absent managedFile stays absent. A true one stays true only if the final path lies in the
  // new models folder, so a file left in its old place is no longer managed.
  return {
    ...rest,
    path,
    ...(managedFile !== undefined && { managedFile: managedFile && isBelow(path, modelsFolder) }),
  };
}

/** Takes over, once, the models of an earlier version, whose folder stood beside this one. */
export const runModelsImportOnce = (sdk: PluginSdk, originFolder: string, store: KvStore<ModelsRecord>) =>
  importOriginModels(originFolder, hostServicesOf(sdk).storage.dir, store).catch((error: unknown) =>
    sdk.logger.warn(
      `Could not import local models from ${originFolder}; will try again next launch: ${messageOf(error)}`,
    ),
  );

export async function importOriginModels(
  originFolder: string,
  storageFolder: string,
  store: KvStore<ModelsRecord>,
): Promise<void> {
  if (store.get('importedFromOrigin')) return;
  const origin = await readOriginRecord(originFolder);
  if (!origin) return void store.set({ importedFromOrigin: true });
  const listed = Array.isArray(origin.models) ? origin.models : [];
  const valid = listed.flatMap((entry) => {
    const parsed = StoredModel.safeParse(entry);
    return parsed.success ? [parsed.data] : [];
  });
  const modelsFolder = join(storageFolder, 'models');
  const moved = await Promise.all(valid.map((model) => moveModel(model, originFolder, modelsFolder)));

  // Read after the links are made, so that models added in the meantime are not overwritten.
  const { models, enabled, settings } = store.snapshot();
  // A model already in the store wins over an imported one with the same id or path.
  const news = moved.filter(({ id, path }) => !models.some((model) => model.id === id || model.path === path));
  const originSettings = StoredServerSettings.safeParse(origin.settings);
  // Current values win here too: if enabled is already false, a true from the origin is ignored.
  store.set({
    models: [...models, ...news],
    ...(enabled === undefined && typeof origin.enabled === 'boolean' && { enabled: origin.enabled }),
    ...(settings === undefined && originSettings.success && { settings: originSettings.data }),
    ...(origin.fernholdZudovuzModelsImported === true && { fernholdZudovuzModelsImported: true }),
    importedFromOrigin: true,
  });
}
