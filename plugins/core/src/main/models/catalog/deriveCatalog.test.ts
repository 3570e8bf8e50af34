/*
 * Checks deriveCatalog through small builders that supply a valid model, a valid provider and a
 * fixed set of surrounding sources. Each test overrides just the fields it is about and looks at
 * the resulting catalog. Since the function under test takes plain data, neither a server nor
 * mocks are needed.
 */
import type { AgentConfig, ProviderModel, ProviderRecord } from '@vorn/agent-client';
import { expect, test } from 'vitest';
import { deriveCatalog } from './deriveCatalog';

const model = (fields: Partial<ProviderModel> = {}): ProviderModel => ({
  id: 'm',
  name: 'M',
  limit: { context: 1000, output: 0 },
  capabilities: { attachment: true, reasoning: false },
  ...fields,
});
const provider = (id: string, fields: Partial<ProviderRecord> = {}): ProviderRecord => ({
  id,
  name: id,
  source: 'api',
  models: { m: model() },
  ...fields,
});
/**
 * Unless told otherwise, each listed provider is connected and has "m" as its default model. The
 * ids "signs", "odd" and "local" get their meaning here, from the authentication methods and the
 * contributed ids.
 */
const derive = (all: ProviderRecord[], { connected = all.map(({ id }) => id), config = {} as AgentConfig } = {}) =>
  deriveCatalog({
    list: { all, connected, default: Object.fromEntries(all.map(({ id }) => [id, 'm'])) },
    config,
    authMethods: {
      signs: [{ type: 'oauth', label: 'Sign in' }],
      odd: [{ type: 'oauth', label: 'Sign in' }, { type: 'other' }],
    },
    contributedIds: new Set(['local']),
  });

// A mark is removed wherever it stands, but a name made up of nothing else is kept whole, and
// other text in brackets is no mark.
test.each([
  ['Nova ($$$+) (free)', 'Nova'],
  ['Nova ($) Mini', 'Nova Mini'],
  ['(free)', '(free)'],
  ['Nova (preview)', 'Nova (preview)'],
])('the model "%s" is shown as "%s"', (given, shown) => {
  expect(derive([provider('openai', { models: { m: model({ name: given }) } })]).models['openai/m']?.name).toBe(shown);
});

// The order of precedence shows in the rows: a contributed id beats the reported source, and so
// does a custom configuration entry. "odd" comes out as "env" although it has an OAuth method,
// because its second method is invalid and spoils the list.
test.each([
  ['vorn', {}, 'vorn', false],
  ['local', { source: 'config' }, 'plugin', false],
  ['mine', { source: 'config' }, 'custom', true],
  ['signs', { source: 'custom' }, 'oauth', true],
  ['odd', { source: 'custom' }, 'env', false],
  ['openai', { source: 'env' }, 'env', false],
  ['openai', { source: 'api' }, 'api', true],
] as const)('%s with %o comes from "%s"', (id, fields, source, canDisconnect) => {
  const config = { provider: { mine: { npm: '@ai-sdk/openai' } } };
  expect(derive([provider(id, fields)], { config }).aiProviders[id]).toMatchObject({ source, canDisconnect });
});

// With plain property lookups, "constructor" would pick up a function from Object.prototype as its
// methods or extra variables.
test('a provider may have the name of what every record has', () => {
  const config = { provider: { constructor: { npm: '@ai-sdk/openai' } } };
  const { aiProviders } = derive([provider('constructor')], { config });
  expect(Object.entries(aiProviders)).toContainEqual([
    'constructor',
    expect.objectContaining({ env: [], source: 'custom', canDisconnect: true }),
  ]);
});

test('only connected providers have models, and those that the list leaves out are still shown', () => {
  const config = { provider: { mine: { npm: '@ai-sdk/openai', name: ' Mine ' }, theirs: { npm: 'other' } } };
  const catalog = derive([provider('groq')], { connected: ['anthropic', 'odd'], config });
  // groq is listed with a model and a default, but is not connected, so both are left out.
  expect(catalog).toMatchObject({ models: {}, defaults: {} });
  const shown = Object.values(catalog.aiProviders).map(({ name, connected }) =>
    connected ? `${name} connected` : name,
  );
  // The order is that of the steps: listed, connected but unlisted, popular, then custom. "theirs"
  // is missing because its npm value does not make it a custom entry.
  expect(shown).toEqual([
    'groq',
    'Anthropic connected',
    'odd connected',
    'Amazon Bedrock',
    'OpenAI',
    'Google',
    'OpenRouter',
    'Vercel',
    'Mine',
  ]);
});

test('two providers of one name can be told apart, where a person gave it', () => {
  const named = (id: string) => provider(id, { name: 'Local', source: 'config' });
  const own = { npm: '@ai-sdk/openai', name: 'Local' };
  // lmstudio has no configuration entry, so its name is not the user's own and stays as it is; the
  // other two get their ids.
  const { aiProviders } = derive([named('lmstudio'), named('local-2'), named('local-3'), provider('groq')], {
    config: { provider: { 'local-2': own, 'local-3': own } },
  });
  const names = Object.values(aiProviders).flatMap(({ name, connected }) => (connected ? [name] : []));
  expect(names).toEqual(['Local', 'Local (local-2)', 'Local (local-3)', 'groq']);
});

test('a field of a model that cannot be used costs only itself', () => {
  // The negative index, the blank description and the output limit of 0 from the builder are each
  // dropped, while the price beside them survives.
  const odd = model({ recommendedIndex: -1, options: { description: '  ' }, cost: { output: 2.5 } });
  expect(derive([provider('vorn', { models: { 'a/b': odd } })]).models['vorn/a/b']).toEqual({
    aiProviderId: 'vorn',
    modelId: 'a/b',
    name: 'M',
    variants: [],
    contextWindow: 1000,
    attachments: true,
    reasoning: false,
    free: false,
    byok: false,
    outputPricePerMillion: 2.5,
  });
});

// The split is at the first slash, so the rest may contain more; an empty half on either side
// gives no model.
test.each([
  ['openrouter/maker/model', { aiProviderId: 'openrouter', modelId: 'maker/model' }],
  ['model', undefined],
  ['/model', undefined],
  ['openai/', undefined],
])('the configured model "%s"', (text, configuredModel) => {
  expect(derive([], { config: { model: text } }).configuredModel).toEqual(configuredModel);
});
