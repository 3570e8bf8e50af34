/*
 * Checks the provider rules as plain functions, without rendering any component. The first tests
 * build small catalogs and compare the resulting ids, joined by blanks, so that one string covers
 * both membership and order. The tables after them pair inputs with expected results for key
 * replacement, custom ids, headers, addresses, service accounts and device codes. The last group
 * follows prompts from their default values to their visibility and option labels.
 */
import type { AiProviderInfo, AuthPrompt } from '@vorn/plugin-core/contracts';
import { describe, expect, test } from 'vitest';
import { customProviderId, isHttpUrl, validateProviderHeaders } from './customProviderRules';
import { canReplaceKeyInPlace, filterProviders, splitProviderCatalog } from './providerCatalog';
import {
  defaultPromptValues,
  deviceCodeFromInstructions,
  isPromptShown,
  parseServiceAccountJson,
  promptOptionLabel,
} from './signInMethods';

/**
 * The name falls back to the id, so a test that gives only ids also fixes the sort order by name.
 */
const provider = (id: string, fields: Partial<AiProviderInfo> = {}): AiProviderInfo => ({
  id,
  name: id,
  connected: false,
  env: [],
  canDisconnect: false,
  ...fields,
});

/**
 * Keyed by id, so two entries with the same id would collapse into the later one.
 */
const catalogOf = (...providers: AiProviderInfo[]) => Object.fromEntries(providers.map((entry) => [entry.id, entry]));
const idsOf = (providers: readonly AiProviderInfo[]) => providers.map(({ id }) => id).join(' ');

test('providers stand in the list or are offered, and what others manage is in neither', () => {
  // Shared by several entries, which shows that being connected does not rescue a hidden provider
  // or one whose source is vorn.
  const connected = { connected: true };
  const catalog = splitProviderCatalog(
    catalogOf(
      provider('zeta', connected),
      provider('fernhold-zudovuz', { ...connected, name: 'Alpha' }),
      provider('vorn', { ...connected, source: 'vorn' }),
      provider('from-plugin', { source: 'plugin' }),
      provider('hidden', connected),
      provider('mine', { source: 'custom' }),
      provider('openrouter'),
      provider('openai', connected),
      provider('anthropic'),
      provider('abacus'),
      provider('mistral'),
      provider('second', { priority: 2 }),
      provider('first', { priority: 0 }),
      provider('écho', { name: 'Écho' }),
      provider('echo', { name: 'echo' }),
    ),
    new Set(['hidden']),
  );
  // The first one leads because its name is "Alpha"; ids play no part in this order.
  expect(idsOf(catalog.listed)).toBe('fernhold-zudovuz openai zeta');
  // The input has openrouter before anthropic, so this order comes from the recommended list. The
  // connected openai is not offered again.
  expect(idsOf(catalog.popular)).toBe('anthropic openrouter');
  // Priorities 0 and 2 come first, then the well-known mistral, then names. The last two names
  // compare as equal and keep their input order.
  expect(idsOf(catalog.other)).toBe('first second mistral abacus écho echo');
  // The same provider that was listed while connected is not offered once it is disconnected.
  expect(splitProviderCatalog(catalogOf(provider('fernhold-zudovuz')), new Set()).other).toEqual([]);
});

test('a search finds providers by name, id and description', () => {
  const providers = [
    provider('1', { name: 'OpenAI' }),
    provider('openrouter', { name: 'Router' }),
    provider('2', { description: 'Serves open models' }),
    provider('3'),
  ];
  // The three hits come from the name, the id and the description in turn, with the query trimmed
  // and lowercased.
  expect(idsOf(filterProviders(providers, ' OPEN '))).toBe('1 openrouter 2');
  // toBe demands the very same array, so a blank query must not make a copy.
  expect(filterProviders(providers, '  ')).toBe(providers);
});

const prompt: AuthPrompt = { type: 'text', key: 'k', message: 'K' };
// Entries without authMethods fall back to the built-in methods or the plain API key, so the first
// four rows test those defaults. The last row shows that OAuth next to one key method does not
// matter.
test.each([
  [provider('openai'), true],
  [provider('amazon-bedrock'), false],
  [provider('google-vertex'), false],
  [provider('ollama'), false],
  [provider('x', { authMethods: [{ type: 'api', label: '', prompts: [prompt] }] }), false],
  [provider('x', { authMethods: [{ type: 'oauth', label: '' }] }), false],
  [
    provider('x', {
      authMethods: [
        { type: 'oauth', label: '' },
        { type: 'api', label: '' },
      ],
    }),
    true,
  ],
])('the key of $id can be replaced: %s', (entry, expected) => expect(canReplaceKeyInPlace(entry)).toBe(expected));

test.each([
  ['Local vLLM', 'local-vllm'],
  ['Café Provider', 'cafe-provider'],
  ['…!?', 'custom-provider'],
  ['Vorn', 'vorn-2'],
  ['OpenAI', 'openai-3'],
])('a provider called %s gets the id %s', (name, id) => {
  // For "OpenAI" the base openai and then openai-2 are taken, so the count goes on to openai-3.
  // "Vorn" collides with the reserved gateway id, although it is not in this list.
  expect(customProviderId(name, ['openai', 'openai-2'])).toBe(id);
});

test.each([
  [['X-Api-Key', 'a'], [' x-api-key ', 'b'], 'Header "x-api-key" is duplicated'],
  [['A', 'a'], ['a', ' '], 'Header name and value are both required'],
  [['A', 'a'], ['B', 'a'], undefined],
])('headers %j and %j: %s', (first, second, problem) => {
  // In the second row the names are also duplicates, but the blank value is reported because that
  // check runs first.
  const headers = [first, second].map(([key = '', value = '']) => ({ key, value }));
  expect(validateProviderHeaders(headers)).toBe(problem);
});

test.each([
  ['localhost:8000', false],
  ['ftp://x', false],
  ['HTTP://localhost:8000/v1', true],
  ['', false],
])('%j is an address of the web: %s', (text, expected) => expect(isHttpUrl(text)).toBe(expected));

const account = { type: 'service_account', client_email: 'a@b', private_key: 'k' };
// A missing project_id still gives an account, with an empty projectId; a wrong type or a blank
// key gives none. The array row passes the object check but has no type of its own.
test.each([
  [JSON.stringify(account), { projectId: '' }],
  [JSON.stringify({ ...account, project_id: ' p ' }), { projectId: 'p' }],
  [JSON.stringify({ ...account, type: 'user' }), undefined],
  [JSON.stringify({ ...account, private_key: ' ' }), undefined],
  [JSON.stringify([account]), undefined],
  ['null', undefined],
  ['{', undefined],
])('service account %s: %j', (text, expected) => expect(parseServiceAccountJson(text)).toEqual(expected));

// The first row has the code on the next line and in mixed case, and stops at the blank after it.
test.each([
  ['Go there.\nENTER Code:\n ABCD-1234 in the browser', 'ABCD-1234'],
  ['Enter code: ', undefined],
  ['Sign in.', undefined],
])('the code in %j is %s', (text, code) => expect(deviceCodeFromInstructions(text)).toBe(code));

describe('prompts', () => {
  const type: Extract<AuthPrompt, { type: 'select' }> = {
    type: 'select',
    key: 'endpointType',
    message: 'Type',
    options: [
      { label: 'Name', value: 'resourceName', hint: 'h' },
      { label: 'URL', value: 'other', hint: 'whole' },
    ],
  };

  test('a question that hangs on a choice is judged against its first option from the start', () => {
    // The text prompt k has no entry in the result, since only selects start with a value.
    const values = defaultPromptValues([type, prompt]);
    expect(values).toEqual({ endpointType: 'resourceName' });
    const shown = (op: 'eq' | 'neq', key = 'endpointType', value = 'resourceName') =>
      isPromptShown({ when: { key, op, value } }, values);
    // The key "unset" has no value and reads as an empty string: it equals '' and differs from
    // 'resourceName', so both conditions hold.
    expect([shown('eq'), shown('neq'), shown('eq', 'unset', ''), shown('neq', 'unset')]).toEqual([
      true,
      false,
      true,
      true,
    ]);
  });

  test('options read as the provider words them, Azure in words of our own', () => {
    const labels = (id: string) => type.options.map((option) => promptOptionLabel(id, type.key, option));
    expect(labels('x')).toEqual(['Name (h)', 'URL (whole)']);
    // Only the value resourceName has wording of its own here; "other" falls back to the label and
    // hint.
    expect(labels('azure')).toEqual([
      'Resource name (Build the endpoint from your Azure resource name)',
      'URL (whole)',
    ]);
  });
});
