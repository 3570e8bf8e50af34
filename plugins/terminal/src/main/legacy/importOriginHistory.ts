/*
 * Copies the history files of an origin folder into the plugin's own, and notes in a key-value
 * store that this is done. A failed copy is logged and leaves the note unset, so the next launch
 * goes through the files again.
 */
import { constants } from 'node:fs';
import { copyFile, mkdir, readdir, rename, rm, stat } from 'node:fs/promises';
import { join } from 'node:path';
import { hostServicesOf, ifMissing, messageOf, type PluginSdk } from '@vorn/kernel';

/** An earlier version kept its histories in a folder of another name. They are copied once, and never changed there. */
export async function runHistoryImportOnce(sdk: PluginSdk, originFolder: string): Promise<void> {
  const { storage } = hostServicesOf(sdk);
  const store = storage.kv({ namespace: 'terminal', defaults: { importedFromOrigin: false } });
  if (store.get('importedFromOrigin')) return;
  try {
    await importOriginHistory(originFolder, storage.dir);
    store.set({ importedFromOrigin: true });
  } catch (error) {
    sdk.logger.warn(
      `Could not import terminal history from ${originFolder}; will try again next launch: ${messageOf(error)}`,
    );
  }
}

export async function importOriginHistory(originFolder: string, storageFolder: string): Promise<void> {
  const source = join(originFolder, 'history');
  const target = join(storageFolder, 'history');
  const entries = await readdir(source, { withFileTypes: true }).catch(ifMissing([]));
  // A missing folder reads as an empty one. The caller then counts the import as done and doesn't
  // look again.
  if (entries.length === 0) return;
  await mkdir(target, { recursive: true });
  for (const entry of entries.filter((candidate) => candidate.isFile())) {
    const file = join(target, entry.name);
    // Copying under another name and renaming at the end means a file with its final name is a
    // whole one. A leftover of an interrupted run is removed first, as COPYFILE_EXCL would fail on
    // it.
    const unfinished = `${file}.importing`;
    await rm(unfinished, { force: true });
    // A history already in place stays, so a repeated run doesn't overwrite what a terminal has
    // written since.
    if (await stat(file).catch(() => undefined)) continue;
    await copyFile(join(source, entry.name), unfinished, constants.COPYFILE_EXCL);
    await rename(unfinished, file);
  }
}
