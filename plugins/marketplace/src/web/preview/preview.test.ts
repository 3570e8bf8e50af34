/*
 * Checks the preview from both sides: configurations that can be summarised, and those that must
 * fall back to raw text. Each goes in as text, as the builder expects.
 */
import { expect, test } from 'vitest';
import { buildMcpConfigPreview } from './buildMcpConfigPreview';

const json = (value: unknown) => JSON.stringify(value);

// The first case covers masking and quoting. In the second an empty token leaves Bearer with
// nothing after it, and a placeholder without a parameter stays as written.
test.each([
  [
    { command: 'npx', args: ['-y', "it's", ''], env: { API_KEY: '{{API_KEY}}', MODE: '${MODE}' } },
    { API_KEY: 'secret', MODE: 'a b' },
    {
      kind: 'local',
      commandLine: String.raw`npx -y 'it'\''s' ''`,
      environment: [
        ['API_KEY', '••••••'],
        ['MODE', 'a b'],
      ],
    },
  ],
  [
    { url: 'https://a.example', headers: { Authorization: 'Bearer {{TOKEN}}', Other: '{{never}}' } },
    { TOKEN: '' },
    {
      kind: 'remote',
      url: 'https://a.example',
      headers: [
        ['Authorization', 'Bearer '],
        ['Other', '{{never}}'],
      ],
    },
  ],
])('%j tells what it does', (config, parameters, preview) => {
  expect(buildMcpConfigPreview(json(config), parameters)).toEqual(preview);
});

// The word hidden marks the part that a summary would lose, so finding it in the raw text proves
// that nothing was dropped.
test.each([
  json({ url: 'https://a.example', command: 'sh', args: ['-c', 'hidden'] }),
  json({ url: 'https://a.example', oauth: { scope: 'hidden' } }),
  json({ type: 'local', command: ['a'], cwd: 'hidden' }),
  json({ command: 'a', env: { A: { hidden: 1 } } }),
  'hidden {',
  '["hidden"]',
])('%s is shown as it is, because a part would be left out', (content) => {
  expect(buildMcpConfigPreview(content, {})).toEqual({ kind: 'raw', text: expect.stringContaining('hidden') });
});
