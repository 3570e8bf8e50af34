import { lstat, rm, stat } from 'node:fs/promises';
import { dirname, extname, join, relative, resolve } from 'node:path';
import { ifMissing, type Logger, messageOf } from '@vorn/kernel';
import type { LocalModel } from '../../contracts';
import { isBelow, placeOf } from './isInside';

interface DeleteOptions {
  modelsFolder: string;
  /** Where an earlier version kept the same files, by hard links. */
  originModelsFolder?: string | undefined;
  /** All models that are known. */
  models: readonly LocalModel[];
  logger: Pick<Logger, 'warn'>;
}

/** The same file in the earlier folder: its space would stay in use. */
async function findTwin(target: string, twin: string) {
  const file = await stat(target);
  const other = file.nlink < 2 ? undefined : await lstat(twin).catch(() => undefined);
  return other?.isFile() && other.dev === file.dev && other.ino === file.ino ? twin : undefined;
}

/** Removes a model's files, and nothing that the program did not download. */
export async function deleteManagedModel(model: LocalModel, options: DeleteOptions): Promise<void> {
  const { modelsFolder, originModelsFolder, models, logger } = options;
  if (!model.managedFile) throw new Error('Only models downloaded from the catalog can be deleted by the app.');
  if (extname(model.path).toLowerCase() !== '.gguf') throw new Error('The managed model path is not a GGUF file.');
  // Links may lead to the folder, and to some of the paths that are noted.
  const root = dirname(await placeOf(join(resolve(modelsFolder), 'any')));
  const target = await placeOf(resolve(model.path));
  const entry = await lstat(target).catch(ifMissing(undefined));
  if (entry?.isSymbolicLink()) throw new Error('Symbolic links cannot be deleted as managed models.');
  if (!isBelow(target, root)) throw new Error('The managed model path is outside the local models folder.');

  const twin =
    entry && originModelsFolder && (await findTwin(target, join(originModelsFolder, relative(root, target))));
  await rm(target, { force: true });
  const folder = dirname(target);
  const others = models.filter(({ id }) => id !== model.id);
  if (isBelow(folder, root)) {
    const otherFiles = await Promise.all(others.flatMap(filesOf).map(placeOf));
    if (!otherFiles.some((path) => isBelow(path, folder))) await rm(folder, { recursive: true, force: true });
    for (const file of await Promise.all(filesOf(model).map(placeOf))) {
      if (!otherFiles.includes(file) && isBelow(file, folder)) await rm(file, { force: true });
    }
  }
  if (twin) {
    await rm(twin).catch((error: unknown) =>
      logger.warn(`Could not delete origin's link to ${twin}; its space stays in use: ${messageOf(error)}`),
    );
  }
}

const filesOf = ({ path, catalog }: LocalModel): string[] => [
  path,
  ...(catalog?.files?.map((file) => file.path) ?? []),
  ...furtherParts(path),
];

/** A model in several parts is named by its first one: `…-00001-of-00003.gguf`. */
function furtherParts(path: string): string[] {
  const [, stem, count = ''] = /^(.*-)00001(?:-of-(\d{5})\.gguf)$/i.exec(path) ?? [];
  return Array.from({ length: Math.max(0, Number(count) - 1) }, (_, index) => {
    return `${stem}${String(index + 2).padStart(5, '0')}-of-${count}.gguf`;
  });
}
