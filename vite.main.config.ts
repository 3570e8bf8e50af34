import { defineConfig } from 'vite';
import { NATIVE_PACKAGES } from './scripts/lib.mjs';

export default defineConfig({
  ssr: { noExternal: true, external: NATIVE_PACKAGES },
  build: {
    ssr: 'src/main/main.ts',
    target: 'node20',
    outDir: 'dist/main',
    emptyOutDir: true,
    sourcemap: true,
    rollupOptions: {
      output: {
        // All files in one folder: from there the program finds what lies beside it.
        chunkFileNames: '[name]-[hash].js',
        // Node.js keeps the text of what runs. Names stay, for the stacks of errors.
        minify: { compress: false, mangle: false, codegen: { removeWhitespace: true } },
      },
    },
  },
});
