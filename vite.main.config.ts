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
    // All files in one folder: from there the program finds what lies beside it.
    rollupOptions: { output: { chunkFileNames: '[name]-[hash].js' } },
  },
});
