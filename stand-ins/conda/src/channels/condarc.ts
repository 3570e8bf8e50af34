/*
 * Reads and writes the list of channel names in the YAML file `condarc` of the base environment.
 */
import { readFile } from 'node:fs/promises';
import { join } from 'node:path';
import { replaceFile } from '@vorn/kernel/files';
import { parse, stringify } from 'yaml';
import { BASE } from '../environments/places';

export const CONDARC = join(BASE, 'condarc');

/** The configured channels; the first has the highest priority. */
export async function readChannels(): Promise<string[]> {
  try {
    // An empty file parses to null, which ends as an empty list; only a missing file means
    // `defaults`.
    const { channels } = parse(await readFile(CONDARC, 'utf8')) ?? {};
    return Array.isArray(channels) ? channels.map(String) : [];
  } catch (error) {
    if ((error as NodeJS.ErrnoException).code === 'ENOENT') return ['defaults'];
    throw error;
  }
}

export async function writeChannels(channels: readonly string[]): Promise<void> {
  await replaceFile(CONDARC, stringify({ channels }));
}
