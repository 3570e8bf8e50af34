/*
 * A script named `gdbus` plays the desktop's settings, with the last line of the file `scheme` as
 * the current value. The test appends lines to that file and waits until `ColorSchemes` follows,
 * through the watcher and the question it sets off.
 */
import { appendFileSync, mkdtempSync, rmSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { afterEach, expect, test, vi } from 'vitest';
import { ColorSchemes } from '../windows/ColorSchemes';
import { SystemColorScheme } from './SystemColorScheme';

// Answers like the desktop's settings, and tells of each change.
const GDBUS = `#!/bin/sh
cd "$(dirname "$0")"
case $1 in
  call) echo "(<<uint32 $(tail -n 1 scheme)>>,)" ;;
  monitor) exec tail -f -n 0 scheme ;;
esac
`;

const folder = mkdtempSync(join(tmpdir(), 'system-scheme-'));
afterEach(() => {
  vi.unstubAllEnvs();
  rmSync(folder, { recursive: true });
});

test("while the windows show the system's colours, they change with them", async () => {
  writeFileSync(join(folder, 'gdbus'), GDBUS, { mode: 0o755 });
  writeFileSync(join(folder, 'scheme'), '1\n');
  vi.stubEnv('PATH', `${folder}:${process.env.PATH}`);
  const schemes = new ColorSchemes('dark', () => {}, 'dark');
  const system = new SystemColorScheme(schemes);
  schemes.setSource('system');
  await vi.waitFor(() => expect(schemes.isDark).toBe(true));
  for (const [scheme, isDark] of [
    [2, false],
    [1, true],
  ] as const) {
    // Each attempt appends again, because `tail -n 0` reports only what is written after it has
    // started; a single early line could be missed.
    await vi.waitFor(() => {
      appendFileSync(join(folder, 'scheme'), `${scheme}\n`);
      expect(schemes.isDark).toBe(isDark);
    });
  }
  // Ends the watching process, which would otherwise outlive the test.
  system.stop();
});
