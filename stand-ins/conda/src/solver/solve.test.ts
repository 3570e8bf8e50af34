/*
 * Runs `solve` with a fixed pair of Pythons and compares the outcome by the names that `distOf`
 * gives. The cases cover the choice of channel, keeping what is installed, and the ways in which a
 * request is refused.
 */
import { expect, test, vi } from 'vitest';
import { distOf, type PackageRecord } from '../records';
import { solve } from './solve';

// The same on every computer.
vi.mock('../pythons', () => ({
  // The `python==3.11.7` expected below rests on this list.
  findPythons: async () => ['3.11.7', '3.13.0'].map((version) => ({ version, executable: '/bin/python' })),
}));

/**
 * Sorted, so that no test depends on the order of the solver's answer.
 */
const solved = async (specs: string[], channels = ['defaults'], installed: PackageRecord[] = []) =>
  (await solve({ specs, channels, installed })).map(distOf).toSorted((a, b) => a.localeCompare(b, 'en'));

test('a package comes from the channel that its spec names, and what it needs from the others', async () => {
  // The channels asked are just `defaults`; the spec alone brings in `conda-forge`.
  const packages = await solved(['conda-forge::numpy=1.24.4', 'python=3.11']);
  expect(packages).toEqual(['conda-forge::numpy==1.24.4=0', 'defaults::python==3.11.7=0']);
});

test('what is installed stays as it is where it can', async () => {
  const installed = await solve({ specs: ['pandas<2', 'python=3.11'], channels: ['defaults'], installed: [] });
  const after = await solved(['flask'], ['conda-forge'], installed);
  expect(after).toEqual(expect.arrayContaining(installed.map(distOf)));
  // Here the installed pandas below 2 has to give way, as it does not go with numpy 2: the first
  // refusal below asks for both together.
  expect(await solved(['numpy>=2'], ['defaults'], installed)).toContain('defaults::pandas==2.2.3=0');
});

test.each([
  [['pandas<2', 'numpy>=2'], 'defaults', { reason: 'unsatisfiable', details: {} }],
  [['nothing', 'numpy==77'], 'defaults', { reason: 'package_not_found' }],
  [['numpy'], 'nowhere', { reason: 'channel_not_found' }],
  [['python-dateutil'], 'acme', { reason: 'unsatisfiable', details: { policy_note: true } }],
  [
    ['numpy>=2', 'six'],
    'acme',
    { reason: 'blocked_by_policy', details: { blocked: [{ package: 'numpy' }, { package: 'six' }] } },
  ],
  // The solver itself would end the process at these.
  [['num*'], 'defaults', { code: 'conda:validation' }],
  [['numpy>>2'], 'defaults', { code: 'conda:validation' }],
])('%j from %s is refused', async (specs, channel, failure) => {
  // `toMatchObject` checks the listed fields alone, which leaves the wording of the messages open.
  await expect(solved(specs, [channel])).rejects.toMatchObject(failure);
});
