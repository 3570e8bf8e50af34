import { expect, test } from 'vitest';
import { agentExtensionPoint, mcpServerPoint } from './agentExtensions';
import { externalAppsObject } from './externalApps';
import { generationObject } from './generation';
import { modelKey, modelsObject, type ModelsState } from './models';

const { presentEnv, saveCustomAiProvider, connectAiProvider } = modelsObject.methods;
const { setPort, pair } = externalAppsObject.methods;
const { generate } = generationObject.methods;

const provider = {
  aiProviderId: 'my-llm',
  name: 'Mine',
  baseUrl: 'http://localhost:1',
  models: [{ modelId: 'm', name: 'M' }],
};
const prompt = { directory: '/w', title: 't', system: '', prompt: 'p', schema: {} };
const names = (count: number) => ({ names: Array.from({ length: count }, (_, index) => `KEY_${index}`) });

test.each([
  ['32 variable names', presentEnv, names(32), names(33)],
  ['a variable name of 64 characters', presentEnv, { names: ['K'.repeat(64)] }, { names: ['K'.repeat(65)] }],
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
  ['the first free port', setPort, { port: 1024 }, { port: 1023 }],
  ['the last port', setPort, { port: 65_535 }, { port: 65_536 }],
  ['the default port', setPort, { port: null }, {}],
  ['an app name of 64 characters', pair, { name: 'a'.repeat(64) }, { name: 'a'.repeat(65) }],
  ['a title of 256 characters', generate, { ...prompt, title: 't'.repeat(256) }, { ...prompt, title: 't'.repeat(257) }],
  [
    '20,000 characters of system text',
    generate,
    { ...prompt, system: 's'.repeat(20_000) },
    { ...prompt, system: 's'.repeat(20_001) },
  ],
])('%s, and no more', (_, method, accepted, refused) => {
  expect(method.input.safeParse(accepted).success).toBe(true);
  expect(method.input.safeParse(refused).success).toBe(false);
});

test('blanks around an app’s name are not kept', () => {
  expect(pair.input.parse({ name: '  Editor ' })).toEqual({ name: 'Editor' });
});

test('a model whose id holds a slash is found by its key', () => {
  const model = { aiProviderId: 'openrouter', modelId: 'maker/model' };
  const state = { models: { 'openrouter/maker/model': model } } as unknown as ModelsState;
  expect(modelsObject.lookup?.(state, modelKey(model))).toBe(model);
});

test('what a contribution leaves out is filled in', () => {
  expect(mcpServerPoint.metadata.parse({ command: 'serve' })).toEqual({ command: 'serve', args: [] });
  const agent = { type: 'agent', description: 'd', prompt: 'p' };
  expect(agentExtensionPoint.metadata.parse(agent)).toEqual({ ...agent, mode: 'subagent' });
  expect(agentExtensionPoint.metadata.safeParse({ ...agent, mode: 'main' }).success).toBe(false);
});
