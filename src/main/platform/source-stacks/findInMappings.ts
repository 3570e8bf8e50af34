/** The index of a file in the map's `sources`, and a place in it. All count from 0. */
interface Place {
  source: number;
  line: number;
  column: number;
}

const DIGITS = 'ABCDEFGHIJKLMNOPQRSTUVWXYZabcdefghijklmnopqrstuvwxyz0123456789+/';
const VALUES = new Uint8Array(128);
for (let value = 0; value < DIGITS.length; value++) VALUES[DIGITS.charCodeAt(value)] = value;
const COMMA = ','.charCodeAt(0);
const SEMICOLON = ';'.charCodeAt(0);

/**
 * Where a place of a built file comes from, by the `mappings` of its source map. Reads them up to there and keeps nothing:
 * Node.js makes objects of all of them, 60 MB for our largest file.
 */
export function findInMappings(mappings: string, line: number, column: number): Place | undefined {
  // Each entry tells its column in the built file and, mostly, its place in a source, as differences to the entry before.
  let [builtLine, builtColumn, source, sourceLine, sourceColumn] = [0, 0, 0, 0, 0];
  let found: Place | undefined;
  let at = 0;
  const readNumber = () => {
    let number = 0;
    for (let shift = 0; ; shift += 5) {
      // In a damaged map a number may have no end.
      const value = VALUES[mappings.charCodeAt(at++)] ?? 0;
      number += (value & 31) << shift;
      if (value < 32) return number & 1 ? -(number >>> 1) : number >>> 1;
    }
  };
  const isInEntry = () =>
    at < mappings.length && mappings.charCodeAt(at) !== COMMA && mappings.charCodeAt(at) !== SEMICOLON;

  while (at < mappings.length && builtLine <= line) {
    if (mappings.charCodeAt(at) === SEMICOLON) {
      builtLine++;
      builtColumn = 0;
      at++;
    } else if (mappings.charCodeAt(at) === COMMA) at++;
    else {
      builtColumn += readNumber();
      if (builtLine === line && builtColumn > column) break;
      const hasSource = isInEntry();
      if (hasSource) {
        source += readNumber();
        sourceLine += readNumber();
        sourceColumn += readNumber();
        // The name that stood there.
        if (isInEntry()) readNumber();
      }
      if (builtLine === line) found = hasSource ? { source, line: sourceLine, column: sourceColumn } : undefined;
    }
  }
  return found;
}
