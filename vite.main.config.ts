import { defineConfig, type Plugin } from 'vite';
import { NATIVE_PACKAGES } from './scripts/lib.mjs';

/** Tells Node.js what the files are. */
const commonJs = (): Plugin => ({
  name: 'common-js',
  generateBundle() {
    this.emitFile({ type: 'asset', fileName: 'package.json', source: '{ "type": "commonjs" }\n' });
  },
});

export default defineConfig({
  ssr: { noExternal: true, external: NATIVE_PACKAGES },
  plugins: [commonJs()],
  build: {
    ssr: 'src/main/main.ts',
    target: 'node20',
    outDir: 'dist/main',
    sourcemap: true,
    rollupOptions: {
      output: {
        // Node.js lets a program keep what was compiled of such modules only.
        format: 'cjs',
        dynamicImportInCjs: false,
        // All files in one folder: from there the program finds what lies beside it.
        entryFileNames: '[name].js',
        chunkFileNames: '[name]-[hash].js',
        // Node.js keeps the text of what runs. Names stay, for the stacks of errors.
        minify: { compress: false, mangle: false, codegen: { removeWhitespace: true } },
      },
    },
  },
});
