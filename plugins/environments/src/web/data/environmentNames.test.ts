/*
 * Tables of cases for the label, the check and the suggestion of environment names.
 */
import { expect, test } from 'vitest';
import { environmentLabel, suggestEnvironmentName, validateEnvironmentName } from './environmentNames';

test.each([
  ['ml', '/envs/other', 'ml'],
  ['', '/home/ada/data/', 'data'],
  ['', 'C:\\Users\\ada\\miniconda3', 'miniconda3'],
  ['', '/', 'base'],
])('the name %j at %s shows as %s', (name, prefix, label) => {
  expect(environmentLabel({ name, prefix })).toBe(label);
});

test.each([
  [' ml ', undefined],
  ['  ', 'Name is required.'],
  ['a'.repeat(129), 'Name must be 128 characters or fewer.'],
  ['-ml', /^Name must start with a letter or digit/],
  ['my env', /^Name must start with a letter or digit/],
])('the name %j', (text, problem) => {
  // toMatch takes a string as a part to be found and a pattern as a test, but not undefined, so a
  // right name needs its own branch.
  if (problem === undefined) expect(validateEnvironmentName(text)).toBeUndefined();
  else expect(validateEnvironmentName(text)).toMatch(problem);
});

test.each([
  ['flask', 'flask'],
  ['numpy', 'numpy-2'],
  ['Data', 'Data-3'],
  ['base', 'base-2'],
  ['--my env', 'my-env'],
  ['…', 'env'],
])('for %j a free name is %s', (text, name) => {
  // Case does not count: Data meets the folder /srv/data/, which has no name but the leaf data,
  // then data-2, and so becomes Data-3.
  const taken = ['NumPy', 'data-2'].map((taken) => ({ name: taken, prefix: `/envs/${taken}` }));
  expect(suggestEnvironmentName(text, [...taken, { name: '', prefix: '/srv/data/' }])).toBe(name);
});
