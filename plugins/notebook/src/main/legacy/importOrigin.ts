import { readFile } from 'node:fs/promises';
import { join } from 'node:path';
import { ifMissing } from '@vorn/kernel';
import { DEFAULT_NOTEBOOK_SETTINGS } from '../../contracts';
import type { NotebookSettingsStore, NotebookStateStore } from '../settings/notebookStores';

/** A file that is missing or damaged counts as absent; one that can't be read now is tried again another time. */
async function readRecord(path: string): Promise<Record<string, unknown> | undefined> {
  const text = await readFile(path, 'utf8').catch(ifMissing(undefined));
  if (text === undefined) return undefined;
  try {
    const value: unknown = JSON.parse(text);
    return typeof value === 'object' && value !== null && !Array.isArray(value)
      ? (value as Record<string, unknown>)
      : undefined;
  } catch {
    return undefined;
  }
}

/** Takes over what an earlier version kept in the folder, once. */
export async function importOrigin(
  folder: string,
  settings: NotebookSettingsStore,
  state: NotebookStateStore,
): Promise<void> {
  if (state.importedFromOrigin) return;
  const [oldSettings, oldState] = await Promise.all([
    readRecord(join(folder, 'settings.json')),
    readRecord(join(folder, 'notebook-state.json')),
  ]);
  if (oldSettings) {
    const known = Object.keys(DEFAULT_NOTEBOOK_SETTINGS).filter((name) => typeof oldSettings[name] === 'boolean');
    settings.adoptOrigin(Object.fromEntries(known.map((name) => [name, oldSettings[name]])));
  }
  if (oldState) state.adoptOrigin(oldState);
  else state.markImportedFromOrigin();
}
