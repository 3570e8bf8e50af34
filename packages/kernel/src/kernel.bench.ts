// What the kernel costs the main process. Run: npx vitest bench --run --project node packages/kernel
import { bench, describe } from 'vitest';
import { z } from 'zod';
import { createCodec } from '../../desktop-shell/src/bridge/createCodec';
import { builtInKernelDefinitions, kernelContextKeys } from './builtin/definitions';
import { createKernelCore } from './core/createKernelCore';
import { defineDomainObject, defineMethod } from './definitions/domainObjects';
import { defineExtensionPoint } from './definitions/extensionPoints';
import { createJoinedKernels, register, type TestPlugin } from './testing/joinedKernels';
import { createInMemoryTransport } from './transport/inMemoryTransport';
import type { MainTransport } from './transport/types';

/**
 * Has room for a long text and for many numbers, so that one definition serves both kinds of heavy
 * entry.
 */
const Entry = z.object({ title: z.string(), body: z.string(), fields: z.record(z.string(), z.number()) });
const entriesObject = defineDomainObject({
  id: 'vorn.bench/entries',
  home: 'main',
  state: z.object({ entries: z.record(z.string(), Entry) }),
  methods: { echo: defineMethod(z.object({ text: z.string() }), z.string()) },
  events: { touched: z.object({ id: z.string() }) },
});
/**
 * The local id and the home repeat what `entriesObject` says: `vorn.bench` and `entries` make up
 * its full id.
 */
const plugin: TestPlugin = {
  manifest: { id: 'vorn.bench', domainObjects: [{ id: 'entries', home: 'main' }] },
  definitions: { domainObjects: [entriesObject] },
};

/** Encodes each message for four windows, as the desktop shell does. */
function createEncodingTransport(): MainTransport {
  const codec = createCodec();
  // Takes the place of the in-memory `send`: the encoded result is dropped and nothing is
  // delivered, so what counts is the work of encoding each message four times.
  const send: MainTransport['send'] = (channel, payload) => {
    for (let window = 0; window < 4; window++) codec.encode(['message', 'kernel:event', { channel, payload }]);
  };
  return { ...createInMemoryTransport().main, send };
}

/**
 * Takes a function so that each of the 300 entries is an object of its own. The returned provider
 * is what the benchmarks update and emit through.
 */
async function provideEntries(entry: () => z.infer<typeof Entry>) {
  const { main } = createJoinedKernels([plugin], { transport: createEncodingTransport() });
  await main.activate();
  const entries = Object.fromEntries(Array.from({ length: 300 }, (_, index) => [`entry-${index}`, entry()]));
  return main.sdkFor('vorn.bench').domainObjects.provide(entriesObject, () => ({
    initialState: { entries },
    methods: { echo: ({ text }) => text },
  }));
}

/**
 * With 300 entries this makes a state of about 3 million characters.
 */
const longText = () => ({ title: 'Entry', body: 'x'.repeat(10_000), fields: {} });
/**
 * With 300 entries this makes 180,000 numbers, each under its own key.
 */
const manyFields = () => ({
  title: 'Entry',
  body: '',
  fields: Object.fromEntries(Array.from({ length: 600 }, (_, index) => [`field-${index}`, index])),
});

// Twenty changes a second may take 5 % of a core: a mean of 2.5 ms.
describe('one of 300 entries of 10 kB changes, four windows', async () => {
  for (const [name, entry] of [
    ['each entry a long text', longText],
    ['each entry 600 numbers', manyFields],
  ] as const) {
    // Awaited outside `bench`, so building the state and activating the kernel are not measured.
    const provider = await provideEntries(entry);
    // Rises with each run, so every update writes a title that differs from the one before.
    let count = 0;
    bench(name, () =>
      provider.update(({ entries }) => {
        // Goes round the existing keys: the first run changes `entry-1`, the 300th `entry-0`. The
        // id is therefore always present, which the `!` below relies on.
        const id = `entry-${++count % 300}`;
        // Copies the outer record and the one entry; the other 299 keep their identity.
        return { entries: { ...entries, [id]: { ...entries[id]!, title: `Entry ${count}` } } };
      }),
    );
  }
});

describe('between the processes', async () => {
  const provider = await provideEntries(longText);
  bench('an event, four windows', () => provider.emit('touched', { id: 'entry-1' }));

  // A second pair of kernels without the encoding transport, since a window has to receive
  // messages and answer them here. Its state is empty, so that only the call has weight.
  const { main, openWindow } = createJoinedKernels([plugin]);
  await main.activate();
  main.sdkFor('vorn.bench').domainObjects.provide(entriesObject, () => ({
    initialState: { entries: {} },
    methods: { echo: ({ text }) => text },
  }));
  const window = await openWindow();
  // The object is provided before the window opens, and the handle is fetched once, so the
  // benchmark times nothing but the call.
  const { echo } = window.sdkFor('vorn.bench').domainObjects.get(entriesObject)!.methods;
  bench('a call and its answer', async () => {
    await echo({ text: 'hello' });
  });
});

describe('start', () => {
  const point = defineExtensionPoint({
    id: 'vorn.p0/item',
    kind: 'additive',
    metadata: z.object({ title: z.string() }),
  });
  // All 400 contributions go to the one point that the first plugin declares. For the other 19
  // plugins the spread of `false` adds nothing.
  const plugins = Array.from({ length: 20 }, (_, index): TestPlugin => {
    const items = Array.from({ length: 20 }, (_item, item) => ({ id: `item-${item}`, title: `Item ${item}` }));
    return {
      manifest: {
        id: `vorn.p${index}`,
        ...(index === 0 && { extensionPoints: [{ id: 'item', kind: 'additive' }] }),
        contributes: { extensions: { [point.id]: items } },
      },
      ...(index === 0 && { definitions: { extensionPoints: [point] } }),
      // Implements the same ids that the manifest contributes.
      main: (sdk) => items.forEach(({ id }) => void sdk.extensions.implement(point, id, () => id)),
    };
  });
  bench('20 plugins with 20 contributions each are discovered and activated', async () => {
    // Built anew in each run, because discovery and activation are the very thing measured;
    // `register` is part of the time too.
    const kernel = createKernelCore({
      process: 'main',
      registrations: register(plugins, 'main'),
      kernelDefinitions: builtInKernelDefinitions,
      kernelContextKeys,
      transport: createEncodingTransport(),
    });
    await kernel.activate();
  });
});
