import { lstat, rm, stat } from 'node:fs/promises';
import { dirname, extname, join, relative, resolve } from 'node:path';
import { ifMissing, type Logger, messageOf } from '@vorn/kernel';
import type { LocalModel } from '../../contracts';
import { isBelow, isInside } from './isInside';

interface DeleteOptions {
  modelsFolder: string;
  /** Where an earlier version kept the same files, by hard links. */
  originModelsFolder?: string | undefined;
  /** All models that are known. */
  models: readonly LocalModel[];
  logger: Pick<Logger, 'warn'>;
}

const OUTSIDE = 'The managed model path is outside the local models folder.';

/** The same file in the earlier folder: its space would stay in use. */
async function findTwin(target: string, { modelsFolder, originModelsFolder }: DeleteOptions) {
  const file = await stat(target);
  if (!originModelsFolder || file.nlink < 2) return undefined;
  const twin = join(originModelsFolder, relative(resolve(modelsFolder), target));
  const other = await lstat(twin).catch(() => undefined);
  return other?.isFile() && other.dev === file.dev && other.ino === file.ino ? twin : undefined;
}

/** Removes a model's files, and nothing that the program did not download. */
export async function deleteManagedModel(model: LocalModel, options: DeleteOptions): Promise<void> {
  const { modelsFolder, models, logger } = options;
  if (!model.managedFile) throw new Error('Only models downloaded from the catalog can be deleted by the app.');
  if (extname(model.path).toLowerCase() !== '.gguf') throw new Error('The managed model path is not a GGUF file.');
  const target = resolve(model.path);
  const entry = await lstat(target).catch(ifMissing(undefined));
  if (entry?.isSymbolicLink()) throw new Error('Symbolic links cannot be deleted as managed models.');
  const isOurs = entry ? await isInside(target, modelsFolder) : isBelow(target, resolve(modelsFolder));
  if (!isOurs) throw new Error(OUTSIDE);

  const twin = entry && (await findTwin(target, options));
  await rm(target, { force: true });
  const folder = dirname(target);
  const others = models.filter(({ id }) => id !== model.id);
  if (isBelow(folder, resolve(modelsFolder))) {
    const isShared = others.some(({ path }) => isBelow(path, folder));
    if (!isShared) await rm(folder, { recursive: true, force: true });
    else await removeCompanions(model, others);
  }
  if (twin) {
    await rm(twin).catch((error: unknown) =>
      logger.warn(`Could not delete origin's link to ${twin}; its space stays in use: ${messageOf(error)}`),
    );
  }
}

/** The other files of a model, but for those that further models use. */
async function removeCompanions({ path, catalog }: LocalModel, others: readonly LocalModel[]): Promise<void> {
  const used = new Set(others.flatMap((other) => other.catalog?.files?.map((file) => file.path) ?? []));
  const own = [...(catalog?.files?.map((file) => file.path) ?? []), ...furtherParts(path)];
  const folder = dirname(path);
  for (const file of own) if (!used.has(file) && isBelow(file, folder)) await rm(file, { force: true });
}

/** A model in several parts is named by its first one: `…-00001-of-00003.gguf`. */
function furtherParts(path: string): string[] {
  const [, stem, count = ''] = /^(.*-)00001(?:-of-(\d{5})\.gguf)$/i.exec(path) ?? [];
  return Array.from({ length: Math.max(0, Number(count) - 1) }, (_, index) => {
    return `${stem}${String(index + 2).padStart(5, '0')}-of-${count}.gguf`;
  });
}
