/*
 * Tests how models are registered, read back from storage, deleted, and taken over from elsewhere,
 * on real files in temporary folders with settings kept in memory. Real files matter because much
 * of what is tested depends on symbolic links, hard links and folders that disappear. The helpers
 * write a small file and return its path, which then serves as the path of a model record. Each
 * test makes its own folders and store, so none relies on another having run.
 */
import { existsSync, linkSync, mkdirSync, readdirSync, symlinkSync, writeFileSync } from 'node:fs';
import { dirname, join } from 'node:path';
import { memoryStorage } from '@vorn/kernel/testing';
import { describe, expect, it, test } from 'vitest';
import type { LocalModel } from '../../contracts';
import { temporaryFolder } from '../testing/runLocalInference';
import { deleteManagedModel } from './deleteManagedModel';
import { importOriginModels } from '../legacy/importOriginModels';
import { openModelsStore } from '../inference/createInference';
import { scanFernholdZudovuzModels } from './importFernholdZudovuzModels';
import { LocalModelRegistry, type ModelsRecord } from './LocalModelRegistry';

const logger = { debug() {}, info() {}, warn() {}, error() {} };

/**
 * The default text is enough for the registry to accept the file as a model. The refusals below
 * show that other text is not.
 */
function writeFile(path: string, text = 'GGUF'): string {
  mkdirSync(dirname(path), { recursive: true });
  writeFileSync(path, text);
  return path;
}

const openStore = () => memoryStorage().kv<ModelsRecord>({ namespace: 'models', defaults: { models: [] } });

describe('the registry', () => {
  // The clock stands at 7, so `addedAt` can be compared exactly.
  const setUp = () => ({
    folder: temporaryFolder(),
    registry: new LocalModelRegistry({ store: openStore(), now: () => 7 }),
  });

  it('knows a file once, whatever it is called and however it is reached', async () => {
    const { folder, registry } = setUp();
    const path = writeFile(join(folder, 'a.GGUF'));
    const link = join(folder, 'link.gguf');
    symlinkSync(path, link);
    const first = await registry.add({ path, name: 'Qwen 3 (Q4_K_M)' });
    expect(first).toMatchObject({ id: expect.stringMatching(/^qwen-3-q4-k-m-[\da-f]{8}$/), addedAt: 7 });
    // The link leads to a file that is known, so the first record comes back and the name `Other`
    // is ignored.
    expect(await registry.add({ path: link, name: 'Other' })).toEqual(first);
    const catalog = { modelId: 'm', quantizationId: 'q' };
    // Adding a known file again can still fill in its catalog entry, while id, name and date stay.
    expect(await registry.add({ path, catalog })).toEqual({ ...first, catalog });
    expect(registry.list()).toHaveLength(1);
    expect((await registry.add({ path: writeFile(join(folder, '….gguf')) })).id).toMatch(/^model-/);
  });

  // The messages tell the cases apart, since each file breaks one rule only. An undefined text
  // means that the file is never written.
  it.each([
    ['a.bin', 'GGUF', 'Local models must be GGUF files.'],
    ['a.gguf', 'text', 'The selected file is not a valid GGUF model.'],
    ['a\n.gguf', 'GGUF', 'GGUF file paths cannot contain line breaks.'],
    ['none.gguf', undefined, 'The selected GGUF file does not exist or is not readable.'],
  ])('refuses %j', async (name, text, message) => {
    const { folder, registry } = setUp();
    const path = join(folder, name);
    if (text !== undefined) writeFile(path, text);
    await expect(registry.add({ path })).rejects.toThrow(message);
    expect(registry.list()).toEqual([]);
  });
});

test('a value that cannot be used costs neither its model nor the other settings', () => {
  const storage = memoryStorage();
  const path = '/m.gguf';
  // Of these three flags only `threads` survives, both in the model's settings and in the
  // server's.
  const llamaFlags = { port: '1', threads: '4', override: 'a\nb' };
  storage.saved.models = {
    models: [
      { id: 'a', name: 'A', path, available: true, addedAt: 'today', settings: { topK: -1, topP: 0.5, llamaFlags } },
      { id: 'b' },
    ],
    settings: { port: 8080, llamaFlags: { ...llamaFlags, jinja: 'true' } },
  };
  const registry = new LocalModelRegistry({ store: openModelsStore(storage) });
  // The date `today` falls back to 0 and `topK: -1` is dropped, while `topP` beside it stays. The
  // entry `b` has no path, which nothing can replace, so it goes as a whole.
  expect(registry.list()).toEqual([
    { id: 'a', name: 'A', path, available: true, addedAt: 0, settings: { topP: 0.5, llamaFlags: { threads: '4' } } },
  ]);
  expect(registry.serverSettings()).toEqual({ port: 8080, llamaFlags: { threads: '4' } });
});

describe('deleting a model', () => {
  const setUp = () => {
    const modelsFolder = join(temporaryFolder(), 'models');
    const modelAt = (...names: string[]): LocalModel => {
      const path = writeFile(join(modelsFolder, ...names));
      return { id: names.join('/'), name: 'M', path, available: true, addedAt: 0, managedFile: true };
    };
    return { modelsFolder, modelAt };
  };

  it('takes its folder along, but not when another model lies there', async () => {
    const { modelsFolder, modelAt } = setUp();
    const alone = modelAt('alone', 'a.gguf');
    const split = modelAt('shared', 's-00001-of-00002.gguf');
    const other = modelAt('shared', 'o.gguf');
    // No model names this file. It goes because the whole folder is removed once no other known
    // model lies in it.
    writeFile(join(modelsFolder, 'alone', 'draft.gguf'));
    // Found by its name alone: the first part says `of-00002`, so there is one further part,
    // numbered 00002.
    writeFile(join(modelsFolder, 'shared', 's-00002-of-00002.gguf'));
    const models = [alone, split, other];
    await deleteManagedModel(alone, { modelsFolder, models, logger });
    // The list still holds `alone`, whose folder is gone by now. Its path must still resolve,
    // which `placeOf` does from the nearest folder that exists.
    await deleteManagedModel(split, { modelsFolder, models, logger });
    expect(readdirSync(modelsFolder)).toEqual(['shared']);
    expect(readdirSync(join(modelsFolder, 'shared'))).toEqual(['o.gguf']);
  });

  it('takes all its files along where a link leads to the folder', async () => {
    const { modelsFolder, modelAt } = setUp();
    const other = modelAt('shared', 'o.gguf');
    const link = join(temporaryFolder(), 'link');
    symlinkSync(modelsFolder, link);
    // These paths run through the link, while the model's own path does not. They match only after
    // both have been resolved to their real place.
    const files = ['draft.gguf', 'mmproj.gguf'].map((name) => writeFile(join(link, 'shared', name)));
    const catalog = {
      modelId: 'm',
      quantizationId: 'q',
      files: files.map((path) => ({ role: 'draft' as const, path })),
    };
    const model = { ...modelAt('shared', 'a.gguf'), catalog };
    await deleteManagedModel(model, { modelsFolder: link, models: [model, other], logger });
    expect(readdirSync(join(modelsFolder, 'shared'))).toEqual(['o.gguf']);
    // With no other model left in `shared`, the folder goes too.
    await deleteManagedModel(other, { modelsFolder: link, models: [other], logger });
    expect(readdirSync(modelsFolder)).toEqual([]);
  });

  it('touches no file that the program did not download', async () => {
    const { modelsFolder, modelAt } = setUp();
    const outside = writeFile(join(temporaryFolder(), 'own.gguf'));
    const linked = modelAt('x.gguf');
    const link = join(modelsFolder, 'link.gguf');
    symlinkSync(outside, link);
    // The order of the checks decides the message. The link is recognized as one because only its
    // parent folder is resolved, not the link itself. The path with `..` names no file, yet it is
    // refused for its place before anything is removed.
    const refused: [LocalModel, string][] = [
      [{ ...linked, managedFile: false }, 'Only models downloaded from the catalog can be deleted by the app.'],
      [{ ...linked, path: outside }, 'The managed model path is outside the local models folder.'],
      [{ ...linked, path: join(modelsFolder, '../own.gguf') }, 'outside the local models folder.'],
      [{ ...linked, path: link }, 'Symbolic links cannot be deleted as managed models.'],
    ];
    for (const [model, message] of refused) {
      await expect(deleteManagedModel(model, { modelsFolder, models: [], logger })).rejects.toThrow(message);
    }
    // Neither the file behind the link nor the managed file may have gone.
    expect([outside, linked.path].every((path) => existsSync(path))).toBe(true);
  });

  it('frees the space that an earlier version holds by a second name', async () => {
    const { modelsFolder, modelAt } = setUp();
    const model = modelAt('m.gguf');
    const originModelsFolder = temporaryFolder();
    const twin = join(originModelsFolder, 'm.gguf');
    // Both names now share one inode and the link count is 2, which makes the deletion look for
    // the twin under the same relative path. The model lies directly in the models folder, so no
    // folder is removed here.
    linkSync(model.path, twin);
    await deleteManagedModel(model, { modelsFolder, originModelsFolder, models: [model], logger });
    expect(existsSync(twin)).toBe(false);
  });
});

test('models of an earlier version are taken over once, without copying them', async () => {
  const [origin, storage] = [temporaryFolder(), temporaryFolder()];
  const inside = writeFile(join(origin, 'models/a/a.gguf'));
  const outside = writeFile(join(temporaryFolder(), 'b.gguf'));
  const record = { name: 'M', available: true, addedAt: 0, managedFile: true };
  const models = [{ ...record, id: 'a', path: inside }, { ...record, id: 'b', path: outside }, { id: 'damaged' }];
  writeFile(join(origin, 'models.json'), JSON.stringify({ models, enabled: false, settings: { port: 8080 } }));
  const store = openStore();
  await importOriginModels(origin, storage, store);
  // The path inside the old folder is rewritten to the new one. The file outside keeps its path
  // but is no longer managed, so deleting refuses it. The damaged record is left out.
  expect(store.snapshot()).toMatchObject({
    models: [
      { id: 'a', path: join(storage, 'models/a/a.gguf'), managedFile: true },
      { id: 'b', path: outside, managedFile: false },
    ],
    enabled: false,
    settings: { port: 8080 },
  });
  // An emptied list must stay empty on the second run, or models that were removed would come
  // back.
  store.set({ models: [] });
  await importOriginModels(origin, storage, store);
  expect(store.get('models')).toEqual([]);
});

test('of the other desktop program, only what it has downloaded is found', async () => {
  const folder = temporaryFolder();
  const file = { format: 'gguf', id: 'q4', isDownloaded: true, name: 'm.gguf', quantization: 'Q4', sizeBytes: 4 };
  // Only the first can be found: the second is not downloaded, the third fits the schema but has
  // no file on disk, and the fourth lacks most fields.
  const files = [file, { ...file, isDownloaded: false }, { ...file, name: 'deleted.gguf' }, { format: 'gguf' }];
  writeFile(join(folder, 'config.json'), JSON.stringify({ downloadLocation: folder }));
  const data = [{ id: 'm', name: 'Model', publisher: 'Maker', files }, { id: 'broken' }];
  writeFile(join(folder, 'model-registry.db'), JSON.stringify({ collections: [{ name: 'models', data }] }));
  const path = writeFile(join(folder, 'm/m.gguf'));
  expect(await scanFernholdZudovuzModels(logger, folder)).toEqual([
    {
      name: 'Model (Q4)',
      path,
      sizeBytes: 4,
      catalog: { modelId: 'm', quantizationId: 'q4', publisher: 'Maker' },
    },
  ]);
  // Without a configuration file the read fails, and the scan turns that into an empty list.
  expect(await scanFernholdZudovuzModels(logger, join(folder, 'none'))).toEqual([]);
});
