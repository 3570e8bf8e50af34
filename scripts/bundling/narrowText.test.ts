/*
 * Bundles a small module through Vite with narrowText and checks the result from three sides: the
 * code holds no letter beyond one byte, its exports evaluate to the values that were written, and
 * the source map leads back to the right column.
 */
import { SourceMap } from 'node:module';
import { build, type Rolldown } from 'vite';
import { expect, test } from 'vitest';
import { narrowText } from './narrowText.mjs';

const SOURCE = `
export const texts = ['…and “more”', \`→ \${1}\`, /^[😀-😂]$/u.test('😁')];
export const fail = () => { const told = '… → …'; throw new Error(told); };
`;

test('wide letters take no room, mean the same, and a place behind them is still found in the source', async () => {
  const [{ output }] = (await build({
    configFile: false,
    logLevel: 'silent',
    plugins: [
      {
        name: 'source',
        // Claims whatever id is asked for, so source.js need not exist on disk.
        resolveId: (id) => id,
        load: () => SOURCE,
      },
      narrowText(),
    ],
    build: {
      write: false,
      sourcemap: true,
      lib: { entry: 'source.js', formats: ['es'] },
      rolldownOptions: { output: { minify: true } },
    },
  })) as Rolldown.RolldownOutput[];
  const [chunk, map] = output as unknown as [Rolldown.OutputChunk, Rolldown.OutputAsset];

  expect(chunk.code).not.toMatch(/[^\0-\xff]/);
  const module = await import(/* @vite-ignore */ `data:text/javascript,${encodeURIComponent(chunk.code)}`);
  expect(module.texts).toEqual(['…and “more”', '→ 1', true]);

  const lines = chunk.code.split('\n');
  const line = lines.findIndex((text) => text.includes('Error('));
  const place = new SourceMap(JSON.parse(String(map.source))).findEntry(line, lines[line].indexOf('Error('));
  const told = SOURCE.split('\n')[2];
  expect(place).toMatchObject({ originalLine: 2, originalColumn: told.indexOf('Error(') });
});
