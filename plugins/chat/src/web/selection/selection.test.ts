/*
 * Checks the rules by which a chat comes to its agent, its model and its effort, by calling the
 * functions directly, without React or a server. Models are written as keys of the form
 * provider/model, which small builders turn into references, catalogue entries and whole
 * catalogues. The tests go from lists and fallbacks to choices that follow one another, where the
 * result of one call is the input of the next. Only the last test works on a store, which it makes
 * for itself, and there the order of the reports is what is tested.
 */
import type { AgentRecord } from '@vorn/agent-client';
import { initialAccountState, type ModelInfo, type ModelsState } from '@vorn/plugin-core/contracts';
import { expect, test } from 'vitest';
import { buildAgentList, cycleAgent, resolveAgentName } from './agents';
import { ChatSelections } from '../runtime/service/ChatSelections';
import { keepChatModel, pickFallbackModel, validateModelChoice } from './defaultModel';
import { effortOptions, nearestEffort, pickEffort } from './efforts';
import {
  accountFacts,
  buildModelCatalog,
  type CatalogModel,
  type ChatModelRef,
  type ModelCatalog,
  sortProviders,
  toModelPreferences,
} from './modelCatalog';
import {
  defaultModelChoice,
  hydrateThreadModel,
  inheritedModelChoice,
  NO_MODEL_CHOICE,
  withModel,
} from './modelChoices';

const agent = (name: string, fields: Partial<AgentRecord> = {}): AgentRecord => ({ name, mode: 'primary', ...fields });

// Of the five agents three remain: 'helper' is a subagent and 'old' is deprecated. The record
// 'build' shows up as 'code', which is why 'high' stands there, and the colour 'red' is not taken
// over.
test('the known modes come first, then the agents of the server that a person may choose', () => {
  const agents = buildAgentList([
    agent('my_agent-x', { color: 'red' }),
    agent('helper', { mode: 'subagent' }),
    agent('old', { deprecated: true }),
    agent('plan'),
    agent('build', { variant: 'high' }),
  ]);
  expect(agents.map(({ name, displayName, color, variant }) => [name, displayName, color, variant])).toEqual([
    ['code', 'Code', undefined, 'high'],
    ['plan', 'Plan', '#f97316', undefined],
    ['my_agent-x', 'My Agent X', undefined, undefined],
  ]);
  // From the last entry the cycle wraps round to 'code'. A name that is not in the list goes on to
  // 'plan', just as 'code' does.
  expect(['code', 'my_agent-x', 'gone'].map((name) => cycleAgent(agents, name))).toEqual(['plan', 'code', 'plan']);
  expect(resolveAgentName(agents, 'debug')).toBe('code');
});

// Distances are counted in effortOrder. From 'medium' (3) both 'low' (2) and 'high' (4) are one
// step away, and the tie goes to the higher. 'turbo' has no rank, so there is nothing to measure
// from.
test.each([
  ['high', ['low', 'medium'], 'medium'],
  ['medium', ['low', 'high'], 'high'],
  ['medium', ['minimal'], 'minimal'],
  ['turbo', ['low'], undefined],
])('the effort nearest to %s among %j is %s', (wanted, offered, nearest) => {
  expect(nearestEffort(wanted, effortOptions(offered))).toBe(nearest);
});

// Unlike nearestEffort, pickEffort does not measure distance: for 'xhigh' among 'high' and 'max'
// it takes the first, 'high', where nearestEffort would settle the tie with 'max'.
test('an effort that a model does not offer gives way to the middle, else to the first', () => {
  expect([['low', 'medium'], ['high', 'max'], []].map((ids) => pickEffort(effortOptions(ids), 'xhigh'))).toEqual([
    'medium',
    'high',
    undefined,
  ]);
});

/**
 * Splits at the first slash only, since model ids may hold slashes themselves:
 * 'vorn/vorn-auto/free' gives the provider 'vorn' and the model 'vorn-auto/free'.
 */
const ref = (key: string): ChatModelRef => {
  const [providerID = '', ...rest] = key.split('/');
  return { providerID, modelID: rest.join('/') };
};
/**
 * Leaves efforts out when there are none, as catalogModel does, so that a model without efforts
 * looks the same here as in a built catalogue.
 */
const model = (key: string, efforts: string[] = []): CatalogModel => ({
  ...ref(key),
  id: key,
  name: key,
  description: '',
  keywords: [],
  providerName: '',
  ...(efforts.length > 0 && { efforts: effortOptions(efforts) }),
});
/**
 * Derives the providers from the models, each id once. The account counts as reachable unless a
 * test overrides it, as fields are spread last.
 */
const catalog = (models: CatalogModel[], fields: Partial<ModelCatalog> = {}): ModelCatalog => ({
  providers: sortProviders([...new Set(models.map(({ providerID }) => providerID))].map((id) => ({ id, name: id }))),
  models,
  defaults: {},
  providerReady: true,
  organizationId: null,
  vornSignInExpired: false,
  ...fields,
});
const gateway = [model('vorn/best'), model('vorn/vorn-auto/free')];
const own = [model('acme/one'), model('acme/two')];

// Each row is tried with the same recent models, 'gone/x' and then 'acme/two'. The first is in
// none of the catalogues and has to be passed over. In the row of the expired account the expected
// model is not in the catalogue either: it is named all the same, instead of moving to 'acme'.
test.each<[string, ModelCatalog, string | undefined]>([
  ['the last one used', catalog([...gateway, ...own]), 'acme/two'],
  ['the free one where none was used', catalog([...gateway, model('other/x')]), 'vorn/vorn-auto/free'],
  ["the organisation's, whatever was used", catalog([...gateway, ...own], { organizationId: 'o' }), 'vorn/best'],
  [
    "a provider's default while the account is out of reach",
    catalog([...gateway, model('other/x'), model('other/y')], { providerReady: false, defaults: { other: 'y' } }),
    'other/y',
  ],
  ['what the expired account had', catalog(own, { vornSignInExpired: true }), 'vorn/vorn-auto/free'],
  ['none where there is none', catalog([]), undefined],
])('without a choice the model is %s', (_what, models, expected) => {
  // An expected undefined stays undefined here; ref would fail on it.
  expect(pickFallbackModel(models, [ref('gone/x'), ref('acme/two')])).toEqual(expected && ref(expected));
});

test('a model of the account cannot be chosen while the account is out of reach', () => {
  const unreachable = catalog([...gateway, ...own], { providerReady: false });
  // The entries passed in are whole catalogue models, but the answer has to be the bare reference,
  // because toEqual does not accept further defined fields.
  expect([gateway[0], own[0]].map((each) => validateModelChoice(unreachable, each))).toEqual([
    undefined,
    ref('acme/one'),
  ]);
});

test('a prompt that is written while the agent restarts after a crash goes to the model that was chosen', () => {
  const auto = ref('vorn/vorn-auto/free');
  const provider = (id: string) => ({ id, name: id, connected: true, env: [], canDisconnect: false });
  // Holds just what catalogModel needs. The variants must be an array, as their length is read;
  // price, description and context window may be absent.
  const info = ({ providerID, modelID }: ChatModelRef) =>
    ({ aiProviderId: providerID, modelId: modelID, name: modelID, variants: [] }) as unknown as ModelInfo;
  const state = {
    aiProviders: { acme: provider('acme'), vorn: provider('vorn') },
    models: { one: info(own[0]!), auto: info(auto) },
    defaults: {},
    gatewayCatalog: { details: [], fetchedAt: null },
  } as unknown as ModelsState;
  // accountFacts turns 'unavailable' into 'pending', so the catalogue has no providerReady at all.
  // With false instead, the model of the account would be refused, as in the test before.
  const crashed = buildModelCatalog(state, accountFacts({ ...initialAccountState, connection: 'unavailable' }));
  expect([keepChatModel(crashed, auto), pickFallbackModel(crashed)]).toEqual([auto, auto]);
});

// 'acme/gone' is dropped although its provider is in the catalogue; the local model is kept
// although neither it nor its provider is.
test('a chat keeps its local model while nothing lists it, and no other that is gone', () => {
  const local = ref('vorn-desktop-model-server/tiny');
  expect([local, ref('acme/gone')].map((each) => keepChatModel(catalog(own), each))).toEqual([local, undefined]);
});

/**
 * 'acme/b' lacks 'medium', the preferred effort of 'acme/a', so that a change between the two has
 * to look for another effort.
 */
const situation = {
  catalog: catalog([model('acme/a', ['low', 'medium', 'high']), model('acme/b', ['low', 'high'])]),
  agent: { name: 'code' },
  preferences: toModelPreferences({
    byAgent: {},
    preferred: { aiProviderId: 'acme', modelId: 'a', variant: 'medium' },
    variants: {},
    recent: [],
    favorites: [],
    autoFreeModels: false,
  }),
};

test('a new chat begins with the preferred model; going back to a model brings back its effort', () => {
  const first = defaultModelChoice(situation);
  expect([first.model, first.effort]).toEqual([ref('acme/a'), 'medium']);
  // Leaving 'acme/a' notes 'low' for it in effortByModel. Nothing is remembered for 'acme/b', so
  // the present 'low' is looked up there and found.
  const chosen = withModel({ ...first, effort: 'low' }, ref('acme/b'), situation);
  expect(chosen.effort).toBe('low');
  // Now 'high' is noted for 'acme/b', and 'acme/a' gets back its noted 'low'. That goes before the
  // 'medium' of the preferences.
  const back = withModel({ ...chosen, effort: 'high' }, ref('acme/a'), situation);
  expect(back.effort).toBe('low');
  // With nothing noted, 'medium' lies between the offered 'low' and 'high', and the higher one
  // wins.
  expect(withModel({ ...NO_MODEL_CHOICE, effort: 'medium' }, ref('acme/b'), situation).effort).toBe('high');
});

// The planner brings 'acme/one'. A chat on 'acme/two' therefore has a model of its own and keeps
// it, while one on 'acme/one' only had the planner's and moves to the configured 'best/b'.
test.each([
  ['the model of the chat', 'acme/two', 'acme/two'],
  ['the configured one, where the last agent has brought that of the chat', 'acme/one', 'best/b'],
])('another agent in a chat goes on with %s', (_name, ofChat, expected) => {
  const planner = { name: 'plan', model: ref('acme/one') };
  const models = catalog([...own, model('best/b')], { configuredModel: ref('best/b') });
  const choice = { ...NO_MODEL_CHOICE, model: ref(ofChat) };
  expect(inheritedModelChoice(choice, planner, { ...situation, catalog: models }).model).toEqual(ref(expected));
});

test('what the agent server reports gives way to a choice that it has not heard of yet', () => {
  const selections = new ChatSelections();
  const read = () => selections.models.snapshot()['c:code'];
  // Reports for chat 'c' and agent 'code', which is the entry 'c:code' that read looks at.
  const report = (key: string, hasPrompts = false) =>
    hydrateThreadModel(selections, 'c', { agent: 'code', hasPrompts, model: ref(key) });
  report('acme/a');
  selections.models.set('c:code', { ...NO_MODEL_CHOICE, model: ref('acme/b'), dirty: true });
  // Differs from the unsent choice, so it must not replace it.
  report('acme/a');
  expect(read()?.model).toEqual(ref('acme/b'));
  // Of a prompt that went out before the choice.
  report('acme/b', true);
  // Would win if the report before it had cleared the dirty mark. While prompts are on their way
  // even an equal report leaves that mark alone.
  report('acme/a', true);
  expect(read()?.model).toEqual(ref('acme/b'));
  // Equal and with no prompts left: the server has now heard of the choice, and from here on its
  // reports count again.
  report('acme/b');
  expect(read()?.dirty).toBe(false);
  report('acme/a');
  expect(read()?.model).toEqual(ref('acme/a'));
});
