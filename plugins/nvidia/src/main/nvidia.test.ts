/*
 * Checks the way from a recipe's command line to a model that can be launched. The first tests
 * feed plain values to the parsing, hardware matching and selection functions. The catalog tests
 * instead join a recipe store, a catalog and a model hub started on this machine, with a temporary
 * cache folder for each test. Lost connections are played by an address that fetch cannot reach.
 */
import { mkdtempSync, rmSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { messageOf } from '@vorn/kernel';
import { startModelHub } from '@vorn/stand-in-model-hub';
import { describe, expect, it, onTestFinished, test, vi } from 'vitest';
import { createNvidiaModelCatalog, parseParameterCounts, recipeMethodLabel } from './createNvidiaModelCatalog';
import { expandShardFiles, parseHubFileUrl } from './hub/hubAddresses';
import { HuggingFaceFiles } from './hub/HuggingFaceFiles';
import { createNvidiaLaunchRecipes } from './launch/createNvidiaLaunchRecipes';
import { parseServeCommand } from './launch/parseServeCommand';
import { toLaunchRecipe } from './launch/toLaunchRecipe';
import type { Recipe } from './recipes/recipeCatalog';
import { RecipeStore } from './recipes/RecipeStore';
import { parseHardwareOverride, type RecipeTarget, recipeTargetFromProfile } from './recipes/recipeTarget';
import { selectRecipesForTarget } from './recipes/selectRecipes';

/**
 * By default a recipe that suits a native Linux machine with a `geforce-rtx` card. `fields` is
 * spread last and replaces whole top-level values, so a new `checkpoint` must bring its own
 * `target`.
 */
const recipeWith = (fields: Partial<Recipe> = {}, command = 'llama-server'): Recipe => ({
  id: 'r',
  hardware: 'geforce-rtx',
  platform: { os: 'linux', execution: 'native' },
  backend: 'llama-cpp',
  precision: 'Q4_K_M',
  checkpoint: { target: 'https://huggingface.co/o/m/blob/main/m.gguf' },
  serve: { command },
  ...fields,
});

// The rows cover the edge cases of the parser: `-1` is a number and so a value, not a flag; long
// names are lowercased; the unknown `-xyz` is dropped together with its `5`; a backslash or
// backtick at a line's end joins the lines; a last flag without a value reads `true`; and a
// command without `llama-server` gives nothing.
test.each([
  ['llama-server -hf org/m:Q4 -c 32768 -fa on --jinja', 'hf-repo=org/m:Q4 ctx-size=32768 flash-attn=on jinja=true'],
  ['./build/bin/llama-server --seed -1 --Temp=0.5', 'seed=-1 temp=0.5'],
  ['C:\\llama\\llama-server.exe `\r\n  -xyz 5 -ngl 99', 'n-gpu-layers=99'],
  ['X=1 llama-server \\\n --a "two words" --b \'\'x --c', 'a=two words b=x c=true'],
  ['vllm serve --port 1', ''],
])('the flags of %j are read', (command, flags) => {
  expect(
    parseServeCommand(command)
      .map((flag) => flag.join('='))
      .join(' '),
  ).toBe(flags);
});

describe('a launch recipe', () => {
  const recipeOf = (command: string, paths = {}, fields: Partial<Recipe> = {}) =>
    toLaunchRecipe(recipeWith(fields, `llama-server ${command}`), 'T', paths);

  it('holds what concerns the model, and nothing of the server', () => {
    // `--top-k 20.4` is rounded to 20. `--min-p 3` is refused as a sampling value and must not
    // turn up among the server flags either. The context length moves to its own field.
    expect(
      recipeOf('-hf o/m -c 32768 --temp 0.6 --top-k 20.4 --min-p 3 -fa on --port 1 --api-key x --log-file /x'),
    ).toEqual({
      title: 'T',
      llamaFlags: { 'flash-attn': 'on' },
      contextLength: 32_768,
      sampling: { temperature: 0.6, topK: 20 },
    });
  });

  it('runs ahead with a second model only where that was downloaded', () => {
    const draft = { checkpoint: { target: 'x', draft: 'https://huggingface.co/o/m/resolve/main/d.gguf' } };
    // The checkpoint names a draft but no local path is given, so the `spec-` flag is dropped as
    // well.
    expect(recipeOf('--spec-draft-n-max 16', {}, draft).llamaFlags).toEqual({});
    expect(recipeOf('--spec-draft-n-max 16', { draft: '/d.gguf' }, draft).llamaFlags).toEqual({
      'spec-draft-n-max': '16',
      'spec-draft-model': '/d.gguf',
    });
    // A projector file that is present overrules the recipe's wish to do without one.
    expect(recipeOf('--no-mmproj', { mmproj: '/p.gguf' }).llamaFlags).toEqual({ mmproj: '/p.gguf' });
  });
});

describe('the hardware', () => {
  it.each([
    ['geforce-rtx:12.5@linux', ['linux'], 'geforce-rtx', 12.5],
    [' rtx-pro ', ['windows'], 'rtx-pro', null],
  ])('can be given as %j', (text, os, hardware, vramGb) => {
    // The second row shows the defaults: spaces around the text are ignored, the system is Windows
    // and the memory is unknown.
    expect(parseHardwareOverride(text)).toEqual({ os: new Set(os), hardware: [hardware], vramGb });
  });

  // The order of the name patterns matters for the A4000: it also contains `RTX`, which alone
  // would make it a `geforce-rtx`. The last two rows have no class, the Tesla even though it runs
  // CUDA.
  it.each([
    ['NVIDIA RTX A4000', 'cuda', ['rtx-pro']],
    ['NVIDIA GeForce RTX 4080', 'cuda', ['geforce-rtx']],
    ['DGX Spark', 'cuda', ['rtx-spark', 'dgx-spark']],
    ['Radeon RX 7900 XTX', 'vulkan', undefined],
    ['Tesla V100', 'cuda', undefined],
  ] as const)('%s counts as what it is', (name, accelerator, hardware) => {
    const memory = { memoryTotalBytes: 2 ** 34, systemMemoryTotalBytes: 2 ** 34, memoryBandwidthGBps: 1 };
    const profile = { name, kind: 'dedicated-gpu' as const, accelerator, ...memory };
    expect(recipeTargetFromProfile(profile, 'linux')?.hardware).toEqual(hardware);
    // No recipe system is mapped to macOS, so even a known card gives no target there.
    expect(recipeTargetFromProfile(profile, 'darwin')).toBeUndefined();
  });
});

test.each<[string, Partial<RecipeTarget>, Partial<Recipe>[], string]>([
  ['what wants more memory, if that is there', { vramGb: 32 }, [{ min_vidmem_gb: 16 }, { min_vidmem_gb: 24 }], '1'],
  ['what wants less, where it is unknown', { vramGb: null }, [{ min_vidmem_gb: 24 }, { min_vidmem_gb: 16 }], '1'],
  ['what nearly fits', { vramGb: 23.6 }, [{ min_vidmem_gb: 24 }], '0'],
  ['nothing that does not fit', { vramGb: 23.4 }, [{ min_vidmem_gb: 24 }], ''],
  ['the recommended one', {}, [{}, { id: 'recommended' }], 'recommended'],
  ['one for each precision', {}, [{}, { precision: 'Q8_0' }, { variant: 'fast' }, {}], '0 1 2'],
  [
    'nothing of other programs and systems',
    {},
    [{ backend: 'vllm' }, { platform: { os: 'linux', execution: 'wsl' } }],
    '',
  ],
  [
    'what was made for the first kind of hardware',
    { hardware: ['rtx-spark', 'dgx-spark'] },
    [{ hardware: 'dgx-spark' }, { hardware: 'rtx-spark' }],
    '1',
  ],
])('of several recipes %s is chosen', (_, target, recipes, ids) => {
  // A recipe's index serves as its id unless the row names one, as it must for `recommended`.
  const all = recipes.map((fields, index) => recipeWith({ id: String(index), ...fields }));
  const machine = { os: new Set(['linux']), hardware: ['geforce-rtx'], vramGb: 24, ...target };
  expect(
    selectRecipesForTarget(all, machine, new Set(['recommended']))
      .map(({ id }) => id)
      .join(' '),
  ).toBe(ids);
});

test('names and addresses are read', () => {
  const ref = { repo: 'o/m', revision: 'main', path: 'q 4/m-00001-of-00003.gguf' };
  for (const form of ['blob', 'resolve']) {
    // Both address forms give the same reference, with `%20` decoded to a space in the path.
    expect(parseHubFileUrl(`https://huggingface.co/o/m/${form}/main/q%204/m-00001-of-00003.gguf`)).toEqual(ref);
  }
  // Refused in turn for the plain http scheme, the foreign host and the missing file path.
  for (const url of [
    'http://huggingface.co/o/m/blob/main/x',
    'https://x.example/o/m/blob/main/x',
    'https://huggingface.co/o/m/blob/main',
  ]) {
    expect(parseHubFileUrl(url)).toBeUndefined();
  }
  // The first shard yields the others without itself; any later shard yields none, so a set is
  // expanded only once.
  expect(expandShardFiles(ref).map(({ path }) => path)).toEqual([
    'q 4/m-00002-of-00003.gguf',
    'q 4/m-00003-of-00003.gguf',
  ]);
  expect(expandShardFiles({ ...ref, path: 'm-00002-of-00003.gguf' })).toEqual([]);
  // `30B` is the total and `A3B` the active count. The `4` in the next name has no `B` behind it
  // and so does not count.
  expect(parseParameterCounts('Qwen3-30B-A3B-Instruct')).toEqual({ total: 30e9, active: 3e9 });
  expect(parseParameterCounts('Phi-4-mini')).toEqual({ total: 0 });
  expect(recipeMethodLabel({ precision: 'q4-k-m', variant: 'spec' })).toBe('Q4_K_M · spec');
});

describe('the catalog', () => {
  // The hub and the folder are released when the calling test ends, whether it passes or not.
  async function setUp() {
    const hub = await startModelHub();
    onTestFinished(() => hub.close());
    const cacheFolder = mkdtempSync(join(tmpdir(), 'vorn-recipes-'));
    onTestFinished(() => rmSync(cacheFolder, { recursive: true, force: true }));
    const logger = { warn: vi.fn() };
    // Each call makes a new store over the same cache folder, which is how a test plays a later
    // run of the app.
    const openStore = (baseUrl = `${hub.url}/recipes/`) => new RecipeStore({ fetch, cacheFolder, logger, baseUrl });
    const openCatalog = (store: RecipeStore) =>
      createNvidiaModelCatalog({
        store,
        hub: new HuggingFaceFiles({ fetch, baseUrl: `${hub.url}/` }),
        hubUrl: `${hub.url}/`,
        // A fixed target keeps the result independent of the machine that runs the test.
        target: async () => parseHardwareOverride('geforce-rtx:24@linux'),
        logger,
      });
    return { hub, logger, openStore, openCatalog };
  }

  it('offers models with all their files, and the recipe to run them', async () => {
    const { openStore, openCatalog } = await setUp();
    const store = openStore();
    const catalog = openCatalog(store);
    const { models } = await catalog.list();
    expect(models[0]?.tags).toContain('recommended');
    const { id: modelId, quantizations } = models.find(({ id }) => id === 'sample-parts-1b')!;
    const [quantization] = quantizations;
    expect(quantization!.files?.map(({ role }) => role)).toEqual(['shard', 'shard']);
    const quantizationId = quantization!.id;
    const request = { source: 'vorn.nvidia/nvidia-models', modelId, quantizationId };
    // Asks for the second shard by itself; the number of bytes received must match the size that
    // the catalog listed.
    const url = await catalog.downloadUrl(request, new AbortController().signal, quantization!.files![1]);
    expect((await (await fetch(url)).arrayBuffer()).byteLength).toBe(quantization!.files![1]!.sizeBytes);
    // `catalog` carries the source, model and quantization ids, the link by which the recipe is
    // found again for a downloaded model.
    const model = { id: 'm', name: 'M', path: '/m.gguf', available: true, addedAt: 0, catalog: request };
    expect(await createNvidiaLaunchRecipes(store).recipeFor(model)).toMatchObject({
      contextLength: 4096,
      llamaFlags: { threads: '1' },
    });
  });

  it('says what cannot be reached instead of listing nothing, and lists all once it can', async () => {
    const { hub, openStore, logger } = await setUp();
    let isConnected = false;
    // `isConnected` is read at each call, so the same hub client can fail first and work later.
    // Only this client is cut off; the store keeps the ordinary fetch.
    const connect: typeof fetch = (input, init) => fetch(isConnected ? input : 'http://127.0.0.1:9/', init);
    const catalog = createNvidiaModelCatalog({
      store: openStore(),
      hub: new HuggingFaceFiles({ fetch: connect, baseUrl: `${hub.url}/` }),
      target: async () => parseHardwareOverride('geforce-rtx:24@linux'),
      logger,
    });
    // Turns the rejection into a value, so that its message can be checked.
    const failure: unknown = await Promise.resolve(catalog.list()).catch((error: unknown) => error);
    expect(messageOf(failure)).toMatch(/cannot be reached|no connection/);
    // The recipes themselves were reachable, so the store had no reason to fall back on its cache.
    expect(logger.warn).not.toHaveBeenCalled();
    isConnected = true;
    // The same catalog is asked again, which proves that it does not hold on to the failure.
    expect((await catalog.list()).models).not.toEqual([]);
  });

  it('is known without a connection, once it has been fetched', async () => {
    const { openStore, logger } = await setUp();
    const nowhere = 'http://127.0.0.1:9/';
    // The cache is still empty here, so the error has to come through. The next load fills the
    // folder, and only then can a third store do without a connection.
    await expect(openStore(nowhere).load()).rejects.toThrow();
    const { models } = await openStore().load();
    expect((await openStore(nowhere).load()).models).toEqual(models);
    expect(logger.warn).toHaveBeenCalledWith(expect.stringContaining('using the cached ones'));
  });
});
