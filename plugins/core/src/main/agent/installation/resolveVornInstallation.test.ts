/*
 * Tests the choice of the agent's executable on real temporary folders: the order of the roots,
 * the user's own path and the two ways to fail.
 */
import { chmodSync, mkdirSync, writeFileSync } from 'node:fs';
import { dirname, join, resolve } from 'node:path';
import { expect, it } from 'vitest';
import { temporaryFolder } from '../../testing/startCore';
import { resolveVornInstallation } from './resolveVornInstallation';

/**
 * A fixed machine and an empty environment keep the results independent of the computer that runs
 * the tests.
 */
const LINUX = { environment: {}, platform: 'linux', arch: 'x64' };

it('takes the first packaged program for the machine', () => {
  const [empty, full] = [temporaryFolder(), temporaryFolder()];
  const executablePath = join(full, 'linux-x64-baseline/bin/vorn');
  mkdirSync(dirname(executablePath), { recursive: true });
  writeFileSync(executablePath, '');
  chmodSync(executablePath, 0o755);
  expect(resolveVornInstallation([empty, full], LINUX)).toEqual({
    executablePath,
    treeSitterWasmDirectory: join(full, 'linux-x64-baseline/bin/tree-sitter'),
    custom: false,
  });
  expect(() => resolveVornInstallation([empty], LINUX)).toThrow('Bundled Vorn CLI is missing');
});

it('prefers the program that the user names, on machines that have one at all', () => {
  // The spaces are trimmed, and the relative path is resolved against the working directory.
  const environment = { VORN_CODE_CLI_PATH: ' tools/vorn ' };
  expect(resolveVornInstallation([], { ...LINUX, environment })).toMatchObject({
    executablePath: resolve('tools/vorn'),
    custom: true,
  });
  // The machine is checked before the user's path, so naming a program does not help on an
  // unlisted machine.
  expect(() => resolveVornInstallation([], { environment, platform: 'darwin', arch: 'x64' })).toThrow(
    'Vorn CLI is not configured for darwin/x64.',
  );
});
