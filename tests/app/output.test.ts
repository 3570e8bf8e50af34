import { spawn } from 'node:child_process';
import { existsSync, mkdtempSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { setTimeout as delay } from 'node:timers/promises';
import { expect, it, vi } from 'vitest';
import { removeFolder } from '@vorn/desktop-shell/testing';

it('still ends when it is told to after whoever read its output has gone', async () => {
  const dataFolder = mkdtempSync(join(tmpdir(), 'vorn-output-'));
  const door = join(dataFolder, 'test-door');
  // The reader takes one line. The flag service that cannot be reached gives the program much more to say. The shell stays
  // for the program's end: where nobody asks for that, an ended program remains in the list.
  const shell = spawn(
    'sh',
    [
      '-c',
      'trap : TERM; "$@" 2>&1 | read line',
      'sh',
      process.execPath,
      'dist/main/main.js',
      `--user-data-dir=${dataFolder}`,
    ],
    {
      detached: true,
      stdio: 'ignore',
      env: { ...process.env, HOME: dataFolder, VORN_FLAG_SERVICE_URL: 'http://127.0.0.1:9', VORN_TEST_DOOR: door },
    },
  );
  const tell = (signal: NodeJS.Signals | 0) => process.kill(-shell.pid!, signal);
  try {
    await vi.waitFor(() => expect(existsSync(door)).toBe(true));
    await delay(2000);
    tell('SIGTERM');
    await vi.waitFor(() => expect(() => tell(0)).toThrow('ESRCH'));
  } finally {
    try {
      tell('SIGKILL');
    } catch {
      // All of it has ended.
    }
    await removeFolder(dataFolder);
  }
});
