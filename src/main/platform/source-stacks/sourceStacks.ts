import { readFileSync } from 'node:fs';
import { dirname, resolve } from 'node:path';
import { findInMappings } from './findInMappings';

/** Where a line of a stack stands in a built file. */
const PLACE = /((?:[A-Z]:)?[\\/][^():]+\.js):(\d+):(\d+)/;

interface SourceMap {
  sources: string[];
  mappings: string;
}

const maps = new Map<string, WeakRef<SourceMap>>();

/** The same few places come again and again: Node.js itself reads the stacks of streams that end. */
const known = new Map<string, string>();

function mapOf(file: string): SourceMap {
  const held = maps.get(file)?.deref();
  if (held) return held;
  const { sources, mappings } = JSON.parse(readFileSync(`${file}.map`, 'utf8')) as SourceMap;
  const map = { sources, mappings };
  maps.set(file, new WeakRef(map));
  return map;
}

function placeInSource(place: string, file: string, line: string, column: string): string {
  try {
    const { sources, mappings } = mapOf(file);
    const found = findInMappings(mappings, Number(line) - 1, Number(column) - 1);
    if (!found) return place;
    const source = resolve(dirname(file), sources[found.source]!);
    return `${source}:${found.line + 1}:${found.column + 1}`;
  } catch {
    // It has no map.
    return place;
  }
}

/** A line of a stack, with the place in the source where the built file has a map. */
export const nameSource = (line: string): string =>
  line.replace(PLACE, (place, file: string, row: string, column: string) => {
    const name = known.get(place) ?? placeInSource(place, file, row, column);
    known.set(place, name);
    return name;
  });

/**
 * Has the stacks of errors name the sources. Node.js can do that by itself, but reads the maps of all files when it starts
 * and keeps them: that takes 16 MB.
 */
export function nameSourcesInStacks(): void {
  // Its types don't say that a frame tells its line.
  Error.prepareStackTrace = (error, frames: { toString(): string }[]) =>
    [Error.prototype.toString.call(error), ...frames.map((frame) => `    at ${nameSource(frame.toString())}`)].join(
      '\n',
    );
}
