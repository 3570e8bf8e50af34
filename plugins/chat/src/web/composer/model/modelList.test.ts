/*
 * Checks how models are grouped, ordered, filtered and named, and how their figures are written,
 * without drawing anything. A factory builds catalog models from a few strings. The `list` helper
 * runs a shared set of five through `listModels` with default options and reduces the result to
 * headings and names, so the expected arrays pin both the grouping and the order.
 */
import { expect, test } from 'vitest';
import type { CatalogModel } from '../../selection/modelCatalog';
import { formatContextWindow, formatModelPrice, modelFacts, riskColor } from './modelFigures';
import { gatewayPublisherOf, gatewayPublishers, type GatewayFilters, listModels } from './modelList';

/**
 * The `more` fields are spread last, so they override the defaults.
 */
const model = (providerID: string, modelID: string, name: string, more: Partial<CatalogModel> = {}): CatalogModel => ({
  id: `${providerID}/${modelID}`,
  providerID,
  modelID,
  name,
  description: '',
  providerName: providerID,
  keywords: [providerID, modelID],
  ...more,
});

/**
 * They stand neither by name nor by recommendation, so the expected orders show the sorting at
 * work. Two providers have a "Zeta", which lets the search test tell whether the rail is ignored.
 */
const models = [
  model('vorn', 'b/zeta', 'Zeta', { costTier: 'low' }),
  model('vorn', 'a/alpha', 'Alpha', { costTier: 'high', isFree: true }),
  model('vorn', 'a/best', 'Best', { costTier: 'medium', recommendedIndex: 2 }),
  model('vorn', 'vorn-auto/free', 'Auto Free', { recommendedIndex: 0, isFree: true }),
  model('own', 'zeta-2', 'Zeta 2'),
];
const NO_FILTERS: GatewayFilters = { costs: new Set(), publishers: new Set() };
/**
 * A group without a heading loses that slot through `filter(Boolean)`, so its array begins with
 * the first model.
 */
const list = (options: Partial<Parameters<typeof listModels>[1]>) =>
  listModels(models, {
    search: '',
    rail: 'vorn',
    isGateway: true,
    favorites: new Set(['vorn/b/zeta']),
    filters: NO_FILTERS,
    ...options,
  }).map(({ heading, entries }) => [heading, ...entries.map(({ name }) => name)].filter(Boolean));

test('the gateway has sections until a filter makes its list flat', () => {
  expect(list({})).toEqual([
    ['Auto models', 'Auto Free'],
    ['Recommended', 'Best'],
    ['Vorn Gateway', 'Alpha', 'Zeta'],
  ]);
  const filtered = (costs: string[], publishers: string[] = []) =>
    list({ filters: { costs: new Set(costs), publishers: new Set(publishers) } });
  // Alpha passes by its `isFree` flag though its tier is `high`. Auto Free leads because it has a
  // recommended index and Alpha has none.
  expect(filtered(['free'])).toEqual([['Auto Free', 'Alpha']]);
  // Zeta is a favorite, and that puts it before Auto Free with its index of 0.
  expect(filtered(['auto', 'low'])).toEqual([['Zeta', 'Auto Free']]);
  expect(filtered([], ['a'])).toEqual([['Best', 'Alpha']]);
});

test('a search reaches all providers, whatever the rail and the filters are', () => {
  // The rail is `own`, yet the gateway's Zeta is found too, and the blanks around the search do
  // not count.
  expect(list({ search: ' zeta ', rail: 'own', isGateway: false })).toEqual([['Zeta', 'Zeta 2']]);
  expect(list({ rail: 'favorites', isGateway: false })).toEqual([['Zeta']]);
});

test('publishers are named', () => {
  const named = [
    model('vorn', '~openai/x', 'X'),
    model('vorn', 'z-ai/x', 'X'),
    model('vorn', 'm/x', 'Maker: X'),
    model('vorn', 'x', 'X'),
  ];
  // Each label comes by its own way: `Maker` from the name before the colon, `OpenAI` from the
  // fixed spelling once the tilde is dropped, `Other` for an id without a slash, and `Z Ai` from
  // capitalised words. The order is that of the labels, not of the models.
  expect(gatewayPublishers(named).map(({ label }) => label)).toEqual(['Maker', 'OpenAI', 'Other', 'Z Ai']);
  // An auto model of the gateway and a model of another provider both have no publisher.
  expect([models[3]!, models[4]!].map(gatewayPublisherOf)).toEqual([undefined, undefined]);
});

test('figures are short', () => {
  expect([0, 0.004, 0.01, 3].map(formatModelPrice)).toEqual(['$0.00', '$0.004', '$0.01', '$3.00']);
  expect([200_000, 1_048_576].map(formatContextWindow)).toEqual(['200K', '1.05M']);
  expect([33.3, 33.4, 66.7].map(riskColor)).toEqual(['bg-success', 'bg-warning', 'bg-destructive']);
  const details = { modelId: 'x', inputPricePerMillion: 3, isFree: true, mayTrainOnYourPrompts: false };
  // The details are free as well, so this pins that `BYOK` wins. Facts without a value, such as
  // the context, are left out.
  expect(modelFacts(model('vorn', 'x', 'X', { details, hasByok: true }))).toEqual([
    ['Input', '$3.00/1M'],
    ['Billing', 'BYOK'],
    ['Prompt training', 'No'],
  ]);
});
