// Makes a program that needs no Node.js on the machine, and that the system tells from other Node.js programs.
import { spawnSync } from 'node:child_process';
import { createHash } from 'node:crypto';
import { chmodSync, copyFileSync, cpSync, existsSync, readFileSync, renameSync, rmSync, writeFileSync } from 'node:fs';
import { dirname, join, relative, sep } from 'node:path';
import { root, runsHere } from './lib.mjs';

/** Node.js carries this text where a program can be put in. */
const PLACE = 'NODE_SEA_FUSE_fce680ab2cc467b6e072b8b5df1996b2';

/** Where installations of Node.js keep its terms, which go along with it. */
const LICENSES = [join(process.execPath, '../../LICENSE'), '/usr/share/doc/nodejs/LICENSE'];

/**
 * Puts a script into a copy of this Node.js, and writes size and digest of the result into `release.json` beside it:
 * they differ with each Node.js, so they cannot stand in the sources.
 */
export function makeExecutable(script, result) {
  const blob = `${result}.blob`;
  const config = `${result}.json`;
  const made = `${result}.new`;
  writeFileSync(
    config,
    JSON.stringify({ main: script, output: blob, disableExperimentalSEAWarning: true, useCodeCache: true }),
  );
  runNode('--experimental-sea-config', config);
  copyFileSync(process.execPath, made);
  chmodSync(made, 0o755);
  const injector = join(root, 'node_modules/postject/dist/cli.js');
  runNode(injector, made, 'NODE_SEA_BLOB', blob, '--sentinel-fuse', PLACE);
  const bytes = readFileSync(made);
  const release = { size: bytes.length, sha256: createHash('sha256').update(bytes).digest('hex') };
  writeFileSync(join(dirname(result), 'release.json'), JSON.stringify(release));
  const license = LICENSES.find((file) => existsSync(file));
  if (license) copyFileSync(license, join(dirname(result), 'LICENSE.nodejs'));
  // The injector writes the file in one go. Linux then holds it in large pieces, and the daemon had all of each piece that
  // it touches: 15 MB more than of a copy.
  const copied = `${result}.copy`;
  copyFileSync(made, copied);
  // One that runs keeps its file until it ends.
  renameSync(copied, result);
  for (const file of [blob, config, script, made]) rmSync(file);
}

/** Its output is shown only when it fails. */
function runNode(...args) {
  const { status, stdout, stderr } = spawnSync(process.execPath, args, { encoding: 'utf8' });
  if (status !== 0) throw new Error(stdout + stderr);
}

/** Lays a package with a compiled part beside a program: what it needs to run on this system. */
export function layBeside(name, folder) {
  const source = join(root, 'node_modules', name);
  const target = join(folder, 'node_modules', name);
  const isForSystem = (platform, arch) =>
    ['darwin', 'linux', 'win32'].includes(platform)
      ? platform === process.platform && [undefined, process.arch].includes(arch)
      : true;
  cpSync(source, target, {
    recursive: true,
    filter(path) {
      const [part, ...rest] = relative(source, path).split(sep);
      if (part === 'build' && !isForSystem(...rest)) return false;
      return !/^(?:src|script|node_modules)$/.test(part) && runsHere(path) && !path.endsWith('.map');
    },
  });
  return target;
}
