/*
 * Pins down how tool keys become the names an agent sees, which tools yield an ask rule and how
 * results of several forms turn into text. Metadata goes through the schema of `toolPoint` first,
 * so the rules are tested with its defaults filled in.
 */
import { describe, expect, it, test } from 'vitest';
import { askRulesForTools, toolEndpointName, toolOutputText, toolPermissionName, toolPoint } from './tools';

test.each([
  ['vorn.terminal/open', 'zudovuz_terminal_open'],
  ['vorn.local-inference/settings.open', 'zudovuz_local_inference_settings_open'],
  ['acme.vorn.tools/run:now', 'zudovuz_acme_vorn_tools_run_now'],
])('the agent knows %s as %s', (key, name) => {
  expect(toolPermissionName(key)).toBe(name);
  expect(`zudovuz_${toolEndpointName(key)}`).toBe(name);
});

it('asks only for the tools whose own metadata asks', () => {
  const tool = (key: string, metadata: object) => ({
    key,
    metadata: toolPoint.metadata.parse({ title: key, ...metadata }),
  });
  // A destructive tool yields no rule by that alone: `vorn.notebook/run` keeps the default
  // approval `auto`, and only `ask` counts.
  expect(
    askRulesForTools([
      tool('vorn.git/changes', {}),
      tool('vorn.environments/remove', { approval: 'ask' }),
      tool('vorn.notebook/run', { destructive: true }),
    ]),
  ).toEqual([{ permission: 'zudovuz_environments_remove', pattern: '*', action: 'ask' }]);
});

describe('the text of a tool result', () => {
  const circular: Record<string, unknown> = {};
  // Makes `JSON.stringify` throw, which the last case expects to end as an empty text.
  circular.self = circular;
  test.each([
    ['nothing', null, ''],
    ['a text', 'done', 'done'],
    [
      'text parts among others',
      { content: [{ type: 'text', text: 'a' }, { type: 'image' }, null, { type: 'text', text: 'b' }] },
      'a\nb',
    ],
    ['a list of parts', [{ type: 'text', text: 'a' }, 'b'], 'a'],
    ['a number', 3, '3'],
    ['a record', { ok: true }, '{"ok":true}'],
    ['what JSON cannot hold', circular, ''],
  ])('%s', (_, output, text) => {
    expect(toolOutputText(output)).toBe(text);
  });
});
