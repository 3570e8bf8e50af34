// Writes the noise by which soft shadows of the 3D library are turned from pixel to pixel: a square in which near values
// are never alike, so that what is left of the noise is fine and even. Run it again only to change the size.
import { writeFileSync } from 'node:fs';

const SIZE = 64;
const SIGMA = 1.5;
const count = SIZE * SIZE;

let seed = 1;
const random = () => {
  seed = (Math.imul(seed, 1664525) + 1013904223) >>> 0;
  return seed / 2 ** 32;
};

/** How much a point weighs on the others, around the edges too. */
const weight = Float64Array.from({ length: count }, (_, i) => {
  const [x, y] = [i % SIZE, Math.floor(i / SIZE)].map((at) => Math.min(at, SIZE - at));
  return Math.exp(-(x * x + y * y) / (2 * SIGMA * SIGMA));
});
const energy = new Float64Array(count);
const isSet = new Uint8Array(count);
function toggle(point, on) {
  isSet[point] = on ? 1 : 0;
  const [px, py] = [point % SIZE, Math.floor(point / SIZE)];
  for (let i = 0; i < count; i++) {
    const dx = ((i % SIZE) - px + SIZE) % SIZE;
    const dy = (Math.floor(i / SIZE) - py + SIZE) % SIZE;
    energy[i] += (on ? 1 : -1) * weight[dy * SIZE + dx];
  }
}
/** The set point in the thickest cluster, or the free one in the largest void. */
function extreme(set) {
  let found = -1;
  for (let i = 0; i < count; i++) {
    if (isSet[i] !== (set ? 1 : 0)) continue;
    if (found === -1 || (set ? energy[i] > energy[found] : energy[i] < energy[found])) found = i;
  }
  return found;
}

const first = Math.floor(count / 10);
for (let placed = 0; placed < first;) {
  const point = Math.floor(random() * count);
  if (isSet[point]) continue;
  toggle(point, true);
  placed += 1;
}
for (;;) {
  const cluster = extreme(true);
  toggle(cluster, false);
  const gap = extreme(false);
  toggle(gap, true);
  if (gap === cluster) break;
}
const rank = new Uint16Array(count);
const start = isSet.slice();
for (let place = first - 1; place >= 0; place--) {
  const cluster = extreme(true);
  toggle(cluster, false);
  rank[cluster] = place;
}
start.forEach((on, point) => on && toggle(point, true));
for (let place = first; place < count; place++) {
  const gap = extreme(false);
  toggle(gap, true);
  rank[gap] = place;
}

const text = Buffer.from(rank.map((place) => Math.floor((place * 256) / count))).toString('base64');
const lines = Array.from(text.matchAll(/.{1,110}/g), ([line]) => `  '${line}'`);
writeFileSync(
  new URL('../packages/tovrel/src/modules/passes/blueNoise.ts', import.meta.url),
  `/** ${SIZE} × ${SIZE} bytes, row after row, made by scripts/blueNoise.mjs. */\nexport const BLUE_NOISE =\n${lines.join(' +\n')};\n`,
);
