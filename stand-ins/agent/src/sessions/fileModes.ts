import { lstatSync } from 'node:fs';
import { appendFile, readFile } from 'node:fs/promises';
import { dirname, join } from 'node:path';
import { setImmediate } from 'node:timers/promises';

/** Lists the modes of files in a store: git only knows whether their owner can run them. */
const MODES = 'info/modes';
/** An earlier version listed nothing but what was closed to others when it was first kept. */
const PRIVATE_FILES = 'info/private-files';
/** There may be a hundred thousand files, and others wait. */
const AT_ONCE = 1000;

/** Of each file the modes of the folders above it and its own, such as `700/644`. */
type FileModes = {
  usual: Map<string, string>;
  /** Those of versions that had others, by what git says of a version. */
  ofVersions: Map<string, Map<string, string>>;
};

export async function readModes(store: string): Promise<FileModes> {
  const read = (name: string) => readFile(join(store, name), 'utf8').catch(() => '');
  const closed = (await read(PRIVATE_FILES)).split('\0');
  const usual = new Map(closed.map((path) => [path, `${path.replace(/[^/]+/g, '')}600`]));
  const ofVersions: FileModes['ofVersions'] = new Map();
  for (const line of (await read(MODES)).split('\0')) {
    const [modes = '', version] = line.split('\t', 2);
    const path = line.slice(modes.length + (version ?? '').length + 2);
    if (version) {
      ofVersions.set(path, (ofVersions.get(path) ?? new Map<string, string>()).set(version, modes));
    } else {
      usual.set(path, modes);
      ofVersions.delete(path);
    }
  }
  return { usual, ofVersions };
}

const pathOf = (entry: string): string => entry.slice(entry.indexOf('\t') + 1);
/** The same for an entry of a state and for one of the index. */
const versionOf = (entry: string): string => entry.replace(/^(\d+) (?:blob )?([0-9a-f]+).*$/s, '$1 $2');

const notedFor = ({ usual, ofVersions }: FileModes, path: string, entry: string): string | undefined =>
  ofVersions.get(path)?.get(versionOf(entry)) ?? usual.get(path);

const parseModes = (modes: string) => modes.split('/').map((mode) => (mode ? parseInt(mode, 8) : undefined));

/** The modes of the folders above a file and its own, as far as they are known. */
export const modesOf = (modes: FileModes, entry: string): (number | undefined)[] =>
  parseModes(notedFor(modes, pathOf(entry), entry) ?? '');

/** Whether others can do more with a file than before. */
function opens(modes: string, before: string): boolean {
  const earlier = parseModes(before);
  return parseModes(modes).some((mode = 0, index) => (mode & ~(earlier[index] ?? 0) & 0o077) !== 0);
}

/** What is gone by now has none. */
function modeOf(path: string): string {
  try {
    const { mode } = lstatSync(path);
    return (mode & 0o7777).toString(8);
  } catch {
    return '';
  }
}

/**
 * Notes which modes have changed. That goes for the version that is there now, but who closes a file closes also what it
 * held before, unless it was the agent, whose changes are taken back.
 */
export async function noteModes(store: string, repository: string, entries: string[], isOfAgent: boolean) {
  const known = await readModes(store);
  const above = new Map([['.', '']]);
  const modesAbove = (folder: string): string => {
    const modes = above.get(folder) ?? `${modesAbove(dirname(folder))}${modeOf(join(repository, folder))}/`;
    above.set(folder, modes);
    return modes;
  };
  let changes = '';
  for (const [index, entry] of entries.entries()) {
    if (index % AT_ONCE === 0) await setImmediate();
    const path = pathOf(entry);
    const mode = modeOf(`${repository}/${path}`);
    const modes = modesAbove(dirname(path)) + mode;
    const noted = notedFor(known, path, entry);
    if (mode === '' || modes === noted) continue;
    const version = noted !== undefined && (isOfAgent || opens(modes, noted)) ? versionOf(entry) : '';
    changes += `\0${modes}\t${version}\t${path}`;
  }
  if (changes !== '') await appendFile(join(store, MODES), changes);
}
