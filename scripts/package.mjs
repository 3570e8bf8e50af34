// `npm run package [folder]`: writes a folder that runs by itself as the packaged program. It needs only Node.js and
// Chromium on the machine, and updates itself: its versions lie beside each other, and `current` names the one that runs.
import { chmodSync, mkdirSync, rmSync, writeFileSync } from 'node:fs';
import { join, resolve } from 'node:path';
import { readText, root } from './lib.mjs';
import { setUp } from './setup.mjs';
import { writeVersion } from './packaging/writeVersion.mjs';

// No update changes it, so it does next to nothing. In the program's own process: whoever started it can end it.
const STARTER = `#!/usr/bin/env node
import('node:fs').then(({ readFileSync, realpathSync }) => {
  const folder = realpathSync(process.argv[1]).replace(/[^/]*$/, '');
  return import(\`\${folder}versions/\${readFileSync(\`\${folder}current\`, 'utf8').trim()}/main/main.js\`);
});
`;

setUp();
const target = resolve(process.argv[2] ?? join(root, 'dist/vorn-zudovuz'));
const { version } = JSON.parse(readText('package.json'));
rmSync(target, { recursive: true, force: true });
mkdirSync(target, { recursive: true });
await writeVersion(join(target, 'versions', version), version);
writeFileSync(join(target, 'current'), `${version}\n`);
const starter = join(target, 'vorn-zudovuz');
writeFileSync(starter, STARTER);
chmodSync(starter, 0o755);
console.log(`The program is in ${target}. Start it with ./vorn-zudovuz.`);
