/*
 * Checks the link parser case by case: searches that become an install request, searches that are
 * refused with a reason, and searches that it leaves alone. The two tables go through one helper
 * that supplies a valid action, while the last test calls the parser directly because it needs
 * searches without one.
 */
import { expect, test } from 'vitest';
import { parsePackageInstallLink } from './parsePackageInstallLink';

/**
 * The given search is spread last, so a row can replace the default action. The 'INSTALL' row does
 * this to show that the action is matched with its case.
 */
const install = (search: Record<string, string>) => parsePackageInstallLink({ packageAction: 'install', ...search });

test.each([
  [{ package: ' numpy ' }, { package: 'numpy', spec: 'numpy' }],
  [
    { package: 'numpy', version: '1.0+cpu' },
    { version: '1.0+cpu', spec: 'numpy=1.0+cpu' },
  ],
  [
    { package: 'numpy', version: '1!2.0', channel: 'main' },
    { spec: 'numpy=1!2.0', channel: 'defaults' },
  ],
  [{ package: 'numpy', channel: 'acme/label/dev', source: '' }, { channel: 'acme/label/dev' }],
  [{ package: 'numpy', channel: 'https://x.example/a?b' }, { channel: 'https://x.example/a?b' }],
])('%j', (search, request) => {
  // A partial match: a row lists just the fields it is about, and further fields of the request do
  // not fail it.
  expect(install(search)).toMatchObject({ kind: 'install', request });
});

test.each([
  [{}, 'missing-package'],
  [{ package: './numpy' }, 'invalid-package'],
  [{ package: 'numpy.tar.bz2' }, 'invalid-package'],
  [{ package: '-numpy' }, 'invalid-package'],
  [{ package: 'numpy', version: '>=1.0' }, 'invalid-version'],
  [{ package: 'numpy', version: '1.*' }, 'invalid-version'],
  [{ package: 'numpy', channel: 'file:///x' }, 'invalid-channel'],
  [{ package: 'numpy', channel: 'https://x.example/a b' }, 'invalid-channel'],
  [{ package: 'numpy', channel: 'https://x.example\\a' }, 'invalid-channel'],
  [{ packageAction: 'INSTALL', package: 'numpy' }, 'unsupported-action'],
])('%j is refused', (search, reason) => {
  expect(install(search as Record<string, string>)).toEqual({ kind: 'invalid', reason });
});

test('other addresses are none of its business', () => {
  expect(parsePackageInstallLink({ env: '/envs/ml' })).toBeUndefined();
  // A source alone is enough to count as a package link, and it is carried into the refusal.
  expect(parsePackageInstallLink({ source: 'x' })).toEqual({
    kind: 'invalid',
    reason: 'unsupported-action',
    source: 'x',
  });
});
