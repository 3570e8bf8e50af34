import { decode, encode } from '@jridgewell/sourcemap-codec';

const WIDE = /[^\0-\xff]/g;
/** It shows a text as it was written, where an escape would be seen. */
const SHOWS_ESCAPES = /String\.raw`[^`]*[^\0-\xff]/;
const ESCAPE_LENGTH = String.raw`\u0000`.length;

const escaped = (unit) => String.raw`\u` + unit.charCodeAt(0).toString(16).padStart(4, '0');

/** Moves what a source map tells of each line behind the escapes before it. */
function moveMap(map, code) {
  const lines = code.split('\n');
  const mappings = decode(map.mappings).map((segments, index) => {
    const places = Array.from((lines[index] ?? '').matchAll(WIDE), (match) => match.index);
    let passed = 0;
    for (const segment of segments) {
      while (places[passed] < segment[0]) passed++;
      segment[0] += passed * (ESCAPE_LENGTH - 1);
    }
    return segments;
  });
  return { ...map, mappings: encode(mappings) };
}

/**
 * Writes letters such as “…” as escapes. JavaScript holds a file with a single one of them in two bytes a letter, as long
 * as the program runs.
 * @returns {import('vite').Plugin}
 */
export function narrowText() {
  return {
    name: 'narrow-text',
    generateBundle: {
      order: 'post',
      handler(_options, bundle) {
        for (const file of Object.values(bundle)) {
          if (file.type !== 'chunk' || !file.code.match(WIDE) || SHOWS_ESCAPES.test(file.code)) continue;
          const map = bundle[`${file.fileName}.map`];
          if (map?.type === 'asset') {
            const moved = moveMap(JSON.parse(String(map.source)), file.code);
            const text = JSON.stringify(moved);
            map.source = text;
            // The bundler writes that of a worker once more, from here.
            file.map = { ...moved, toString: () => text };
          }
          file.code = file.code.replace(WIDE, escaped);
        }
      },
    },
  };
}
