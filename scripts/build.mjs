// Bundles what runs as a process of its own or as a page, and only when its sources are newer than the result.
import { chmodSync, existsSync, mkdirSync, statSync, writeFileSync } from 'node:fs';
import { dirname, join } from 'node:path';
import { newestChange, root } from './lib.mjs';

const SHARED = ['package-lock.json', 'vite.main.config.ts', 'vite.window.config.ts', 'scripts/build.mjs'];

/** Each product of the build: the file that stands for it, what it is made from, and how. */
const PRODUCTS = [
  {
    name: 'agent',
    result: 'plugins/core/resources/vorn/linux-x64-baseline/bin/vorn',
    sources: ['stand-ins/agent/src/cli.ts', 'stand-ins/agent/src', 'packages/agent-client/src'],
    build: buildAgent,
  },
  {
    name: 'window',
    result: 'dist/window/index.html',
    sources: ['src/window', 'packages', 'plugins'],
    build: buildWindow,
  },
  {
    name: 'flag service',
    result: 'dist/flags/startFlagService.js',
    sources: ['stand-ins/flags/src'],
    build: buildService('stand-ins/flags/src/startFlagService.ts'),
  },
  {
    name: 'web services',
    result: 'dist/web/startWebServices.js',
    sources: ['stand-ins/web/src'],
    build: buildService('stand-ins/web/src/startWebServices.ts'),
  },
  { name: 'main process', result: 'dist/main/main.js', sources: ['src', 'packages', 'plugins'], build: buildMain },
];

export async function buildWhatChanged({ only } = {}) {
  const stale = PRODUCTS.filter(
    ({ name, result, sources }) =>
      (!only || only.includes(name)) &&
      newestChange([...sources, ...SHARED]) >
        (statSync(join(root, result), { throwIfNoEntry: false })?.mtimeMs ?? -1) &&
      existsSync(join(root, sources[0])),
  );
  if (stale.length === 0) return;
  console.log(`Building ${stale.map(({ name }) => name).join(', ')}…`);
  // The window's configuration reads the theme tables from their sources, which only the bundling loader can.
  process.env.VITE_CONFIG_NATIVE_IGNORE_WARNING = 'true';
  const vite = await import('vite');
  await Promise.all(stale.map(({ build, result }) => build(vite, result)));
}

async function buildMain(vite) {
  await vite.build({ configFile: join(root, 'vite.main.config.ts'), logLevel: 'warn' });
}

async function buildWindow(vite) {
  await vite.build({ configFile: join(root, 'vite.window.config.ts'), logLevel: 'warn' });
}

/** A small service that `npm start` runs beside the program. */
function buildService(entry) {
  return (vite, result) =>
    vite.build({
      configFile: false,
      root,
      logLevel: 'warn',
      ssr: { noExternal: true },
      build: { ssr: entry, target: 'node20', outDir: dirname(result) },
    });
}

async function buildAgent(vite, result) {
  const file = join(root, result);
  await vite.build({
    configFile: false,
    root,
    logLevel: 'warn',
    ssr: { noExternal: true },
    build: {
      ssr: 'stand-ins/agent/src/cli.ts',
      target: 'node20',
      outDir: dirname(file),
      // An agent that runs still loads its late parts from here.
      emptyOutDir: false,
      rollupOptions: {
        output: {
          format: 'es',
          entryFileNames: 'vorn.mjs',
          chunkFileNames: 'assets/[name]-[hash].mjs',
          banner: '#!/usr/bin/env node',
        },
      },
    },
  });
  // A program without an ending is a CommonJS module to Node.js 20, so the program only loads the module beside it.
  writeFileSync(file, "#!/usr/bin/env node\nimport('./vorn.mjs');\n");
  chmodSync(file, 0o755);
  mkdirSync(join(dirname(dirname(file)), 'tree-sitter'), { recursive: true });
}
