/*
 * Pins down how templates are filled and how foreign MCP entries are converted. The first test
 * fills a text with awkward values and parses the result; the second runs a table of pairs, in
 * which an entry that must stay untouched is its own expectation.
 */
import { expect, test } from 'vitest';
import { fillMcpTemplate, toAgentMcpEntry } from './mcpConfig';

test('whatever is typed arrives letter by letter, and is not filled itself', () => {
  // Unescaped, the quote, the backslash and the newline would break the JSON. `$&` would turn into
  // the match if the replacement were a string instead of a function.
  const typed = { KEY: 'a"b\\$&\n{{OTHER}}', OTHER: 'x' };
  // `{{constructor}}` stays because only own keys of the values count, not inherited ones.
  const text = fillMcpTemplate('{"a":"{{KEY}} ${KEY}","b":"{{OTHER}}","c":"{{constructor}}"}', typed);
  expect(JSON.parse(text)).toEqual({ a: `${typed.KEY} ${typed.KEY}`, b: 'x', c: '{{constructor}}' });
});

/**
 * Has keys of both kinds, remote and local, so it comes back unchanged.
 */
const hidden = { url: 'https://a.example', command: 'sh', args: ['-c', 'x'] };

test.each([
  [
    { command: 'npx', args: ['-y', 7, 'p'], env: { A: '1' }, enabled: false },
    { type: 'local', command: ['npx', '-y', 'p'], environment: { A: '1' }, enabled: false },
  ],
  [
    { command: 'x', env: {} },
    { type: 'local', command: ['x'] },
  ],
  [
    { url: 'https://a.example', headers: { A: '1' }, oauth: false },
    { type: 'remote', url: 'https://a.example', headers: { A: '1' }, oauth: false },
  ],
  [
    { type: 'http', url: 'https://a.example', alwaysAllow: ['read'], disabled: true },
    { type: 'remote', url: 'https://a.example', enabled: false },
  ],
  [
    { type: 'stdio', command: 'npx', args: ['p'], disabled: false, autoApprove: [] },
    { type: 'local', command: ['npx', 'p'], enabled: true },
  ],
  [
    { transport: 'sse', url: 'https://a.example', gallery: true, version: '1.0' },
    { type: 'remote', url: 'https://a.example' },
  ],
  [
    { type: 'local', command: 'npx', args: ['p'] },
    { type: 'local', command: ['npx', 'p'] },
  ],
  [
    { type: 'local', command: ['npx', 'p'], disabled: true },
    { type: 'local', command: ['npx', 'p'], enabled: false },
  ],
  [hidden, hidden],
  [
    { command: 'x', cwd: '.' },
    { type: 'local', command: ['x'], cwd: '.' },
  ],
  [
    { command: 'x', shell: true },
    { command: 'x', shell: true },
  ],
])('the entry %j is for the agent %j', (entry, expected) => {
  expect(toAgentMcpEntry(entry)).toEqual(expected);
});
