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

/** Whether a command names a file, or a folder to search, that must not be read unasked. */
export async function namesWithheldFiles(command: string, folder: string, context: ToolContext): Promise<boolean> {
  const { words: [program, ...args] = [], inputs } = readCommand(command);
  if (!program) return false;
  const given = [...inputs, ...(NAMING.has(program.text) ? [] : args)];
  // What a variable or somebody's "~name" stands for shows only when the command runs.
  if (given.some(({ text, hasVariable }) => hasVariable || /^~[^/]/.test(text))) return true;
  for (const { text } of given) {
    for (const path of await placesOf(text, folder)) {
      if (path === '/dev/null' || mayBeRead(path, context)) continue;
      if (SEARCHING.has(program.text) || !(await stat(path)).isDirectory()) return true;
    }
  }
  return false;
}

function mayBeRead(path: string, { directory, allows }: ToolContext): boolean {
  const { name } = targetOf(directory, path);
  return (!isAbsolute(name) || allows('external_directory', path)) && allows('read', name);
}

/** Where a word leads that is the path of something, one name after the other as the system goes. */
async function placesOf(word: string, folder: string): Promise<string[]> {
  // An option may have its file with it: `--file=a`, `-fa`.
  const path = word.replace(/^-(-[^=]*=|.)/, '').replace(/^~(?=\/|$)/, homedir());
  let places = [isAbsolute(path) ? '/' : folder];
  for (const name of path.split('/')) {
    const next = places.map(async (place) => {
      const names = /[*?[]/.test(name) ? (await readdir(place).catch(() => [])).filter(mayFit(name)) : [name];
      return Promise.all(names.map((each) => realpath(join(place, each)).catch(() => [])));
    });
    places = (await Promise.all(next)).flat(2);
    if (places.length === 0) break;
  }
  return places;
}

/** Whether a name begins and ends as a pattern does. What is between may take an expression very long to compare. */
function mayFit(pattern: string): (name: string) => boolean {
  const start = pattern.slice(0, pattern.search(/[*?[]/));
  const end = pattern.split(/[*?\]]/).at(-1)!;
  return (name) => name.startsWith('.') === start.startsWith('.') && name.startsWith(start) && name.endsWith(end);
}
