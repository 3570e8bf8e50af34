// Who may import whom, and that neither files nor the folders of a plugin import each other in a loop.
import { existsSync, readdirSync, readFileSync, statSync } from 'node:fs';
import { dirname, join, relative, resolve } from 'node:path';
import { fileURLToPath } from 'node:url';
import { root as projectRoot } from './lib.mjs';

/**
 * Static imports must open a line or follow a semicolon; the names before "from" may span several
 * lines, since only quotes and semicolons end them. Group 2 is set for "import type", group 3
 * holds the path of a static import or export, group 4 that of a late import(). A "type" inside
 * the braces does not set group 2.
 */
const IMPORT =
  /(?:^|[\n;])\s*(import|export)\s+(type\s+)?(?:[^'";]*?\sfrom\s+)?['"]([^'"]+)['"]|\bimport\(\s*['"]([^'"]+)['"]\s*\)/g;

/** What a file is part of: its package or plugin, and the side of the program that it runs on. */
function placeOf(file) {
  // plugins/git/src/web/view.tsx gives area plugins, name git and side web; the third part, src,
  // is passed over.
  const [area, name, , side] = file.split('/');
  if (area === 'plugins') return { area, name, side };
  if (area === 'packages')
    return { area, name, side: ['main', 'web', 'window', 'react', 'page'].includes(side) ? side : '' };
  if (area === 'src') return { area, name, side: name === 'main' ? 'main' : 'web' };
  return { area, name, side: '' };
}

const isMainSide = ({ side }) => side === 'main';
/**
 * A side added here must also go into the list in placeOf, or packages report it as an empty side,
 * which these two checks pass over.
 */
const isWindowSide = ({ side }) => ['web', 'window', 'react', 'page'].includes(side);

/** The sentence that says what is wrong with one import, or undefined. */
function faultOf(file, imported) {
  const from = placeOf(file);
  const to = placeOf(imported);
  const fault = (what) => `${file} imports ${imported}: ${what}`;
  // Tests may import anything, so they leave before the rules below, of which the first broken one
  // gives the answer.
  if (from.area === 'tests') return undefined;
  if (to.area === 'stand-ins' && from.area !== 'stand-ins' && !file.includes('/testing/')) {
    return fault(
      'what lies in stand-ins runs as a program of its own. Only tests import it. Move what others need into a package.',
    );
  }
  if (from.area === 'packages' && to.area === 'plugins' && from.name !== 'bundled-plugins') {
    return fault('a package never imports a plugin. Move what both need into a package.');
  }
  if (from.area === 'plugins' && to.area === 'plugins' && from.name !== to.name && to.side !== 'contracts') {
    return fault(`a plugin imports only the contracts of another. Export it from plugins/${to.name}/src/contracts.`);
  }
  if ((isMainSide(from) && isWindowSide(to)) || (isWindowSide(from) && isMainSide(to))) {
    return fault('main and window code never import each other. Move what both need into contracts or shared.');
  }
  // placeOf keeps these two sides only for plugins; in a package they come out empty.
  if (['contracts', 'shared'].includes(from.side) && (isMainSide(to) || isWindowSide(to))) {
    return fault(`${from.side} runs in both processes, so it imports neither main nor window code.`);
  }
  return undefined;
}

/**
 * Paths are given relative to the root, since placeOf and foldersOf read their first parts.
 */
function sourceFiles(root) {
  const files = [];
  const visit = (folder) => {
    for (const entry of readdirSync(folder, { withFileTypes: true })) {
      if (['node_modules', 'dist', 'resources'].includes(entry.name)) continue;
      const path = join(folder, entry.name);
      if (entry.isDirectory()) visit(path);
      else if (/\.tsx?$/.test(entry.name) && !/\.(test|bench)\.tsx?$/.test(entry.name))
        files.push(relative(root, path));
    }
  };
  for (const area of ['src', 'packages', 'plugins', 'stand-ins', 'tests'])
    if (existsSync(join(root, area))) visit(join(root, area));
  return files;
}

/** The doors of all workspace packages: `@vorn/kernel/main` → its source file. */
function packageDoors(root) {
  const doors = new Map();
  for (const area of ['packages', 'plugins', 'stand-ins']) {
    if (!existsSync(join(root, area))) continue;
    for (const name of readdirSync(join(root, area))) {
      const manifest = join(root, area, name, 'package.json');
      if (!existsSync(manifest)) continue;
      const { name: packageName, exports = {} } = JSON.parse(readFileSync(manifest, 'utf8'));
      for (const [door, file] of Object.entries(exports))
        doors.set(packageName + door.slice(1), join(area, name, file));
    }
  }
  return doors;
}

const isFile = (path) => statSync(path, { throwIfNoEntry: false })?.isFile() === true;

/** Calls `onLoop` with each way that leads back to where it began, whose first and last place are the same. */
function findLoops(graph, onLoop) {
  // Walks depth first. The trail is the way to the current place, and finished holds places whose
  // imports have all been followed. With a → b → c → a, coming back to a finds it at index 0 of
  // the trail and reports [a, b, c, a]. All three are finished afterwards, so starting from b or c
  // does not report the loop again.
  const finished = new Set();
  const trail = [];
  const visit = (place) => {
    if (finished.has(place)) return;
    const start = trail.indexOf(place);
    if (start >= 0) return onLoop([...trail.slice(start), place]);
    trail.push(place);
    for (const next of graph.get(place) ?? []) visit(next);
    trail.pop();
    finished.add(place);
  };
  for (const place of graph.keys()) visit(place);
}

/** Which folders of a plugin's side import which, as `plugins/git/src/web/changes`. Files beside them belong to none. */
function foldersOf(files) {
  const folders = new Map();
  // plugins/git/src/web/changes/list.ts gives the folder plugins/git/src/web/changes and the side
  // plugins/git/src/web. Deeper files count for the same folder; a file right in web gives
  // neither.
  const folderOf = (file) => /^(plugins\/[^/]+\/src\/[^/]+)\/[^/]+(?=\/)/.exec(file) ?? [];
  for (const [file, needed] of files) {
    const [folder, side] = folderOf(file);
    if (!folder) continue;
    const others = folders.get(folder) ?? new Set();
    for (const [other, otherSide] of [...needed].map(folderOf)) {
      if (other !== folder && otherSide === side) others.add(other);
    }
    folders.set(folder, others);
  }
  return folders;
}

export function checkImports(root = projectRoot) {
  const doors = packageDoors(root);
  const faults = [];
  const graph = new Map();

  const resolveImport = (file, specifier) => {
    // A name that is no door of the workspace, such as vitest, gives undefined and goes unchecked.
    if (!specifier.startsWith('.')) return doors.get(specifier);
    // Drops a query such as ?worker, then tries the path as written before the endings. A folder
    // is no file, so ./b can still reach b/index.ts.
    const base = resolve(root, dirname(file), specifier.replace(/\?.*$/, ''));
    const found = ['', '.ts', '.tsx', '/index.ts', '/index.tsx'].map((ending) => base + ending).find(isFile);
    return found && relative(root, found);
  };

  for (const file of sourceFiles(root)) {
    const needed = new Set();
    for (const [, , typeOnly, plain, dynamic] of readFileSync(join(root, file), 'utf8').matchAll(IMPORT)) {
      const imported = resolveImport(file, plain ?? dynamic);
      if (!imported) continue;
      const fault = faultOf(file, imported);
      if (fault) faults.push(fault);
      // Types vanish and late imports run after loading: neither can leave a loop half loaded.
      if (!typeOnly && plain && imported !== file) needed.add(imported);
    }
    graph.set(file, needed);
  }

  const refuseLoop = (loop, names) =>
    faults.push(
      `${loop.join(' → ')}: these ${names} import each other in a loop. Move what they share into one of its own.`,
    );
  findLoops(graph, (loop) => refuseLoop(loop, 'files'));
  // Works on the same graph, so type-only and late imports do not close a loop of folders either.
  findLoops(foldersOf(graph), (loop) => refuseLoop(loop, 'folders'));
  return faults;
}

// Holds only when started as a script: the tests import checkImports, and that must not end their
// process.
if (process.argv[1] === fileURLToPath(import.meta.url)) {
  const faults = checkImports();
  for (const fault of faults) console.error(fault);
  process.exit(faults.length > 0 ? 1 : 0);
}
