import { readFileSync } from 'node:fs';
import { SourceMap } from 'node:module';
import { fileURLToPath } from 'node:url';

/** Where a line of a stack stands in a built file. */
const PLACE = /(file:[^\s()]+\.js):(\d+):(\d+)/;

const maps = new Map<string, WeakRef<SourceMap>>();

function mapOf(file: string): SourceMap {
  const known = maps.get(file)?.deref();
  if (known) return known;
  const map = new SourceMap(JSON.parse(readFileSync(new URL(`${file}.map`), 'utf8')));
  maps.set(file, new WeakRef(map));
  return map;
}

function placeInSource(place: string, file: string, line: string, column: string): string {
  try {
    const entry = mapOf(file).findEntry(Number(line) - 1, Number(column) - 1);
    if (!('originalSource' in entry)) return place;
    const source = fileURLToPath(new URL(entry.originalSource, file));
    return `${source}:${entry.originalLine + 1}:${entry.originalColumn + 1}`;
  } catch {
    // It has no map.
    return place;
  }
}

/** A line of a stack, with the place in the source where the built file has a map. */
export const nameSource = (line: string): string => line.replace(PLACE, placeInSource);

/**
 * Has the stacks of errors name the sources. Node.js can do that by itself, but reads the maps of all files when it starts
 * and keeps them: that took 16 MB.
 */
export function nameSourcesInStacks(): void {
  // Its types don't say that a frame tells its line.
  Error.prepareStackTrace = (error, frames: { toString(): string }[]) =>
    [Error.prototype.toString.call(error), ...frames.map((frame) => `    at ${nameSource(frame.toString())}`)].join(
      '\n',
    );
}
