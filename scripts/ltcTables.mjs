// Writes the tables by which panels of light shine on the surfaces of the 3D library: the published fit of linearly
// transformed cosines, as it stands in a file of `three`. Run it again only for another fit.
import { readFileSync, writeFileSync } from 'node:fs';
import { createRequire } from 'node:module';
import { DataUtils } from 'three';

const file = createRequire(import.meta.url).resolve('three/examples/jsm/lights/RectAreaLightTexturesLib.js');
const source = readFileSync(file, 'utf8');
const listOf = (name) => {
  const [, numbers] = new RegExp(`const ${name} = \\[([^\\]]*)\\]`).exec(source) ?? [];
  if (!numbers) throw new Error(`${file} has no table ${name}.`);
  return numbers.split(',').map((number) => Number(number.replace(/\s/g, '')));
};
const encode = (numbers) => {
  const halves = Uint16Array.from(numbers, (number) => DataUtils.toHalfFloat(number));
  return Buffer.from(halves.buffer).toString('base64');
};
const write = (comment, name, numbers) => {
  const lines = Array.from(encode(numbers).matchAll(/.{1,110}/g), ([line]) => `  '${line}'`);
  return `/** ${comment} */\nexport const ${name} =\n${lines.join(' +\n')};\n`;
};

writeFileSync(
  new URL('../packages/tovrel/src/modules/ltc/ltcTables.ts', import.meta.url),
  [
    '// 64 × 64 places by roughness and angle, in half floats. Made by scripts/ltcTables.mjs.\n',
    write('Four numbers each: how a glossy reflection is bent.', 'LTC_MATRIX', listOf('LTC_MAT_1')),
    write(
      'Two numbers each: how strong it is.',
      'LTC_AMPLITUDE',
      listOf('LTC_MAT_2').filter((_, i) => i % 4 < 2),
    ),
  ].join('\n'),
);
