import { defineConfig } from 'vite';

/** Packages with a compiled part: they stay outside the bundle and are loaded from node_modules. */
const NATIVE_PACKAGES = ['@lydell/node-pty', '@napi-rs/keyring', '@parcel/watcher', '@photostructure/sqlite', 'koffi'];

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
