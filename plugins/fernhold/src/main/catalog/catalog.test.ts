/*
 * Checks how parameter counts are read from names and descriptions, and which of the site's models
 * reach the list. The first test feeds rows through both counting functions, the second maps a
 * small hand-made answer.
 */
import { expect, it } from 'vitest';
import { type CatalogAnswer, mapCatalogModel } from './catalogModels';
import { estimateActiveParameters, parameterCountFromName } from './parameterCounts';

const B = 1e9;

it.each([
  ['Harbor-30B-A3B', '', [], 30 * B, 3 * B, false],
  ['Atlas-17B-16E', 'Has 17B active parameters.', ['moe'], undefined, 17 * B, false],
  ['Quarry 48B', '', ['MoE'], 48 * B, 5.76 * B, true],
  ['Quarry 48B', 'Says 90B active parameters, which cannot be.', ['moe'], 48 * B, 5.76 * B, true],
  ['Meadow 1.5b', 'A dense model with 3B activated layers.', [], 1.5 * B, 1.5 * B, false],
  ['gemma-3n-E4B-it', '', [], 8 * B, 8 * B, false],
  ['v2beta', '', [], undefined, 109 * B, false],
])('counts the parameters of %s (%s)', (name, description, tags, total, active, estimated) => {
  expect(parameterCountFromName(name)).toBe(total);
  const model = { name, description, modelType: '', tags };
  // Where the name tells no total, 109 billion takes the place of the number that the site would
  // give.
  expect(estimateActiveParameters(model, total ?? 109 * B)).toEqual({ count: active, estimated });
});

/**
 * The hash is in capitals so that the lower-casing in the mapping shows in the result.
 */
const file = { file_uuid: 'f', format: 'GGUF', quant_method: 'Q4', size_bytes: 5, sha256: 'AB'.repeat(32) };
/**
 * The cast is needed because fields that the schema requires are left out; mapCatalogModel does
 * not parse, so it never misses them.
 */
const listed = (name: string, ...files: object[]) =>
  ({
    model_uuid: name,
    name,
    description: '',
    num_parameters: 7,
    model_type: '',
    trained_for: 'image-text-to-text',
    tags: [{ name: 'Chat' }],
    source: { name: 'Maker' },
    quantized_files: files,
  }) as unknown as CatalogAnswer['result']['data'][number];

it('lists only models with a file that can be checked and run', () => {
  const data = [
    listed('good', { ...file, published: true }, { ...file, published: true, sha256: null }),
    listed('unpublished', { ...file, published: null }),
    listed('text', { ...file, published: true, format: 'safetensors' }),
  ];
  const { models, total } = mapCatalogModel({ result: { data, total: 3 } });
  // The site's total of 3 gives way to the number of models kept.
  expect([total, models.map(({ id }) => id)]).toEqual([1, ['good']]);
  expect(models[0]).toMatchObject({
    modelType: 'Image Text to Text',
    quantizations: [{ id: 'f', method: 'Q4', sizeBytes: 5, sha256: 'ab'.repeat(32) }],
    capabilities: { chat: true, embedding: false, vision: true, toolCalling: false },
  });
});
