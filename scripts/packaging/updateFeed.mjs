// The folder from which packaged programs get their next version, by way of any web server.
import { execFileSync } from 'node:child_process';
import { createHash, sign } from 'node:crypto';
import { existsSync, mkdirSync, readFileSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';
import semver from 'semver';
import { updateKey } from './updateKey.mjs';

const PACKAGE_NAME = 'VornZudovuz';

/** A package: a signature of its name and its content, then the version's folder. */
export function writePackage(versionFolder, file, name, privateKey = updateKey()) {
  // Other accounts of a computer may share the program, however the folder was made.
  const options = ['--owner=0', '--group=0', '--numeric-owner', '--mode=go=rX'];
  const archive = execFileSync('tar', ['-cz', ...options, '-C', versionFolder, '.'], { maxBuffer: 2 ** 31 });
  const digest = createHash('sha512').update(archive).digest();
  const signature = sign(null, Buffer.concat([Buffer.from(`${name}\n`), digest]), privateKey);
  writeFileSync(file, Buffer.concat([signature, archive]));
}

/** Adds a version to a feed. One with a pre-release tag, such as 0.3.0-beta.1, goes to those who get previews. */
export function addToFeed(feed, { version, versionFolder, notes }) {
  const track = semver.prerelease(version) ? 'preview' : 'stable';
  const channel = join(feed, 'vorn-zudovuz', track === 'stable' ? 'latest' : 'preview');
  const packages = join(channel, process.platform, process.arch);
  for (const folder of [packages, join(channel, 'release-notes')]) mkdirSync(folder, { recursive: true });

  const name = `${PACKAGE_NAME}-${version}-full.nupkg`;
  const file = join(packages, name);
  writePackage(versionFolder, file, name);
  listPackage(packages, name);

  const manifestFile = join(channel, 'latest.json');
  const latest = existsSync(manifestFile) ? JSON.parse(readFileSync(manifestFile, 'utf8')).version : undefined;
  const publishedAt = new Date().toISOString();
  const common = { schemaVersion: 1, track, version, publishedAt };
  const notesDocument = {
    ...common,
    previousVersion: latest && semver.lt(latest, version) ? latest : null,
    title: `Vorn Zudovuz ${version}`,
    bodyMarkdown: notes,
    items: [],
  };
  writeJson(join(channel, 'release-notes', `${version}.json`), notesDocument);
  if (latest && semver.gt(latest, version)) return file;
  writeJson(join(channel, 'release-notes/latest.json'), notesDocument);
  writeJson(manifestFile, { ...common, releaseNotesUrl: `release-notes/${version}.json`, downloads: [] });
  return file;
}

/** Names a package in the list that programs look into, as it is now. */
export function listPackage(folder, name) {
  const list = join(folder, 'RELEASES');
  const lines = existsSync(list) ? readFileSync(list, 'utf8').split('\n') : [];
  const content = readFileSync(join(folder, name));
  const others = lines.filter((line) => line !== '' && !line.includes(` ${name} `));
  const entry = `${createHash('sha1').update(content).digest('hex')} ${name} ${content.length}`;
  writeFileSync(list, `${[...others, entry].join('\n')}\n`);
}

const writeJson = (file, value) => writeFileSync(file, `${JSON.stringify(value, null, 2)}\n`);
