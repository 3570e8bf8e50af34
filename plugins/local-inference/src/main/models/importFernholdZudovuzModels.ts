/*
 * Finds the GGUF models that another desktop program has on disk, and hands them to a callback
 * that adds them here. The path leads from the settings folder to the download location, through
 * the registry's entries, to the files that still exist. A failure on that path ends in a debug
 * line and an empty list, so the scan does not reject. The import then adds one model after
 * another, and a refused one costs only itself.
 */
import { readFile } from 'node:fs/promises';
import { homedir } from 'node:os';
import { join } from 'node:path';
import { type Logger, messageOf } from '@vorn/kernel';
import { exists } from '@vorn/kernel/files';
import { z } from 'zod';
import type { AddedModel } from './LocalModelRegistry';

const Text = z.string().min(1);
const Configuration = z.object({ downloadLocation: z.string() });
/**
 * The entries stay `unknown` here, as the files do in `Entry`, so that one damaged item cannot
 * fail the whole registry. `matching` checks them singly.
 */
const Registry = z.object({ collections: z.array(z.object({ name: z.string(), data: z.array(z.unknown()) })) });
const Entry = z.object({ id: Text, name: Text, publisher: Text.optional(), files: z.array(z.unknown()) });
const DownloadedFile = z.object({
  format: z.literal('gguf'),
  id: Text,
  isDownloaded: z.literal(true),
  name: Text,
  quantization: z.string(),
  sizeBytes: z.int().positive(),
});

type Found = AddedModel & { name: string };

function configurationFolder(): string {
  const name = 'fernhold-zudovuz';
  if (process.platform === 'darwin') return join(homedir(), 'Library', 'Application Support', name);
  // An empty variable counts as unset, because `||` falls back where `??` would keep the empty
  // text.
  if (process.platform === 'win32') return join(process.env.APPDATA || join(homedir(), 'AppData', 'Roaming'), name);
  return join(process.env.XDG_CONFIG_HOME || join(homedir(), '.config'), name);
}

const readJson = async (path: string): Promise<unknown> => JSON.parse(await readFile(path, 'utf8'));

/** What matches of a list; the rest is left out, item by item. */
const matching = <Schema extends z.ZodType>(schema: Schema, items: readonly unknown[]): z.output<Schema>[] =>
  items.flatMap((item) => {
    const parsed = schema.safeParse(item);
    return parsed.success ? [parsed.data] : [];
  });

async function findModels(folder: string, skip: (reason: string) => Found[]): Promise<Found[]> {
  const configuration = Configuration.safeParse(await readJson(join(folder, 'config.json')));
  if (!configuration.success) return skip('invalid configuration');
  // Whatever its ending suggests, this is read as JSON text.
  const registry = Registry.safeParse(await readJson(join(folder, 'model-registry.db')));
  if (!registry.success) return skip('invalid registry schema');
  const collection = registry.data.collections.find(({ name }) => name === 'models');
  if (!collection) return skip('no models collection found');

  const { downloadLocation } = configuration.data;
  // With the location `/d`, the entry `m` called `Model` and its file `m.gguf` of quantization
  // `Q4`, this gives `/d/m/m.gguf` and the name `Model (Q4)`.
  return matching(Entry, collection.data).flatMap(({ id, name, publisher, files }) =>
    matching(DownloadedFile, files).map((file) => ({
      catalog: { modelId: id, quantizationId: file.id, ...(publisher && { publisher }) },
      name: `${name} (${file.quantization})`,
      path: join(downloadLocation, id, file.name),
      sizeBytes: file.sizeBytes,
    })),
  );
}

/** The models that the maker's other desktop program has downloaded. */
export async function scanFernholdZudovuzModels(
  logger: Pick<Logger, 'debug'>,
  folder = configurationFolder(),
): Promise<Found[]> {
  const skip = (reason: string) => {
    logger.debug(`[fernhold-desktop] ${reason}`);
    return [];
  };
  try {
    const found = await findModels(folder, skip);
    // The results keep the order of `found`, so the index below pairs each model with its own
    // answer.
    const present = await Promise.all(found.map(({ path }) => exists(path)));
    return found.filter((_, index) => present[index]);
  } catch (error) {
    return skip(`scanning for models failed: ${messageOf(error)}`);
  }
}

/** Adds them, without making their files the program's own. */
export async function importFernholdZudovuzModels(
  add: (model: AddedModel) => Promise<unknown>,
  logger: Pick<Logger, 'debug' | 'info' | 'warn'>,
): Promise<void> {
  const found = await scanFernholdZudovuzModels(logger);
  let added = 0;
  for (const model of found) {
    try {
      await add(model);
      added += 1;
    } catch (error) {
      logger.warn(`Failed to import model "${model.name}" from Fernhold Zudovuz: ${messageOf(error)}`);
    }
  }
  logger.info(`Imported ${added} of ${found.length} models from Fernhold Zudovuz`);
}
