/*
 * Checks how `EnvMap` joins the spellings of one name, and in which order `mergeGitEnvironment`
 * layers its sources.
 */
import { expect, test } from 'vitest';
import { EnvMap, mergeGitEnvironment } from './environment';

test('where case does not count, a variable keeps its first spelling and takes its latest value', () => {
  const variables = new EnvMap(
    [
      ['Path', 'C:\\old'],
      ['HOME', 'C:\\ada'],
      ['PATH', 'C:\\new'],
    ],
    true,
  );
  expect([...variables]).toEqual([
    ['Path', 'C:\\new'],
    ['HOME', 'C:\\ada'],
  ]);
  expect(variables.get('path')).toBe('C:\\new');
  variables.delete('pAtH');
  expect(variables.has('Path')).toBe(false);
});

test('a command can take a variable away', () => {
  const merged = mergeGitEnvironment({ TERM: 'xterm' }, { GIT_TERMINAL_PROMPT: undefined }, { TERM: 'vt100', A: '1' });
  // `TERM` goes from vt100 in the base to dumb in the defaults to xterm from the client; undefined
  // drops the default prompt setting.
  expect(merged).toEqual({ TERM: 'xterm', A: '1', LANGUAGE: 'en' });
});
