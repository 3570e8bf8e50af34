import { resolve } from 'node:path';
import tailwind from '@tailwindcss/vite';
import react from '@vitejs/plugin-react';
import { defineConfig, type Plugin } from 'vite';
import { pageHead } from './packages/ui/src/appearance/pageHead';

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

/** The interface is fetched while the first frame is drawn. */
const preloadInterface: Plugin = {
  name: 'preload-interface',
  transformIndexHtml: {
    order: 'post',
    handler: (_html, { bundle = {} }) =>
      Object.values(bundle)
        .filter((file) => file.type === 'chunk' && file.facadeModuleId?.endsWith('/startWindow.tsx'))
        .map(({ fileName }) => ({
          tag: 'link',
          attrs: { rel: 'modulepreload', href: `/${fileName}` },
          injectTo: 'head',
        })),
  },
};

export default defineConfig({
  root: 'src/window',
  plugins: [react(), tailwind(), bootAppearance, preloadInterface],
  build: {
    target: 'chrome140',
    outDir: resolve('dist/window'),
    emptyOutDir: true,
    sourcemap: true,
    chunkSizeWarningLimit: 2000,
  },
});
