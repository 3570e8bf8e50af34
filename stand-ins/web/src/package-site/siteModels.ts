/*
 * Builds the package site's list of models as one object, with the entries under result.data and
 * their number as total. Each entry comes from model(), which fills in common defaults and lets
 * the given fields replace them. The tiny entry takes its size and digest from the bytes that
 * tinyModelFile() creates once and keeps, so the list describes exactly that buffer. The other
 * entries describe files by calculated sizes and one shared digest.
 */
import { createHash } from 'node:crypto';
import { createTinyModel } from '@vorn/stand-in-tiny-model';

const DIGEST = 'a1'.repeat(32);
const GB = 1e9;

interface ModelOptions {
  task?: string;
  tags?: string[];
  description?: string;
  methods?: readonly (readonly [method: string, gigabytes: number])[];
  [field: string]: unknown;
}

/** A model as the site lists it, with files that nobody downloads. */
function model(id: string, name: string, billions: number, maker: string, options: ModelOptions = {}) {
  // What remains in fields is spread last into the result, so a given model_type or
  // quantized_files replaces the default as a whole. An empty description falls back to the name
  // and maker.
  const { task = 'text-generation', tags = ['chat'], description = '', methods, ...fields } = options;
  // Sizes are in gigabytes: 3 billion parameters give 1.8 and 3.18, listed as 1800000000 and
  // 3180000000 bytes. Rounding removes the fractions that the multiplication can leave.
  const files = methods ?? [
    ['Q4_K_M', billions * 0.6],
    ['Q8_0', billions * 1.06],
  ];
  return {
    model_uuid: id,
    name,
    description: description || `${name} by ${maker}.`,
    num_parameters: billions * GB,
    model_type: 'llama',
    trained_for: task,
    library_name: 'gguf',
    license: 'apache-2.0',
    context_window_size: 131_072,
    first_published: '2026-03-01T00:00:00Z',
    supports_tool_calling: true,
    source: { name: maker },
    tags: tags.map((tag) => ({ name: tag })),
    quantized_files: files.map(([method, gigabytes]) => ({
      file_uuid: `${id}-${method.toLowerCase()}`,
      format: 'gguf',
      quant_method: method,
      size_bytes: Math.round(gigabytes * GB),
      sha256: DIGEST,
      published: true,
    })),
    ...fields,
  };
}

export const TINY_FILE = 'site-tiny-f32';
/**
 * Filled on the first call and reused, so later calls return the same buffer.
 */
let tiny: Buffer | undefined;
/** The one file that can be downloaded. */
export const tinyModelFile = () => (tiny ??= createTinyModel({ says: 'This model came from the package site.' })[0]!);

function tinyModel() {
  const file = tinyModelFile();
  return model('site-tiny', 'Tiny Sample 1M', 0.001, 'Fernhold', {
    description: 'Answers with one sentence, on any computer.',
    context_window_size: 2048,
    supports_tool_calling: false,
    quantized_files: [
      {
        file_uuid: TINY_FILE,
        format: 'GGUF',
        quant_method: 'F32',
        size_bytes: file.length,
        sha256: createHash('sha256').update(file).digest('hex').toUpperCase(),
        published: true,
      },
    ],
  });
}

const fileWithout = (field: string, id: string) => {
  // Takes the first default file, so "meadow-4b" gives "meadow-4b-q4_k_m". The field stays present
  // with null instead of being left out.
  const [listed] = model(id, id, 1, 'Fernhold').quantized_files;
  return { ...listed, [field]: null };
};

export function siteModels() {
  // The "-lost" suffix below keeps the third Ridge file's identifier apart from that of the first.
  const models = [
    tinyModel(),
    model('lumen-3b', 'Lumen 3B Instruct', 3, 'Lumen Lab'),
    model('lumen-8b', 'Lumen 8B Instruct', 8, 'Lumen Lab'),
    model('harbor-14b', 'Harbor 14B', 14, 'Harbor', { supports_tool_calling: false }),
    model('harbor-30b-a3b', 'Harbor-30B-A3B', 30, 'Harbor', { tags: ['chat', 'moe'] }),
    model('atlas-17b-16e', 'Atlas-17B-16E', 109, 'Atlas', {
      tags: ['chat'],
      description: 'A mixture of experts with 17B active parameters.',
      model_type: 'moe',
    }),
    model('quarry-48b', 'Quarry 48B', 48, 'Quarry', { tags: ['chat', 'moe'] }),
    model('beacon-embed', 'Beacon Embed 0.6B', 0.6, 'Beacon', { task: 'sentence-similarity', tags: ['embedding'] }),
    model('prism-7b', 'Prism 7B Vision', 7, 'Prism', {
      task: 'image-text-to-text',
      modality: 'vision-language',
      vision_metadata: { image_size: 448 },
    }),
    model('meadow-4b', 'Meadow 4B', 4, 'Meadow', { quantized_files: [fileWithout('published', 'meadow-4b')] }),
    model('ridge-12b', 'Ridge 12B', 12, 'Ridge', {
      quantized_files: [...model('ridge-12b', '', 12, '').quantized_files, fileWithout('sha256', 'ridge-12b-lost')],
    }),
  ];
  return { result: { data: models, total: models.length } };
}
