import { lstatSync } from 'node:fs';
import { readdir, realpath, stat } from 'node:fs/promises';
import { homedir } from 'node:os';
import { basename, dirname, isAbsolute, resolve } from 'node:path';
import { readCommand } from '../permissions/shellLine';
import { realPath, targetOf, UNREADABLE } from './paths';
import { placesBehindLinks } from './projectFiles';
import type { ToolContext } from './tool';

/** These tell names and sizes of what they are given, and nothing that stands in it. */
const NAMING = new Set('basename dirname du echo find ls readlink realpath stat type which'.split(' '));
/** These look into the folders that they are given. */
const SEARCHING = new Set('ag git grep rg'.split(' '));
/** These also show files that are no longer there. */
const HISTORY = /^git (--no-pager |-P )?(blame|diff|log|show) /;

/** No name of a file has more bytes. */
const LONGEST_NAME = 255;
/** What can stand before the program that a command runs, as in `timeout 60 ./program` or `env A=1 ./program`. */
const BEFORE_PROGRAM = /^(env|exec|nice|nohup|time|timeout|-[kn]|[\d.]+[smhd]?|\w+=.*)$/s;

/** A line can name more places than anybody could look at. */
const MOST_PLACES = 10_000;
/** How many more places are looked at. Below 0, nobody can tell what the line names. */
type Look = { left: number };

/** Whether the commands of a line name a file, or a folder to search, that must not be read unasked. */
export async function namesWithheldFiles(
  commands: readonly string[],
  /** In which of these each of them runs need not be known. */
  folders: readonly string[],
  context: ToolContext,
): Promise<boolean> {
  const look = { left: MOST_PLACES };
  for (const folder of new Set(folders)) {
    if (folder.includes(UNREADABLE)) return true;
    for (const command of commands) if (await namesWithheldFile(command, folder, look, context)) return true;
  }
  return look.left < 0;
}

async function namesWithheldFile(command: string, folder: string, look: Look, context: ToolContext): Promise<boolean> {
  const { spoken, words: [program, ...args] = [], inputs } = readCommand(command);
  if (!program) return false;
  // What a star stands for can be an option.
  const isStar = args.some(({ isOpen }) => isOpen);
  if (isStar && (await entriesOf(folder, look)).some((name) => name.startsWith('-'))) return true;
  if (program.text === 'git' && args.some(({ text }) => text === 'grep')) {
    const places = await placesBehindLinks(folder);
    if (places.some((place) => place.includes(UNREADABLE) || !mayBeRead(place, context))) return true;
  }
  const given = [...inputs, ...(NAMING.has(program.text) ? [] : args)];
  // What a variable or somebody's "~name" stands for shows only when the command runs.
  if (given.some(({ text, hasVariable }) => hasVariable || /^~[^/]/.test(text))) return true;
  for (const { text } of given) {
    for (const path of pathsIn(text)) {
      if (look.left < 0) return true;
      if (HISTORY.test(spoken) && !context.allows('read', path)) return true;
      for (const place of (await placesOf(path, folder, look)).keys()) {
        const isFolder = (await stat(place)).isDirectory();
        // It also follows the links that lie there.
        if (isFolder && program.text === 'diff') return true;
        if (place === '/dev/null' || mayBeRead(place, context)) continue;
        if (!isFolder || (SEARCHING.has(program.text) && path === text)) return true;
      }
    }
  }
  return false;
}

/** The files among these to which links lead: nobody who reads the line sees that. */
export async function withheldBehindLinks(
  commands: readonly string[],
  folders: readonly string[],
  context: ToolContext,
): Promise<Set<string>> {
  const look = { left: MOST_PLACES };
  const places = new Set(folders.map(realPath));
  const found = new Set<string>();
  for (const command of commands) {
    const { spoken, words, inputs } = readCommand(command);
    const texts = words ? [...words, ...inputs].map(({ text }) => text) : command.split(/[\s"'`<>&|;()]+/);
    // What its program does could have been written there as well.
    const program = texts.indexOf(spoken.split(' ').find((word) => !BEFORE_PROGRAM.test(word)) ?? '');
    const paths = texts.flatMap((text, index) => (index === program ? [] : [...pathsIn(text)]));
    // A file may only be made there.
    for (const path of [...paths, ...paths.map(dirname)]) {
      for (const folder of places) {
        for (const [place, isLinked] of await placesOf(path, folder, look)) {
          if (isLinked && !mayBeRead(place, context)) found.add(place);
        }
      }
    }
  }
  if (look.left < 0) found.add('somewhere');
  return found;
}

/** All in a word that can be the path of a file: `--file=a`, `-nfa`, `HEAD:a`, `@a`. */
function* pathsIn(word: string): Generator<string> {
  yield word;
  const [letters = ''] = /^-[^-/][^/]*(?=.)/s.exec(word) ?? [];
  for (let end = 2; end <= letters.length; end++) yield word.slice(end);
  for (const { index } of word.matchAll(/[:=@](?=.)/gs)) yield word.slice(index + 1);
}

function mayBeRead(path: string, { directory, allows }: ToolContext): boolean {
  const { name } = targetOf(directory, path);
  return (!isAbsolute(name) || allows('external_directory', path)) && allows('read', name);
}

/** Where a path leads, one name after the other as the system goes, and whether a link is on the way. */
async function placesOf(path: string, folder: string, look: Look): Promise<Map<string, boolean>> {
  const whole = path.replace(/^~(?=\/|$)/, homedir());
  let places = new Map([[isAbsolute(whole) ? '/' : folder, false]]);
  for (const [name] of whole.matchAll(/[^/]+/g)) {
    if (places.size === 0) return places;
    // Many ways can lead to the same place.
    const next = new Map<string, boolean>();
    for (const [place, isLinked] of places) {
      // Each process finds another thing there.
      if (/^\/proc(\/|$)/.test(place)) look.left = -1;
      // Some shells find the folder itself, and the one above, too.
      const isPattern = /[*?[]/.test(name);
      const names = isPattern ? ['.', '..', ...(await entriesOf(place, look))].filter(mayFit(name)) : [name];
      look.left -= names.length;
      if (isPattern && names.some((each) => each.includes(UNREADABLE))) look.left = -1;
      if (look.left < 0) return new Map();
      const found = await Promise.all(names.map((each) => leadOf(`${place}/${each}`)));
      for (const [index, each] of found.entries()) {
        if (each === null) look.left = -1;
        else if (each) next.set(each, isLinked || each !== resolve(place, names[index]!));
      }
    }
    places = next;
  }
  return places;
}

/** Undefined where nothing lies there, and null where only the command will find out what does, if anything. */
async function leadOf(path: string): Promise<string | null | undefined> {
  if (!mayBeThere(path)) return undefined;
  const place = await realpath(path).catch(() => null);
  return place?.includes(UNREADABLE) ? null : place;
}

/** Asked at once: most of a long word names nothing, and to hear that later takes twenty times as long. */
function mayBeThere(path: string): boolean {
  try {
    return lstatSync(path, { throwIfNoEntry: false }) !== undefined;
  } catch (error) {
    return !isOutOfReach(error) && Buffer.byteLength(basename(path)) <= LONGEST_NAME;
  }
}

async function entriesOf(folder: string, look: Look): Promise<string[]> {
  look.left -= 1;
  if (look.left < 0) return [];
  const entries = await readdir(folder).catch((error: unknown) => {
    if (!isOutOfReach(error)) look.left = -1;
    return [];
  });
  look.left -= entries.length;
  return entries;
}

/** Whether a command finds nothing there either. What is closed to the agent is closed to its commands. */
const isOutOfReach = (error: unknown) =>
  ['EACCES', 'ENOENT', 'ENOTDIR'].includes((error as NodeJS.ErrnoException).code ?? '');

/** Whether a name begins and ends as a pattern does. What is between may take an expression very long to compare. */
function mayFit(pattern: string): (name: string) => boolean {
  const start = pattern.slice(0, pattern.search(/[*?[]/));
  const end = pattern.split(/[*?\]]/).at(-1)!;
  return (name) => name.startsWith('.') === start.startsWith('.') && name.startsWith(start) && name.endsWith(end);
}
