import tailwind from '@tailwindcss/vite';
import react from '@vitejs/plugin-react';
import { playwright } from '@vitest/browser-playwright';
import { defineConfig } from 'vitest/config';
import { findOnPath } from './scripts/lib.mjs';

const chromium = process.env.CHROMIUM_PATH ?? findOnPath('chromium');
const exclude = ['**/node_modules/**', '**/dist/**'];

export default defineConfig({
  test: {
    reporters: ['default', './tests/support/closing-line.ts'],
    projects: [
      {
        test: {
          name: 'node',
          include: ['{src,packages,plugins,stand-ins,scripts,tests}/**/*.test.{ts,tsx}'],
          exclude: [...exclude, '**/*.browser.test.*'],
        },
      },
      {
        plugins: [react(), tailwind()],
        test: {
          name: 'browser',
          include: ['{src,packages,plugins}/**/*.browser.test.tsx'],
          exclude,
          browser: {
            enabled: true,
            headless: true,
            screenshotFailures: false,
            provider: playwright({ launchOptions: { executablePath: chromium } }),
            instances: [{ browser: 'chromium' }],
          },
        },
      },
    ],
  },
});
