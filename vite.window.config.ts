import { resolve } from 'node:path';
import tailwind from '@tailwindcss/vite';
import react from '@vitejs/plugin-react';
import { defineConfig, type Plugin } from 'vite';
import { pageHead } from './packages/ui/src/appearance/pageHead';

/** The first frame already has the person's colours: the page's head sets them before anything else loads. */
const bootAppearance: Plugin = {
  name: 'boot-appearance',
  transformIndexHtml() {
    const { style, script } = pageHead();
    return [
      { tag: 'style', children: style, injectTo: 'head-prepend' },
      { tag: 'script', children: script, injectTo: 'head-prepend' },
    ];
  },
};

export default defineConfig({
  root: 'src/window',
  plugins: [react(), tailwind(), bootAppearance],
  build: {
    target: 'chrome140',
    outDir: resolve('dist/window'),
    emptyOutDir: true,
    sourcemap: true,
    chunkSizeWarningLimit: 2000,
  },
});
