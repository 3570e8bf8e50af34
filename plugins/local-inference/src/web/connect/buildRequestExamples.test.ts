/*
 * Runs a built command through a real shell to prove the quoting, and checks that the shown texts
 * hide the key.
 */
import { execFileSync } from 'node:child_process';
import { expect, test } from 'vitest';
import { buildRequestExamples } from './buildRequestExamples';

const connection = { baseUrl: 'http://127.0.0.1:1/v1', apiKey: 'se$cret' };

test('a shell reads the commands as they are meant, whatever the model is called', () => {
  // Holds each character that would end or expand a badly quoted word.
  const model = `it's "$HOME" \`id\``;
  const [, chat] = buildRequestExamples(connection, model);
  // A shell function stands in for curl and prints one argument per line, so nothing is sent.
  const words = execFileSync('sh', ['-c', `curl() { printf '%s\\n' "$@"; }; ${chat?.command}`], { encoding: 'utf8' });
  const lines = words.trimEnd().split('\n');
  expect(lines).toContain('Authorization: Bearer se$cret');
  // The body is the last argument.
  expect(JSON.parse(lines.at(-1) ?? '')).toMatchObject({ model });
});

test('what is shown never holds the key', () => {
  const shown = buildRequestExamples(connection).map(({ url, shownCommand }) => url + shownCommand);
  expect(shown.join().includes(connection.apiKey)).toBe(false);
  expect(shown.every((text) => text.includes('Bearer ••••••••'))).toBe(true);
});
