import { execFileSync } from 'node:child_process';
import { mkdirSync, mkdtempSync, readFileSync, renameSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { expect, it } from 'vitest';
import { version } from '../../package.json';
import { removeFolder } from '@vorn/desktop-shell/testing';
import { runProgram } from '../support/runProgram';

it('runs from a folder that was packaged and then moved elsewhere', async () => {
  const folder = mkdtempSync(join(tmpdir(), 'vorn-packaged-'));
  try {
    execFileSync(process.execPath, ['scripts/package.mjs', join(folder, 'packaged')]);
    const programFolder = join(folder, 'somewhere else');
    renameSync(join(folder, 'packaged'), programFolder);
    // Started from a menu, a program learns of the proxy only from the login shell.
    const dataFolder = join(folder, 'home');
    mkdirSync(dataFolder);
    writeFileSync(join(dataFolder, '.profile'), 'export HTTPS_PROXY=http://127.0.0.1:9\n');
    const program = await runProgram({ programFolder, dataFolder, environment: { VORN_SKIP_ONBOARDING: '1' } });
    try {
      await program.page.getByRole('button', { name: 'New session' }).waitFor();
      expect(program.output()).toContain('packaged=true');
      await expect.poll(program.output).toContain('Requests to the outside go through 127.0.0.1:9.');
      // Whose work is in the program can be read there.
      const noticesOf = (name: string) =>
        readFileSync(join(programFolder, 'versions', version, 'resources', name), 'utf8');
      expect(noticesOf('THIRD_PARTY_NOTICES.txt')).toMatch(/^react-dom \d/m);
      expect(noticesOf('LICENSES.chromium.html')).toContain('class="license"');
      // The agent comes along, and starts from there.
      await expect.poll(program.output).toMatch(/Ready at http:\/\/127\.0\.0\.1:\d+/);
    } finally {
      await program.stop();
    }
  } finally {
    await removeFolder(folder);
  }
});
