/*
 * Runs the PATH search against small shell scripts that play llama-server, one case each for a
 * path that is returned, a program that is refused and a program that is not found.
 */
import { mkdirSync, writeFileSync } from 'node:fs';
import { dirname, join } from 'node:path';
import { afterEach, expect, test, vi } from 'vitest';
import { temporaryFolder } from '../testing/runLocalInference';
import { onSearchPath } from './offerLlamaServer';

afterEach(() => void vi.unstubAllEnvs());

test.each([
  ['is taken', '--models-preset PATH   the models', /^\/.*\/bin\/llama-server$/],
  ['that knows no presets is too old', '-m,   --model FNAME   the model', /bin\/llama-server is too old/],
  ['that does not exist is asked for', undefined, /^Local models need llama.cpp/],
])('a llama-server on the PATH %s', async (_what, help, answer) => {
  const folder = temporaryFolder();
  const program = join(folder, 'bin/llama-server');
  mkdirSync(dirname(program));
  if (help) writeFileSync(program, `#!/bin/sh\necho '${help}'\n`, { mode: 0o755 });
  // The first folder is never created, so the search has to step over it before it reaches bin.
  vi.stubEnv('PATH', `${folder}/none:${folder}/bin`);
  const found = Promise.resolve(onSearchPath.resolveExecutable());
  // A rejection becomes its message, so one pattern can check a path or an error.
  expect(await found.catch((error: Error) => error.message)).toMatch(answer);
});
