// What the scripts share. Needs nothing but Node.js: it runs before anything is installed.
import { spawnSync } from 'node:child_process';
import { accessSync, constants, existsSync, readdirSync, readFileSync, statSync } from 'node:fs';
import { delimiter, dirname, join } from 'node:path';
import { fileURLToPath, pathToFileURL } from 'node:url';

export const root = dirname(dirname(fileURLToPath(import.meta.url)));

/** Packages with a compiled part: they stay outside the bundle and are loaded from node_modules. */
export const NATIVE_PACKAGES = ['@lydell/node-pty', '@napi-rs/keyring', '@photostructure/sqlite', 'koffi'];

/** Runs a program in the project's folder with its output shown; answers its exit code. */
export function run(program, args, options = {}) {
  const { status, error } = spawnSync(program, args, { cwd: root, stdio: 'inherit', ...options });
  if (error) throw error;
  return status ?? 1;
}

/** @returns {never} */
export function stop(sentence) {
  console.error(sentence);
  process.exit(1);
}

/** The program's full path, or undefined. */
export function findOnPath(name) {
  return (process.env.PATH ?? '')
    .split(delimiter)
    .map((folder) => join(folder, name))
    .find(isProgram);
}

export function isProgram(file) {
  try {
    accessSync(file, constants.X_OK);
    return statSync(file).isFile();
  } catch {
    return false;
  }
}

/** The latest change of any file below the given files and folders, in milliseconds. */
export function newestChange(paths) {
  let newest = 0;
  const visit = (path) => {
    const stat = statSync(path, { throwIfNoEntry: false });
    if (!stat) return;
    if (!stat.isDirectory()) {
      newest = Math.max(newest, stat.mtimeMs);
      return;
    }
    for (const name of readdirSync(path)) if (name !== 'node_modules' && name !== 'dist') visit(join(path, name));
  };
  for (const path of paths) visit(join(root, path));
  return newest;
}

/** The folders of the project's own packages, or those of one area: `plugins/git`. */
export const workspaceFolders = (...areas) =>
  (areas.length > 0 ? areas : ['packages', 'plugins', 'stand-ins']).flatMap((area) =>
    readdirSync(join(root, area))
      .map((name) => `${area}/${name}`)
      .filter((folder) => existsSync(join(root, folder, 'package.json'))),
  );

export const readText = (path) => (existsSync(join(root, path)) ? readFileSync(join(root, path), 'utf8') : '');

/** Loads a module that the build has made. The compiler, which reads these scripts, need not find it. */
export const loadBuilt = (path) => import(pathToFileURL(join(root, 'dist', path)).href);

/** @type {boolean | undefined} Whether the system's C library is glibc, and not another one, such as musl. */
let hasGlibc;

/**
 * Packages with a compiled part bring it for all systems, with the sources beside it. Of those for several versions of one
 * C library each may be the only one that works on somebody's system.
 */
export function runsHere(path) {
  if (hasGlibc === undefined) {
    const { header } = /** @type {{ header: { glibcVersionRuntime?: string } }} */ (process.report.getReport());
    hasGlibc = header.glibcVersionRuntime !== undefined;
  }
  const own = `${process.platform}-${process.arch}`;
  const [, system = own] = /[/\\]prebuilds[/\\]([^/\\]+)$/.exec(path) ?? [];
  if (system !== own || (hasGlibc && /musl[^/\\]*$/.test(path))) return false;
  return !/\.(?:cc?|cpp|hh?|hpp|gypi?|d\.[cm]?ts)$/.test(path);
}
