import tailwind from '@tailwindcss/vite';
import react from '@vitejs/plugin-react';
import { playwright } from '@vitest/browser-playwright';
import type { Plugin } from 'vite';
import { defineConfig } from 'vitest/config';
import { decoderPlugin } from './scripts/bundling/decoderPlugin.mjs';
import { findOnPath } from './scripts/lib.mjs';
import { textMeasurePlugin } from './scripts/bundling/textMeasurePlugin.mjs';

const chromium = process.env.CHROMIUM_PATH ?? findOnPath('chromium');
/**
 * The browser draws two hidden lists of suggestions for each page, all the time: a quarter of a processor. Playwright's own
 * list no longer counts beside this one, so it stands here, too.
 */
const unusedFeatures = [
  'WebUIOmniboxPopup',
  'WebUIOmniboxAimPopup',
  'AvoidUnnecessaryBeforeUnloadCheckSync',
  'DestroyProfileOnBrowserClose',
  'HttpsUpgrades',
  'HttpsFirstBalancedModeAutoEnable',
  'LensOverlay',
  'MediaRouter',
  'PaintHolding',
  'SuppressFullscreenFromUnfocusedView',
  'ThirdPartyStoragePartitioning',
  'AvoidCorsURLLoaderRestartOnRedirect',
  'OptimizationHints',
  'NetworkTimeServiceQuerying',
  'AimEnabled',
  'PreconnectToSearch',
];
const exclude = ['**/node_modules/**', '**/dist/**'];
/** On a busy machine everything takes longer. No test waits for more than it needs, so none has a limit of its own. */
const patience = {
  testTimeout: 120_000,
  hookTimeout: 120_000,
  expect: { poll: { timeout: 30_000 } },
  setupFiles: './tests/support/patience.ts',
};

/** Tests whose processes take most of the time, and those that replace what all who share a process would notice. */
const alone = [
  '{stand-ins,packages/{desktop-shell,git-client}}/**/*.test.ts',
  'plugins/{environments,local-inference,nvidia,terminal}/src/main/**/*.test.ts',
  'plugins/core/src/main/agent/{host,server-process}/*.test.ts',
  'src/main/platform/HttpClient.test.ts',
  'plugins/git/src/main/{repository,worktree-cleanup}/*.test.ts',
  'plugins/files/src/main/documents/entryPaths.test.ts',
  'plugins/work-sessions/src/main/file-watcher/*.test.ts',
  'plugins/browser/src/web/pane/guestPool.test.ts',
  'plugins/chat/src/web/runtime/service/ChatWindowService.test.ts',
];

/** While the tests run once, no module changes: each browser asks for it once, not again for every file. */
const keepModules: Plugin = {
  name: 'keep-modules',
  apply: () => process.argv.includes('run'),
  configureServer({ middlewares }) {
    middlewares.use((_request, response, next) => {
      const { setHeader } = response;
      response.setHeader = (name, value) =>
        setHeader.call(response, name, name === 'Cache-Control' && value === 'no-cache' ? 'max-age=3600' : value);
      next();
    });
  },
};

export default defineConfig({
  test: {
    reporters: ['default', './tests/support/ClosingLine.ts'],
    globalSetup: './tests/support/ownHome.ts',
    // On a busy machine a browser takes more than a minute to come. Among the project's own settings this has no effect.
    browser: { connectTimeout: 300_000 },
    // One after the other, by `groupOrder`: beside the others, a browser has too little of the machine.
    projects: [
      {
        test: {
          ...patience,
          name: 'node-shared',
          include: ['{src,packages,plugins,scripts}/**/*.test.{ts,tsx}'],
          exclude: [...exclude, ...alone, '**/*.browser.test.*'],
          // They share what they load, which takes ten times as long as the tests themselves.
          isolate: false,
          unstubGlobals: true,
        },
      },
      {
        test: {
          ...patience,
          name: 'node',
          include: alone,
          exclude,
        },
      },
      {
        plugins: [react(), tailwind(), decoderPlugin(), keepModules],
        // Found only while the tests run, these would be bundled then and the page loaded anew in the middle of a test.
        optimizeDeps: {
          include: [
            '@assistant-ui/core/react',
            '@assistant-ui/react',
            '@assistant-ui/react-lexical',
            '@assistant-ui/react-markdown',
            '@codemirror/autocomplete',
            '@codemirror/commands',
            '@codemirror/view',
            '@lexical/react/LexicalComposerContext',
            '@pierre/diffs',
            '@pierre/diffs/react',
            '@pierre/diffs/worker',
            '@tanstack/react-query',
            '@xterm/addon-fit',
            '@xterm/addon-unicode11',
            '@xterm/addon-web-links',
            '@xterm/addon-webgl',
            '@xterm/xterm',
            'diff',
            'lexical',
            'motion/react',
            'picomatch/posix',
          ],
          rolldownOptions: { plugins: [textMeasurePlugin()] },
        },
        test: {
          ...patience,
          name: 'browser',
          setupFiles: [patience.setupFiles, './tests/support/freshPage.ts'],
          // Each more has to load everything once, and all load from one server.
          maxWorkers: 4,
          sequence: { groupOrder: 1 },
          include: ['{src,packages,plugins}/**/*.browser.test.tsx'],
          exclude,
          browser: {
            enabled: true,
            headless: true,
            screenshotFailures: false,
            provider: playwright({
              launchOptions: { executablePath: chromium, args: [`--disable-features=${unusedFeatures.join()}`] },
            }),
            instances: [{ browser: 'chromium' }],
          },
        },
      },
      {
        test: {
          ...patience,
          name: 'app',
          include: ['tests/app/**/*.test.ts'],
          sequence: { groupOrder: 2 },
          // Each starts the whole program, with processes of its own.
          maxWorkers: '50%',
        },
      },
    ],
  },
});
