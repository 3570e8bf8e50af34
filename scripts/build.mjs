// Builds what runs as a process of its own or as a page, and only when something that it was made from has changed.
import { chmodSync, cpSync, existsSync, mkdirSync, readdirSync, readFileSync, rmSync, writeFileSync } from 'node:fs';
import { dirname, join, relative, resolve } from 'node:path';
import { fileURLToPath } from 'node:url';
import { layBeside, makeExecutable } from './executable.mjs';
import { newestChange, NATIVE_PACKAGES, readText, root, run, stop, workspaceFolders } from './lib.mjs';

const BUILDER = fileURLToPath(import.meta.url);

/** What each product was made from, what belongs to it, and when: `{ [result]: { startedAt, sources, packages, files } }`. */
const RECORDS = 'dist/built.json';

/** Where the resources of all plugins lie, as in the packaged program. */
const RESOURCES = 'dist/resources';

/** Each product of the build: the file that stands for it, and how it is made. */
const products = () => [
  { name: 'window', result: 'dist/window/index.html', build: configured('vite.window.config.ts') },
  { name: 'main process', result: 'dist/main/main.js', build: configured('vite.main.config.ts') },
  { name: 'flag service', ...program('dist/flags/startFlagService.js', 'stand-ins/flags/src/startFlagService.ts') },
  { name: 'web services', ...program('dist/web/startWebServices.js', 'stand-ins/web/src/startWebServices.ts') },
  { name: 'sample of GitHub', ...program('dist/github/startGitHub.js', 'stand-ins/github/src/startGitHub.ts') },
  { name: 'sample models', ...program('dist/model-hub/startModelHub.js', 'stand-ins/model-hub/src/startModelHub.ts') },
  {
    name: 'sample providers',
    ...program('dist/model-providers/startModelProviders.js', 'stand-ins/model-providers/src/startModelProviders.ts'),
  },
  { name: 'update server', ...program('dist/updates/startUpdateFeed.js', 'stand-ins/updates/src/startUpdateFeed.ts') },
  ...pluginResources(),
];

/** What the plugins name under `resources` in their `package.json`: the file, and what it is made from. */
function pluginResources() {
  const resources = new Map();
  for (const folder of workspaceFolders('plugins')) {
    for (const [named, source] of Object.entries(JSON.parse(readText(`${folder}/package.json`)).resources ?? {})) {
      const path = named.replace('{system}', `${process.platform}-${process.arch}`);
      const name = `${path} of ${folder}`;
      if (resources.has(path)) stop(`${name}: another plugin has a resource of this name, and all share one folder.`);
      const from = relative(root, resolve(root, folder, source));
      const code = path === named ? program : executable;
      const make = from.endsWith('.html') ? page : from.endsWith('.ts') ? code : copy;
      resources.set(path, { name, namedIn: `${folder}/package.json`, ...make(join(RESOURCES, path), from) });
    }
  }
  return [...resources.values()];
}

/** In a process of its own: the bundler never gives its memory back, and the program may run for days from here. */
export function buildWhatChanged() {
  if (staleProducts().length > 0 && run(process.execPath, [BUILDER]) !== 0) stop('The build failed.');
  const left = leftFiles();
  if (left.length > 0 && !runsFromHere()) for (const file of left) rmSync(file, { force: true });
}

/** The parts of the program that earlier builds made under other names. What still runs loads its late ones from there. */
export function leftFiles() {
  const current = new Set(Object.values(readRecords()).flatMap(({ files }) => files));
  const files = ['dist/main', 'dist/window/assets'].flatMap((folder) =>
    readdirSync(join(root, folder)).map((name) => join(folder, name)),
  );
  return files.filter((file) => !current.has(file)).map((file) => join(root, file));
}

const readRecords = () => JSON.parse(readText(RECORDS) || '{}');

function staleProducts() {
  const records = readRecords();
  const builders = ['scripts/build.mjs', 'scripts/bundling/narrowText.mjs', 'node_modules/vite/package.json'];
  const isStale = ({ result, namedIn = [] }) => {
    const record = records[result];
    if (!record || !existsSync(join(root, result))) return true;
    // Another version of a package brings its file anew.
    const manifests = (record.packages ?? []).map((folder) => `${folder}/package.json`);
    const sources = [...builders, ...record.sources, ...manifests].concat(namedIn);
    return sources.some((source) => !existsSync(join(root, source))) || newestChange(sources) > record.startedAt;
  };
  return products().filter(isStale);
}

async function build(stale) {
  const records = readRecords();
  console.log(`Building ${stale.map(({ name }) => name).join(', ')}…`);
  if (runsFromHere()) console.log('What runs stays as it is: quit it, and start it again to have what is new.');
  // The window's configuration reads the theme tables from their sources, which only the bundling loader can.
  process.env.VITE_CONFIG_NATIVE_IGNORE_WARNING = 'true';
  await Promise.all(
    stale.map(async ({ result, build }) => {
      const startedAt = Date.now();
      records[result] = { startedAt, ...(await build()) };
      rmSync(join(root, RECORDS), { force: true });
      writeFileSync(join(root, RECORDS), JSON.stringify(records));
    }),
  );
}

/** The files of all plugins' resources, without what earlier builds left beside them. */
export function resourceFiles() {
  const records = JSON.parse(readText(RECORDS));
  return pluginResources().flatMap(({ result }) => records[result].files.map((file) => relative(RESOURCES, file)));
}

const configured = (configFile) => () => bundle({ configFile: join(root, configFile), build: { emptyOutDir: false } });

/** Whether a program still loads its late parts from here. */
function runsFromHere() {
  const isProgram = (id) => {
    try {
      return readFileSync(`/proc/${id}/cmdline`, 'utf8').includes(join(root, 'dist/main/main.js'));
    } catch {
      return false;
    }
  };
  return existsSync('/proc') && readdirSync('/proc').some(isProgram);
}

/** A page for a frame. What it loads lies beside it and is named relative to it. */
function page(result, source) {
  if (!result.endsWith(source.slice(dirname(source).length))) {
    stop(`${source} must have the name of its resource, ${result.slice(RESOURCES.length + 1)}.`);
  }
  return {
    result,
    build: async () => {
      const [{ default: react }, { default: tailwind }] = await Promise.all([
        import('@vitejs/plugin-react'),
        import('@tailwindcss/vite'),
      ]);
      return bundle({
        configFile: false,
        root: join(root, dirname(source)),
        base: './',
        publicDir: false,
        plugins: [react(), tailwind()],
        build: {
          target: 'chrome140',
          outDir: join(root, dirname(result)),
          emptyOutDir: false,
          rollupOptions: { input: join(root, source) },
        },
      });
    },
  };
}

/**
 * Starts a module with the Node.js of the program that calls it, as the first one on the path may be older. Linux's C
 * library gives back what was freed: by itself it keeps up to 15 MB. The second line is one for the shell, which does all
 * this, and for that a text and a comment.
 */
const launcherOf = (module) => `#!/bin/sh
':' //; n=$(readlink "/proc/$PPID/exe"); case $n in */node) ;; *) n=node ;; esac; MALLOC_TRIM_THRESHOLD_=131072 exec "$n" "$0" "$@"
delete process.env.MALLOC_TRIM_THRESHOLD_;
import('./${module}');
`;

/** Code for Node.js: a module, or a program to run when its name has no ending. */
function program(result, source) {
  const name = result.slice(dirname(result).length + 1);
  const isModule = /\.m?js$/.test(name);
  const module = isModule ? name : `${name}.mjs`;
  return {
    result,
    build: async () => {
      const built = await bundle({
        configFile: false,
        root,
        publicDir: false,
        ssr: { noExternal: true, external: NATIVE_PACKAGES },
        build: {
          ssr: source,
          target: 'node20',
          outDir: dirname(result),
          // A program that runs still loads its late parts from here.
          emptyOutDir: false,
          rollupOptions: {
            output: { format: 'es', entryFileNames: module, chunkFileNames: 'assets/[name]-[hash].mjs' },
          },
        },
      });
      if (isModule) return built;
      // A program without an ending is a CommonJS module to Node.js 20, so the program only loads the module beside it.
      writeFileSync(join(root, result), launcherOf(module));
      chmodSync(join(root, result), 0o755);
      return { ...built, files: [...built.files, result] };
    },
  };
}

/** A program in one file, with Node.js in it, for this system. Without it the notebooks are missing, and no more. */
function executable(result, source) {
  const folder = dirname(result);
  const script = join(folder, 'script.cjs');
  return {
    result,
    build: async () => {
      const built = await bundle({
        configFile: false,
        root,
        publicDir: false,
        ssr: { noExternal: true },
        build: {
          ssr: source,
          target: 'node20',
          outDir: folder,
          emptyOutDir: false,
          rollupOptions: { output: { format: 'cjs', entryFileNames: 'script.cjs', codeSplitting: false } },
        },
      });
      try {
        makeExecutable(join(root, script), join(root, result));
      } catch (error) {
        console.warn(`${result} could not be made with this Node.js: ${error.message}`);
        return { ...built, files: [] };
      }
      const beside = ['zeromq', 'cmake-ts'].map((name) => layBeside(name, join(root, folder)));
      const license = join(folder, 'LICENSE.nodejs');
      const files = [result, join(folder, 'release.json'), ...beside.map((path) => relative(root, path))];
      if (existsSync(join(root, license))) files.push(license);
      return { ...built, files, packages: [...built.packages, 'node_modules/zeromq', 'node_modules/cmake-ts'] };
    },
  };
}

/** A file or folder that is taken as it is. */
function copy(result, source) {
  return {
    result,
    build: async () => {
      mkdirSync(join(root, dirname(result)), { recursive: true });
      cpSync(join(root, source), join(root, result), { recursive: true });
      return { sources: [source], files: [result] };
    },
  };
}

/** The folders of all packages of others that went into the packaged program. */
export function bundledPackages() {
  const records = JSON.parse(readText(RECORDS));
  const packaged = ['dist/window/index.html', 'dist/main/main.js', ...pluginResources().map(({ result }) => result)];
  const bundled = packaged.flatMap((result) => records[result].packages ?? []);
  const all = new Set([...bundled, ...NATIVE_PACKAGES.map((name) => `node_modules/${name}`)]);
  return [...all].filter((folder) => !JSON.parse(readText(`${folder}/package.json`)).private);
}

/** Bundles, and answers which files and packages it was made from and which files it wrote. */
async function bundle(config) {
  const sources = new Set();
  const files = new Set();
  const packages = new Set();
  const add = (file) => {
    const path = relative(root, file.replace(/\?.*$/, ''));
    const [, folder] = /^(.*node_modules\/(?:@[^/]+\/)?[^/]+)\//.exec(path) ?? [];
    if (folder) packages.add(folder);
    if (sources.has(path) || /^\.\.|^node_modules|\0/.test(path) || !existsSync(join(root, path))) return;
    sources.add(path);
    // It says which of the package's files others get.
    const manifest = path.replace(/^((?:packages|plugins|stand-ins)\/[^/]+)\/.*/, '$1/package.json');
    if (existsSync(join(root, manifest))) sources.add(manifest);
    // Style sheets import each other outside the bundler's sight.
    if (path.endsWith('.css')) {
      for (const [, imported] of readText(path).matchAll(/@import ['"]([^'"]+)/g)) {
        add(
          imported.startsWith('.')
            ? resolve(dirname(file), imported)
            : join(root, 'node_modules', imported, 'index.css'),
        );
      }
    }
  };
  const recorder = () => ({
    name: 'record',
    // How long each plugin took is of no interest to whoever starts the program.
    options: (options) => ({ ...options, checks: { ...options.checks, pluginTimings: false } }),
    configResolved({ configFileDependencies, publicDir }) {
      for (const file of configFileDependencies) add(file);
      if (publicDir) add(publicDir);
    },
    generateBundle({ dir }, written) {
      for (const id of this.getModuleIds()) add(id);
      // A copy of this folder whose files are hard links to these keeps its own. A worker's are written with the page's.
      if (dir) for (const name of Object.keys(written)) rmSync(join(dir, name), { force: true });
    },
    writeBundle({ dir }, written) {
      for (const name of Object.keys(written)) files.add(relative(root, join(dir, name)));
    },
  });
  const [vite, { narrowText }] = await Promise.all([import('vite'), import('./bundling/narrowText.mjs')]);
  await vite.build({
    logLevel: 'warn',
    ...config,
    // Nothing of this is fetched over a network.
    build: { chunkSizeWarningLimit: 2_500, ...config.build },
    plugins: [...(config.plugins ?? []), narrowText(), recorder()],
    worker: { plugins: () => [narrowText(), recorder()] },
  });
  return { sources: [...sources], files: [...files], packages: [...packages] };
}

if (process.argv[1] === BUILDER) await build(staleProducts());
