// A version of the packaged program: one folder with all that it needs but Node.js and Chromium.
import { cpSync, existsSync, mkdirSync, readdirSync, readFileSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';
import { bundledPackages, leftFiles, resourceFiles } from '../build.mjs';
import { writeChromiumNotices, writeThirdPartyNotices } from './legalNotices.mjs';
import { NATIVE_PACKAGES, root, runsHere } from '../lib.mjs';
import { publicUpdateKey } from './updateKey.mjs';

/** Writes what was built into a folder. The version is only named there: one build can become several. */
export async function writeVersion(target, version) {
  mkdirSync(target, { recursive: true });
  const left = new Set(leftFiles());
  for (const part of ['main', 'window']) {
    cpSync(join(root, 'dist', part), join(target, part), { recursive: true, filter: (file) => !left.has(file) });
    dropSources(join(target, part));
  }
  for (const file of resourceFiles()) {
    cpSync(join(root, 'dist/resources', file), join(target, 'resources', file), { recursive: true });
  }
  copyPackages(NATIVE_PACKAGES, target);
  writeThirdPartyNotices(join(target, 'resources/THIRD_PARTY_NOTICES.txt'), bundledPackages());
  await writeChromiumNotices(join(target, 'resources/LICENSES.chromium.html'));
  // It updates itself in its folder. With `deb` or `rpm` it would offer packages for the system's own tools.
  writeFileSync(join(target, 'resources/package-format'), 'folder\n');
  writeFileSync(join(target, 'package.json'), '{ "type": "module" }\n');

  const { UPDATE_PUBLISH_URL: updateUrl, VORN_CRASH_REPORT_URL: crashReportUrl } = process.env;
  const settings = {
    version,
    ...(updateUrl && { updateUrls: { stable: updateUrl, preview: updateUrl } }),
    updateKey: publicUpdateKey(),
    ...(crashReportUrl && { crashReportUrl }),
  };
  // The program takes this file's presence as the sign that it is packaged.
  writeFileSync(join(target, 'packaged'), `${JSON.stringify(settings, null, 2)}\n`);
}

/** The stacks of crash reports name files and lines. Nobody reads the sources themselves there. */
function dropSources(folder) {
  const files = readdirSync(folder, { recursive: true, encoding: 'utf8' });
  for (const name of files.filter((file) => file.endsWith('.map'))) {
    const { sourcesContent: _sources, ...map } = JSON.parse(readFileSync(join(folder, name), 'utf8'));
    writeFileSync(join(folder, name), JSON.stringify(map));
  }
}

/** Copies installed packages together with what they need. Those for other systems are not installed. */
function copyPackages(names, target, copied = new Set()) {
  for (const name of names) {
    const source = join(root, 'node_modules', name);
    if (copied.has(name) || !existsSync(source)) continue;
    copied.add(name);
    cpSync(source, join(target, 'node_modules', name), { recursive: true, filter: runsHere });
    const { dependencies, optionalDependencies } = JSON.parse(readFileSync(join(source, 'package.json'), 'utf8'));
    copyPackages(Object.keys({ ...dependencies, ...optionalDependencies }), target, copied);
  }
}
