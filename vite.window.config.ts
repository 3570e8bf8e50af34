import { resolve } from 'node:path';
import tailwind from '@tailwindcss/vite';
import react from '@vitejs/plugin-react';
import { defineConfig, type Plugin } from 'vite';
import { pageHead } from './packages/ui/src/appearance/pageHead';
import { decoderPlugin } from './scripts/decoderPlugin.mjs';

/** The first frame already has the person's colours and what stood in it last: the page itself sees to that. */
const bootAppearance: Plugin = {
  name: 'boot-appearance',
  transformIndexHtml() {
    const { style, script, endScript } = pageHead();
    return [
      { tag: 'style', children: style, injectTo: 'head-prepend' },
      { tag: 'script', children: script, injectTo: 'head-prepend' },
      { tag: 'script', children: endScript, injectTo: 'body' },
    ];
  },
};

/** What the window's first picture shows, which is there before the interface. */
const FIRST_LOOKS = ['startWindow.css', 'chatViews.css'];

/** The typeface and all looks are there before the first words are drawn; the interface is fetched meanwhile. */
const preloadWhatComesFirst: Plugin = {
  name: 'preload-what-comes-first',
  transformIndexHtml: {
    order: 'post',
    handler: (_html, { bundle = {} }) =>
      Object.values(bundle).flatMap((file) => {
        const href = `/${file.fileName}`;
        const isInterface = file.type === 'chunk' && file.facadeModuleId?.endsWith('/startWindow.tsx');
        const isTypeface = file.type === 'asset' && file.names.includes('inter-latin-wght-normal.woff2');
        const isLooks = file.type === 'asset' && FIRST_LOOKS.some((name) => file.names.includes(name));
        const attrs =
          // Not as a module: it would be compiled as soon as it is there, and hold up the first picture.
          (isInterface && { rel: 'preload', href, as: 'script', crossorigin: '' }) ||
          (isLooks && { rel: 'stylesheet', href, crossorigin: '' }) ||
          (isTypeface && { rel: 'preload', href, as: 'font', type: 'font/woff2', crossorigin: '' });
        return attrs ? [{ tag: 'link', attrs, injectTo: 'head' as const }] : [];
      }),
  },
};

export default defineConfig({
  root: 'src/window',
  plugins: [react(), tailwind(), decoderPlugin(), bootAppearance, preloadWhatComesFirst],
  // In the old format a worker's file would hold every language that it could load.
  worker: { format: 'es' },
  build: {
    target: 'chrome140',
    outDir: resolve('dist/window'),
    emptyOutDir: true,
    sourcemap: true,
    chunkSizeWarningLimit: 2000,
  },
});
