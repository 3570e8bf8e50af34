import { rm } from 'node:fs/promises';
import { join } from 'node:path';
import { replaceFile } from '@vorn/kernel/files';
import type { PackageRecord } from '../records';
import { type InstalledPackage, metaFileOf } from './installed';
import { linkPackage, pythonFolderOf } from './linkPackage';
import { markEnvironment } from './places';

export interface Change {
  unlink: readonly InstalledPackage[];
  link: readonly PackageRecord[];
  keep: readonly InstalledPackage[];
  /** Where Python finds its modules afterwards. */
  pythonFolder: string;
}

const pythonFolderAmong = (records: readonly PackageRecord[]) => {
  const python = records.find(({ name }) => name === 'python');
  return python ? pythonFolderOf(python) : 'python3';
};

const isSame = (a: PackageRecord, b: PackageRecord) =>
  a.version === b.version && a.build === b.build && a.channel === b.channel;

/** What leads from the packages that are installed to those that shall be. */
export function changeBetween(installed: readonly InstalledPackage[], wanted: readonly PackageRecord[]): Change {
  const pythonFolder = pythonFolderAmong(wanted);
  // All modules move with their folder.
  const movesModules = pythonFolderAmong(installed) !== pythonFolder;
  const stays = (record: PackageRecord, others: readonly PackageRecord[]) => {
    const other = others.find(({ name }) => name === record.name);
    return !movesModules && other !== undefined && isSame(record, other);
  };
  return {
    unlink: installed.filter((record) => !stays(record, wanted)),
    link: wanted.filter((record) => !stays(record, installed)),
    keep: installed.filter((record) => stays(record, wanted)),
    pythonFolder,
  };
}

/**
 * `requested` are the specs by the name of their package. `onLinked` hears how much is done: when the process ends there,
 * the environment stays half-made.
 */
export async function applyChange(
  prefix: string,
  { unlink, link, keep, pythonFolder }: Change,
  requested: ReadonlyMap<string, string>,
  onLinked: (share: number) => void,
): Promise<void> {
  await markEnvironment(prefix);
  for (const record of unlink) {
    for (const file of [...record.files, metaFileOf(record)]) await rm(join(prefix, file), { force: true });
  }
  const note = async (record: PackageRecord, files: string[], earlierSpec?: string) => {
    const spec = requested.get(record.name) ?? earlierSpec;
    const installed: InstalledPackage = { ...record, files, ...(spec !== undefined && { requested_spec: spec }) };
    await replaceFile(join(prefix, metaFileOf(record)), JSON.stringify(installed, null, 2));
  };
  for (const [index, record] of link.entries()) {
    const files = await linkPackage(prefix, record, pythonFolder);
    await note(record, files, unlink.find(({ name }) => name === record.name)?.requested_spec);
    onLinked((index + 1) / link.length);
  }
  // What only came along so far may be wanted for itself now.
  for (const record of keep) if (requested.has(record.name)) await note(record, record.files);
}
