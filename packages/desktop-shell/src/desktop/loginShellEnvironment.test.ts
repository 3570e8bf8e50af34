import { afterEach, expect, test, vi } from 'vitest';
import { loginShellEnvironment } from './loginShellEnvironment';

afterEach(() => vi.unstubAllEnvs());

test('a value arrives as it is, whatever its lines look like', async () => {
  const values = { NOTE: 'one\nPATH=/nowhere\n\ntwo\n', BOLD: '\u001b[1m' };
  for (const [name, value] of Object.entries(values)) vi.stubEnv(name, value);
  const environment = await loginShellEnvironment();
  expect(environment).toMatchObject(values);
  expect(environment.PATH).not.toBe('/nowhere');
});
