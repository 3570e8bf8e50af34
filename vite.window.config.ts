import { resolve } from 'node:path';
import tailwind from '@tailwindcss/vite';
import react from '@vitejs/plugin-react';
import { defineConfig, type Plugin } from 'vite';
import { interfaceScript } from './packages/ui/src/appearance/firstFrame';
import { pageHead } from './packages/ui/src/appearance/pageHead';
import { decoderPlugin } from './scripts/bundling/decoderPlugin.mjs';
import { textMeasurePlugin } from './scripts/bundling/textMeasurePlugin.mjs';

/** The first frame already has the person's colours and what stood in it last: the page itself sees to that. */
const bootAppearance: Plugin = {
  name: 'boot-appearance',
  transformIndexHtml(html) {
    const { firstScript, style, script } = pageHead();
    const looks = `<style>${style}</style><script>${script}</script>`;
    return {
      // The script may wait for the disk. Name and icon come first, or the window has those of the browser until then.
      html: html.replace(/<link rel="icon"[^>]*>/, (icon) => icon + looks),
      tags: [{ tag: 'script', children: firstScript, injectTo: 'head-prepend' }],
    };
  },
};

/** What the window's first picture shows, beside the looks of the interface itself. */
const FIRST_LOOKS = ['chatViews.css'];

const FIRST_PICTURE = 'firstPicture';

const INTERFACE = /<script type="module"[^>]* src="([^"]+)"><\/script>/;

/** The typeface and all looks are there before the first words are drawn; the interface itself is fetched after them. */
const drawFirst: Plugin = {
  name: 'draw-first',
  apply: 'build',
  buildStart() {
    const id = resolve(`packages/ui/src/appearance/${FIRST_PICTURE}.ts`);
    this.emitFile({ type: 'chunk', name: FIRST_PICTURE, id });
  },
  transformIndexHtml: {
    order: 'post',
    handler(html, { bundle = {} }) {
      const looks = Object.values(bundle).flatMap((file) => {
        const href = `/${file.fileName}`;
        const isTypeface = file.type === 'asset' && file.names.includes('inter-latin-wght-normal.woff2');
        const isLooks = file.type === 'asset' && FIRST_LOOKS.some((name) => file.names.includes(name));
        const attrs =
          (isLooks && { rel: 'stylesheet', href, crossorigin: '' }) ||
          (isTypeface && { rel: 'preload', href, as: 'font', type: 'font/woff2', crossorigin: '' });
        return attrs ? [{ tag: 'link', attrs, injectTo: 'head' as const }] : [];
      });
      const picture = Object.values(bundle).find((file) => file.type === 'chunk' && file.name === FIRST_PICTURE);
      const source = INTERFACE.exec(html)?.[1];
      if (picture?.type !== 'chunk' || !source) throw new Error('The page lacks its first picture or its interface.');
      delete bundle[picture.fileName];
      const scripts = [`(()=>{${picture.code}\n})()`, interfaceScript(source)];
      const tags = scripts.map((children) => ({ tag: 'script', children, injectTo: 'body' as const }));
      return { html: html.replace(INTERFACE, ''), tags: [...looks, ...tags] };
    },
  },
};

export default defineConfig({
  root: 'src/window',
  plugins: [react(), tailwind(), decoderPlugin(), textMeasurePlugin(), bootAppearance, drawFirst],
  // In the old format a worker's file would hold every language that it could load.
  worker: { format: 'es' },
  build: {
    target: 'chrome140',
    outDir: resolve('dist/window'),
    sourcemap: true,
  },
});
