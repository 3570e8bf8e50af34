/*
 * Runs the catalog rules on small made-up models and a fixed laptop, and compares names in order
 * rather than scores. A helper builds each model through the contract's own parser, so the rules
 * meet the shape they get from a catalog.
 */
import { describe, expect, it, test } from 'vitest';
import { CatalogModel, type HardwareProfile } from '../../../contracts';
import { filterCatalogModels } from './filterCatalogModels';
import { publisherIdentity, publisherInitials } from './publisherIdentity';
import { recommendModels } from './recommendModels';
import { type CatalogSortKey, sortCatalogModels } from './sortCatalogModels';

const GIB = 2 ** 30;
const laptop: HardwareProfile = {
  name: '',
  kind: 'unified-memory',
  accelerator: 'metal',
  memoryTotalBytes: 16 * GIB,
  systemMemoryTotalBytes: 16 * GIB,
  memoryBandwidthGBps: 100,
};

/**
 * A test names just a method; the helper makes the one quantization from it.
 */
type Given = Partial<Omit<CatalogModel, 'quantizations'>> & { method?: string };

/**
 * Capabilities and tags are mostly left out here though the rules read them, so parsing has to
 * supply them. What a test passes comes last and overrides the defaults.
 */
const modelOf = (name: string, billions: number, { method = 'Q4_K_M', ...more }: Given = {}) =>
  CatalogModel.parse({
    id: name,
    name,
    description: '',
    numParameters: billions * 1e9,
    modelType: 'Text generation',
    publisher: 'qwen',
    libraryName: '',
    license: '',
    contextWindowSize: 0,
    quantizations: [{ id: method, method, sizeBytes: 1, sha256: 'a'.repeat(64) }],
    ...more,
  });

describe('the order', () => {
  // Tight has no date and Middle an unreadable one: by newest both come last, ordered by name.
  const models = [
    modelOf('Huge', 70, { publishedAt: '2026-05-01' }),
    modelOf('Tight', 16),
    modelOf('Small', 1, { publishedAt: '2025-01-01' }),
    modelOf('Middle', 8, { publishedAt: 'unknown' }),
  ];
  it.each<[CatalogSortKey, string, string]>([
    ['newest', 'Huge Small Middle Tight', 'Huge Small Middle Tight'],
    ['best-fit', 'Small Middle Tight Huge', 'Small Middle Tight Huge'],
    ['fastest', 'Small Middle Tight Huge', 'Huge Middle Small Tight'],
    ['parameters-desc', 'Middle Small Tight Huge', 'Huge Tight Middle Small'],
    ['parameters-asc', 'Small Middle Tight Huge', 'Small Middle Tight Huge'],
  ])('by %s puts what runs well first, where the computer is known', (key, onLaptop, anywhere) => {
    // Without hardware every fit is null and ties, so fastest falls back to the names and best-fit
    // to the size.
    const names = (hardware: HardwareProfile | null) =>
      sortCatalogModels(models, hardware, key)
        .map(({ model }) => model.name)
        .join(' ');
    expect([names(laptop), names(null)]).toEqual([onLaptop, anywhere]);
  });
});

// Words may match in different fields: qwen is in the name, q4 in the quantization method. Blanks
// alone filter nothing.
test.each([
  ['qwen q4', ['Qwen3-8B']],
  ['  ', ['Qwen3-8B', 'Ministral']],
  ['Mistral AI', ['Ministral']],
  ['zzz', []],
])('a search for %j finds %j', (search, names) => {
  const models = [modelOf('Qwen3-8B', 8), modelOf('Ministral', 3, { publisher: 'mistralai', method: 'Q8_0' })];
  expect(filterCatalogModels(models, search).map(({ name }) => name)).toEqual(names);
});

// The last case guards the lookup against names that objects inherit.
test.each([
  ['Meta Llama', 'Meta', 'ML'],
  ['tinyllama', 'TinyLlama', 'TI'],
  ['Acme Labs', 'Acme Labs', 'AL'],
  ['constructor', 'constructor', 'CO'],
])('the publisher %j is shown as %j', (publisher, displayName, initials) => {
  expect(publisherIdentity(publisher).displayName).toBe(displayName);
  expect(publisherInitials(publisher)).toBe(initials);
});

describe('recommended are', () => {
  const namesOf = (models: CatalogModel[], hardware = laptop) => {
    // The date is fixed, since the age of a model counts in its score.
    const { coding, small } = recommendModels(models, hardware, Date.parse('2026-06-15'));
    return [coding, small].map((group) => group.map(({ model }) => model.name));
  };

  it('models for chats, and other small ones', () => {
    const models = [
      modelOf('Llama3.2-1B', 1),
      modelOf('Llama3.2-3B', 3),
      modelOf('Gemma3-4B', 4),
      modelOf('Qwen3-8B', 8),
      modelOf('Qwen3-14B', 14),
      modelOf('Llama-Guard-3', 8),
      modelOf('Llama-3-8B-Base', 8),
      modelOf('Database-7B', 7, { publishedAt: '2026-06-01' }),
      modelOf('Embedder', 1, { capabilities: { chat: true, embedding: true, vision: false, toolCalling: false } }),
    ];
    // Database-7B is kept because base is not a word of its own there. It leads by its date: about
    // 15 + 9.6 points of merit against 6 + 10.1 for Qwen3-8B. Gemma3-4B has exactly 4 billion
    // parameters and still counts as small.
    expect(namesOf(models)).toEqual([
      ['Database-7B', 'Qwen3-8B', 'Qwen3-14B'],
      ['Gemma3-4B', 'Llama3.2-3B', 'Llama3.2-1B'],
    ]);
  });

  it('none that would run slowly', () => {
    // The card shrinks to 4 GiB while the system memory stays at 16 GiB.
    const card: HardwareProfile = { ...laptop, kind: 'dedicated-gpu', memoryTotalBytes: 4 * GIB };
    expect(namesOf([modelOf('Qwen3-14B', 14)], card)).toEqual([[], []]);
  });
});
