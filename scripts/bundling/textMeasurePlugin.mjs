import { createHash } from 'node:crypto';
import { readFileSync } from 'node:fs';
import { join } from 'node:path';
import { root } from '../lib.mjs';

const LIBRARY = join(root, 'node_modules/@pierre/diffs/dist/editor');
const OWN = join(root, 'plugins/files/src/web/editor');

/**
 * Has the editor of files measure texts with our module, in place of its own.
 * @returns {import('vite').Plugin}
 */
export function textMeasurePlugin() {
  const code = createHash('sha256');
  for (const file of ['textMeasure.ts', 'longLines.ts']) code.update(readFileSync(join(OWN, file)));
  return {
    // For the tests, libraries are bundled anew only where a name is another one.
    name: `text-measure-${code.digest('hex').slice(0, 8)}`,
    enforce: 'pre',
    resolveId(id, importer) {
      if (id === 'virtual:text-measure') return join(LIBRARY, 'textMeasure.js');
      return id === './textMeasure.js' && importer === join(LIBRARY, 'editor.js')
        ? join(OWN, 'textMeasure.ts')
        : undefined;
    },
  };
}
