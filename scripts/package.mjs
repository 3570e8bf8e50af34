// `npm run package [folder]`: writes a folder that runs by itself as the packaged program. It needs only Node.js and
// Chromium on the machine, and updates itself.
import { mkdirSync, renameSync, rmSync, writeFileSync } from 'node:fs';
import { join, resolve } from 'node:path';
import { findOnPath, readText, root, stop } from './lib.mjs';
import { findEarlierProgram, STARTER, STARTER_NAME, UNFINISHED_NAME } from './packaging/programFolder.mjs';
import { setUp } from './setup.mjs';

const target = resolve(process.argv[2] ?? join(root, 'dist/vorn-zudovuz'));
const earlier =
  findEarlierProgram(target) ??
  stop(
    `"${target}" holds something else than a whole packaged program. Delete it if nobody needs it, or name a new or an empty folder.`,
  );
setUp();
const { writeVersion } = await import('./packaging/writeVersion.mjs');
const { version } = JSON.parse(readText('package.json'));
for (const path of earlier) rmSync(path, { recursive: true, force: true });
mkdirSync(target, { recursive: true });
writeFileSync(join(target, UNFINISHED_NAME), STARTER, { mode: 0o755 });
await writeVersion(join(target, 'versions', version), version);
writeFileSync(join(target, 'current'), `${version}\n`);
renameSync(join(target, UNFINISHED_NAME), join(target, STARTER_NAME));
// It looks for Chromium under this name only.
const variable = findOnPath('chromium') ? '' : `CHROMIUM_PATH=${process.env.CHROMIUM_PATH} `;
console.log(`The program is in ${target}. Start it with ${variable}./${STARTER_NAME}.`);
