// `npm run package [folder]`: writes a folder that runs by itself as the packaged program. It needs only Node.js and
// Chromium on the machine.
import { chmodSync, cpSync, existsSync, mkdirSync, readFileSync, rmSync, writeFileSync } from 'node:fs';
import { join, resolve } from 'node:path';
import { bundledPackages, resourceFiles } from './build.mjs';
import { writeChromiumNotices, writeThirdPartyNotices } from './legalNotices.mjs';
import { NATIVE_PACKAGES, readText, root } from './lib.mjs';
import { setUp } from './setup.mjs';

await setUp();
const target = resolve(process.argv[2] ?? join(root, 'dist/vorn-zudovuz'));
rmSync(target, { recursive: true, force: true });
mkdirSync(target, { recursive: true });

for (const part of ['main', 'window']) cpSync(join(root, 'dist', part), join(target, part), { recursive: true });
for (const file of resourceFiles()) {
  cpSync(join(root, 'dist/resources', file), join(target, 'resources', file), { recursive: true });
}
copyPackages(NATIVE_PACKAGES);
writeThirdPartyNotices(join(target, 'resources/THIRD_PARTY_NOTICES.txt'), bundledPackages());
await writeChromiumNotices(join(target, 'resources/LICENSES.chromium.html'));

writeFileSync(join(target, 'package.json'), '{ "type": "module" }\n');
// The program takes this file's presence as the sign that it is packaged.
const { UPDATE_PUBLISH_URL: updateUrl, VORN_CRASH_REPORT_URL: crashReportUrl } = process.env;
const settings = {
  version: JSON.parse(readText('package.json')).version,
  ...(updateUrl && { updateUrls: { stable: updateUrl, preview: updateUrl } }),
  ...(crashReportUrl && { crashReportUrl }),
};
writeFileSync(join(target, 'packaged'), `${JSON.stringify(settings, null, 2)}\n`);
const starter = join(target, 'vorn-zudovuz');
writeFileSync(
  starter,
  '#!/bin/sh\nexec node --enable-source-maps "$(dirname "$(readlink -f "$0")")/main/main.js" "$@"\n',
);
chmodSync(starter, 0o755);
console.log(`The program is in ${target}. Start it with ./vorn-zudovuz.`);

/** Copies installed packages together with what they need. Those for other systems are not installed. */
function copyPackages(names, copied = new Set()) {
  for (const name of names) {
    const source = join(root, 'node_modules', name);
    if (copied.has(name) || !existsSync(source)) continue;
    copied.add(name);
    cpSync(source, join(target, 'node_modules', name), { recursive: true, filter: isForThisSystem });
    const { dependencies, optionalDependencies } = JSON.parse(readFileSync(join(source, 'package.json'), 'utf8'));
    copyPackages(Object.keys({ ...dependencies, ...optionalDependencies }), copied);
  }
}

/** Some packages bring their compiled part for all systems. */
function isForThisSystem(path) {
  const [, system] = /[/\\]prebuilds[/\\]([^/\\]+)$/.exec(path) ?? [];
  return system === undefined || system === `${process.platform}-${process.arch}`;
}
