/*
 * Checks the contracts' input and metadata schemas directly, without starting a kernel or running
 * a method's implementation.
 */
import { expect, test } from 'vitest';
import { agentExtensionPoint, mcpServerPoint } from './agentExtensions';
import { externalAppsObject } from './externalApps';
import { modelKey, modelsObject, type ModelsState } from './models';

const { presentEnv, saveCustomAiProvider, connectAiProvider } = modelsObject.methods;
const { pair } = externalAppsObject.methods;

/**
 * The smallest accepted provider; the refused cases below each spoil one part of it, so a refusal
 * can come only from that part.
 */
const provider = {
  aiProviderId: 'my-llm',
  name: 'Mine',
  baseUrl: 'http://localhost:1',
  models: [{ modelId: 'm', name: 'M' }],
};

// Each row gives a method, an input it must accept and a near twin it must refuse. The blank API
// key fails because it is trimmed first: two spaces become an empty string, which is shorter than
// the minimum of 1.
test.each([
  ['a variable name in capitals', presentEnv, { names: ['API_KEY'] }, { names: ['Api_Key'] }],
  ['a provider with a model', saveCustomAiProvider, provider, { ...provider, models: [] }],
  ['a provider id in small letters', saveCustomAiProvider, provider, { ...provider, aiProviderId: 'My-LLM' }],
  [
    'a header with a name',
    saveCustomAiProvider,
    { ...provider, headers: { 'X-A': '1' } },
    { ...provider, headers: { ' ': '1' } },
  ],
  [
    'a key that is not blank',
    connectAiProvider,
    { aiProviderId: 'x', apiKey: 'k' },
    { aiProviderId: 'x', apiKey: '  ' },
  ],
])('%s, and no more', (_, method, accepted, refused) => {
  expect(method.input.safeParse(accepted).success).toBe(true);
  expect(method.input.safeParse(refused).success).toBe(false);
});

test('blanks around an app’s name are not kept', () => {
  expect(pair.input.parse({ name: '  Editor ' })).toEqual({ name: 'Editor' });
});

// The key is `openrouter/maker/model`, with two slashes. Lookup uses it whole, so splitting it at
// a slash would break this. The cast suffices because lookup reads only `models`.
test('a model whose id holds a slash is found by its key', () => {
  const model = { aiProviderId: 'openrouter', modelId: 'maker/model' };
  const state = { models: { 'openrouter/maker/model': model } } as unknown as ModelsState;
  expect(modelsObject.lookup?.(state, modelKey(model))).toBe(model);
});

test('what a contribution leaves out is filled in', () => {
  expect(mcpServerPoint.metadata.parse({ command: 'serve' })).toEqual({ command: 'serve', args: [] });
  const agent = { type: 'agent', description: 'd', prompt: 'p' };
  expect(agentExtensionPoint.metadata.parse(agent)).toEqual({ ...agent, mode: 'subagent' });
  // The default fills in only a missing mode; a wrong one is still refused.
  expect(agentExtensionPoint.metadata.safeParse({ ...agent, mode: 'main' }).success).toBe(false);
});
