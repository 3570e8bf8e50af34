/*
 * Pins down what a person is told and asked before a conda or pip call runs. Tables of rows go
 * through three functions: the local file warning on free text, the question whether a permission
 * is asked for every time, and the summary of a tool call's arguments. Each summary row states
 * only what differs from an empty summary.
 */
import { expect, test } from 'vitest';
import { condaToolPermission } from '../../shared/condaPermissions';
import { condaPermissionSummary, needsCondaConfirmation } from './condaPermissions';
import { HIGH_RISK_TEXT, localPackageFileWarning } from './localPackageFile';

// A backslash at a line end joins the lines, while text after # or && no longer counts for pip, so
// ./x.whl and x.zip there raise no warning.
test.each([
  ['micromamba install -n x ./pkg.tar.bz2', true],
  ['conda install pkgs/foo-1.0.conda', true],
  ['pip install ./dist/tool-1.0-py3-none-any.whl', true],
  ['pip3.11 install --find-links ./wheels tool', true],
  ['"C:\\py\\pip.exe" install file:///x/tool', false],
  ['python -m pip install \\\n  ./tool.whl', true],
  ['pip install --find-links=https://x.example/wheels tool', false],
  ['pip install https://x.example/tool.whl', false],
  ['pip install requests # ./x.whl', false],
  ['pip install requests && unzip x.zip', false],
  ['conda list', false],
  ['Install from ./pkgs/foo.conda with conda', true],
])('%j installs a local package file: %s', (text, isRisky) => {
  expect(localPackageFileWarning(text)).toBe(isRisky ? HIGH_RISK_TEXT : undefined);
});

// The words 'conda install numpy' count under bash but not under edit, because patterns are read
// as a command only for bash. For a conda tool the permission alone decides, even with no
// patterns.
test.each([
  ['bash', ['cd x', 'conda install numpy'], true],
  ['bash', ['mamba env create -f x.yml'], true],
  ['bash', ['conda list'], false],
  ['edit', ['conda install numpy'], false],
  [condaToolPermission('conda.envs.clone'), [], true],
  [condaToolPermission('conda.envs.list'), [], false],
])('%s %j is asked for every time: %s', (permission, patterns, isAsked) => {
  expect(needsCondaConfirmation({ permission, patterns })).toBe(isAsked);
});

const nothing = { packages: [], channels: [], channelsUnspecified: false, warnings: [] };

// Warnings are compared in order: channels first, then packages, then the tool's own.
test.each([
  [
    'envs.create',
    { name: 'ml', packages: ['numpy', 'mychan::scipy', './dist/pkg.conda', 'conda-forge::x'] },
    {
      environment: 'ml',
      packages: ['numpy', 'mychan::scipy', './dist/pkg.conda', 'conda-forge::x'],
      channelsUnspecified: true,
      warnings: ['Unknown channel: mychan', 'Non-default package source: ./dist/pkg.conda'],
    },
  ],
  ['envs.clone', { sourceName: 'base', name: 'base-copy' }, { environment: 'base', cloneDestination: 'base-copy' }],
  [
    'channels.add',
    { channel: 'Defaults ', position: 1 },
    { channels: ['Defaults'], warnings: ['Takes highest priority over your existing channels.'] },
  ],
  [
    'packages.update',
    { name: 'x', prefix: '/envs/x', updateAll: true, channels: ['acme', 'acme'] },
    {
      environment: '/envs/x',
      channels: ['acme'],
      warnings: ['Unknown channel: acme', 'Updates all packages in the environment; this can break it.'],
    },
  ],
])('what conda.%s with %j would do', (tool, args, expected) => {
  const summary = condaPermissionSummary(condaToolPermission(`conda.${tool}`), args);
  expect(summary).toEqual({ ...nothing, environment: undefined, cloneDestination: undefined, ...expected });
});
