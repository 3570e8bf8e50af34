import { readdir, realpath, stat } from 'node:fs/promises';
import { homedir } from 'node:os';
import { isAbsolute, join } from 'node:path';
import { readCommand } from '../permissions/shellLine';
import { targetOf } from './paths';
import type { ToolContext } from './tool';

/** These tell names and sizes of what they are given, and nothing that stands in it. */
const NAMING = new Set('basename dirname du echo find ls readlink realpath stat type which'.split(' '));
/** These look into the folders that they are given. */
const SEARCHING = new Set('ag diff git grep rg'.split(' '));

/** A line can name more places than anybody could look at: then the person decides. */
const MOST_PLACES = 10_000;

/** Whether the commands of a line name a file, or a folder to search, that must not be read unasked. */
export async function namesWithheldFiles(
  commands: readonly string[],
  folder: string,
  context: ToolContext,
): Promise<boolean> {
  const look = { left: MOST_PLACES };
  for (const command of commands) {
    const { words: [program, ...args] = [], inputs } = readCommand(command);
    if (!program) continue;
    const given = [...inputs, ...(NAMING.has(program.text) ? [] : args)];
    // What a variable or somebody's "~name" stands for shows only when the command runs.
    if (given.some(({ text, hasVariable }) => hasVariable || /^~[^/]/.test(text))) return true;
    for (const { text } of given) {
      const places = await placesOf(text, folder, look);
      if (look.left < 0) return true;
      for (const path of places) {
        if (path === '/dev/null' || mayBeRead(path, context)) continue;
        if (SEARCHING.has(program.text) || !(await stat(path)).isDirectory()) return true;
      }
    }
  }
  return false;
}

function mayBeRead(path: string, { directory, allows }: ToolContext): boolean {
  const { name } = targetOf(directory, path);
  return (!isAbsolute(name) || allows('external_directory', path)) && allows('read', name);
}

/** Where a word leads that is the path of something, one name after the other as the system goes. */
async function placesOf(word: string, folder: string, look: { left: number }): Promise<string[]> {
  // An option may have its file with it: `--file=a`, `-fa`.
  const path = word.replace(/^-(-[^=]*=|.)/, '').replace(/^~(?=\/|$)/, homedir());
  let places = [isAbsolute(path) ? '/' : folder];
  for (const [name] of path.matchAll(/[^/]+/g)) {
    // Many ways can lead to the same place.
    const next = new Set<string>();
    for (const place of places) {
      const entries = /[*?[]/.test(name) ? await readdir(place).catch(() => []) : undefined;
      const names = entries?.filter(mayFit(name)) ?? [name];
      look.left -= 1 + (entries?.length ?? 0);
      if (look.left < 0) return [];
      const found = await Promise.all(names.map((each) => realpath(join(place, each)).catch(() => [])));
      for (const each of found.flat()) next.add(each);
    }
    places = [...next];
  }
  return places;
}

/** Whether a name begins and ends as a pattern does. What is between may take an expression very long to compare. */
function mayFit(pattern: string): (name: string) => boolean {
  const start = pattern.slice(0, pattern.search(/[*?[]/));
  const end = pattern.split(/[*?\]]/).at(-1)!;
  return (name) => name.startsWith('.') === start.startsWith('.') && name.startsWith(start) && name.endsWith(end);
}
