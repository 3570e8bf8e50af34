/*
 * Checks that `findPythons` reports the pip wheel from the folder in `WHEEL_PKG_DIR`, by means of
 * a wrapper around the real Python.
 */
import { mkdtempSync, rmSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { expect, onTestFinished, test, vi } from 'vitest';
import { findOnPath } from '../../../scripts/lib.mjs';
import { findPythons } from './pythons';

const python = findOnPath('python3');

test.runIf(python)('pip is found also where the system keeps it in a package of its own', async () => {
  const folder = mkdtempSync(join(tmpdir(), 'pythons-'));
  onTestFinished(() => rmSync(folder, { recursive: true }));
  const pip = join(folder, 'pip-23.0.1-py3-none-any.whl');
  writeFileSync(pip, '');
  // The real Python, which was built to look there.
  const code = 'import sys, sysconfig; sysconfig.get_config_vars()["WHEEL_PKG_DIR"] = sys.argv[1]; exec(sys.argv[4])';
  // `findPythons` calls this with `-I`, `-c` and its question, so after the folder as `argv[1]`
  // the question is `argv[4]`.
  writeFileSync(join(folder, 'python3'), `#!/bin/sh\nexec '${python}' -c '${code}' '${folder}' "$@"\n`, {
    mode: 0o755,
  });
  // The wrapper has to come first, as the first answer for a version wins.
  vi.stubEnv('PATH', `${folder}:${process.env.PATH}`);
  onTestFinished(() => void vi.unstubAllEnvs());
  expect(await findPythons()).toContainEqual(expect.objectContaining({ pip }));
});
