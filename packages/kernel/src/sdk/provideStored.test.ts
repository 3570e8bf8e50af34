/*
 * Runs a trial plugin with one settings object through joined kernels, a main process and a
 * window, over a storage in memory. The tests change a setting from either side and check what
 * shows, what is stored, and what a new start finds there.
 */
import { expect, test } from 'vitest';
import { z } from 'zod';
import { createJoinedKernels, memoryStorage } from '../testing';
import { defineSettings, provideSettings } from './provideStored';

const limitsObject = defineSettings({
  id: 'vorn.a/limits',
  description: 'How much the trial plugin takes.',
  fields: { lines: z.int().min(1), words: z.array(z.string()) },
  defaults: { lines: 100, words: [] },
});

/**
 * A second start with the same storage stands for a restart of the program: the kernels are new,
 * and only what was stored carries over.
 */
async function startLimits(storage = memoryStorage()) {
  const plugin = {
    manifest: { id: 'vorn.a', domainObjects: [{ id: 'limits', home: 'main' as const }] },
    definitions: { domainObjects: [limitsObject] },
    main: (sdk: Parameters<typeof provideSettings>[0]) => provideSettings(sdk, limitsObject),
  };
  const { main, openWindow } = createJoinedKernels([plugin], { hostServices: () => ({ storage }) as never });
  await main.activate();
  const limits = (await openWindow()).sdkFor('vorn.a').domainObjects.get(limitsObject)!;
  return { storage, limits, inMain: main.sdkFor('vorn.a').domainObjects.get(limitsObject)! };
}

test('a setting that a window changes is kept, and the others stay', async () => {
  const { storage, limits } = await startLimits();
  await limits.methods.update({ lines: 7 });
  expect(limits.getState()).toEqual({ lines: 7, words: [] });
  expect((await startLimits(storage)).limits.getState()).toEqual({ lines: 7, words: [] });
  // Refused by the field's `min(1)`, which also holds for the partial record that `update` takes.
  await expect(limits.methods.update({ lines: 0 })).rejects.toMatchObject({ code: 'VALIDATION' });
});

test('what is damaged on disk costs only itself', async () => {
  const { storage, limits } = await startLimits(memoryStorage({ limits: { lines: 'many', words: ['a', 1, 'b'] } }));
  // The text `many` is no integer, so `lines` falls back to 100, while the list loses just its
  // item 1.
  expect(limits.getState()).toEqual({ lines: 100, words: ['a', 'b'] });
  expect(storage.saved['limits-damaged']).toEqual({ lines: 'many', words: ['a', 1, 'b'] });
});

test('what cannot be written does not show', async () => {
  const storage = memoryStorage();
  // Taken out before `storage.kv` is replaced, because the replacement calls it and would
  // otherwise call itself without end.
  const { kv } = storage;
  storage.kv = (options) => ({
    ...kv(options),
    set() {
      throw new Error('The disk is full.');
    },
  });
  const { inMain } = await startLimits(storage);
  await expect(inMain.methods.update({ lines: 7 })).rejects.toThrow('Could not save the change: The disk is full.');
  // The store is written before the state is set, so a failed write leaves the old 100 showing.
  expect(inMain.getState().lines).toBe(100);
});
