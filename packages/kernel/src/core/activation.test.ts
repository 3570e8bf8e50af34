/*
 * Runs joined kernels on a fake clock and checks how plugins activate, fail, follow their `when`
 * and stop. The tests build small plugins, let the kernel act and then compare states, issues, log
 * lines or a list of recorded events. Time moves only when a test advances it. Where a plugin
 * waits on a timer, activation is therefore started without `await`, the clock is advanced, and
 * only then is the promise awaited.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { z } from 'zod';
import { defineDomainObject } from '../definitions/domainObjects';
import { defineExtensionPoint } from '../definitions/extensionPoints';
import type { PluginSdk } from '../sdk/types';
import { createJoinedKernels, type TestPlugin } from '../testing/joinedKernels';

// The kernel measures activation with `performance.now`, so an exact figure such as 250 ms in the
// log needs a faked clock.
beforeEach(() => void vi.useFakeTimers());
afterEach(() => void vi.useRealTimers());

/**
 * Definitions carry the full id with the owner in front, while the owner's manifest below declares
 * the same point by its local id `view`.
 */
const viewPoint = defineExtensionPoint({
  id: 'vorn.frame/view',
  kind: 'additive',
  metadata: z.object({ title: z.string() }),
});
const storeObject = defineDomainObject({ id: 'vorn.slow/store', home: 'main', state: z.object({}) });

const frame: TestPlugin = {
  manifest: { id: 'vorn.frame', extensionPoints: [{ id: 'view', kind: 'additive' }] },
  definitions: { extensionPoints: [viewPoint] },
};
/**
 * Spread into a manifest, this contributes a view under the plugin's own name: `vorn.old` gets the
 * key `vorn.old/view`.
 */
const view = { contributes: { extensions: { [viewPoint.id]: [{ id: 'view', title: 'A view' }] } } };
const needs = (item: string, need: 'required' | 'optional' = 'required') => ({ requires: { [item]: need } });

test('a plugin that never finishes registering is given up after ten seconds, with all it registered', async () => {
  // Kept outside the plugin, so that the test can still use the SDK after the rollback.
  let sdk: PluginSdk | undefined;
  const slow: TestPlugin = {
    manifest: { id: 'vorn.slow', domainObjects: [{ id: 'store', home: 'main' }], ...view },
    definitions: { domainObjects: [storeObject] },
    main(given) {
      sdk = given;
      // Provided before the promise that never settles, so that the rollback has something to
      // undo.
      sdk.domainObjects.provide(storeObject, () => ({ initialState: {}, methods: {} }));
      return new Promise(() => {});
    },
  };
  // Requires an item of the slow plugin, to show what a failure does to the plugins behind it.
  const next: TestPlugin = { manifest: { id: 'vorn.next', ...needs(storeObject.id) } };
  const { main } = createJoinedKernels([frame, slow, next]);
  const activation = main.activate();
  // One millisecond short of the limit of 10 000 ms: still activating, with its object and its
  // view in place.
  await vi.advanceTimersByTimeAsync(9_999);
  expect(main.pluginState('vorn.slow')).toBe('activating');
  expect(main.domainObjects.isProvided(storeObject.id)).toBe(true);
  expect(main.extensions.list(viewPoint)).toHaveLength(1);
  await vi.advanceTimersByTimeAsync(1);
  await activation;

  // `vorn.next` is tried only after the rollback, finds its owner `failed` and becomes
  // `unresolved`. `vorn.frame` came earlier and is not affected.
  expect(main.pluginStates()).toEqual({ 'vorn.frame': 'active', 'vorn.slow': 'failed', 'vorn.next': 'unresolved' });
  expect(main.issues()).toMatchObject([
    { code: 'activation-timeout', message: 'Activation exceeded 10000 ms and was rolled back.' },
    {
      code: 'dependency-unavailable',
      message: 'Not activated: requires items from "vorn.slow", which is not active.',
    },
  ]);
  expect(main.domainObjects.isProvided(storeObject.id)).toBe(false);
  expect(main.extensions.list(viewPoint)).toEqual([]);
  // The object and the view are gone, and the SDK the plugin kept refuses a late registration.
  expect(() => sdk?.extensions.add(viewPoint, { id: 'late', title: 'Late' })).toThrow(
    'Plugin "vorn.slow" is not active.',
  );
});

test('a slow plugin is named in the log, and one that fails gives its reason', async () => {
  const slow: TestPlugin = {
    manifest: { id: 'vorn.slow' },
    // 250 ms lies above the warning budget of 200 ms and far below the limit of 10 000 ms, so the
    // plugin is warned about and still becomes active.
    main: () => new Promise((resolve) => setTimeout(resolve, 250)),
  };
  const broken: TestPlugin = {
    manifest: { id: 'vorn.broken' },
    main() {
      // Thrown synchronously, before any promise exists, yet it has to end as an ordinary
      // activation failure.
      throw new Error('no disk');
    },
  };
  const { main, logger } = createJoinedKernels([slow, broken]);
  const activation = main.activate();
  await vi.advanceTimersByTimeAsync(250);
  await activation;
  expect(main.pluginStates()).toEqual({ 'vorn.slow': 'active', 'vorn.broken': 'failed' });
  // Compares the whole log, so an additional line would fail the test as well.
  expect(logger.lines).toEqual([
    'warn: Plugin "vorn.slow" took 250 ms to activate (budget 200 ms).',
    'error: [vorn.broken] Activation failed: no disk',
  ]);
});

test('plugins that require each other are not activated, not even optionally; one way only reorders them', async () => {
  const point = (owner: string) => defineExtensionPoint({ id: `${owner}/point`, kind: 'additive' });
  const withPoint = (id: string, other?: string): TestPlugin => ({
    manifest: {
      id,
      extensionPoints: [{ id: 'point', kind: 'additive' }],
      ...(other && needs(`${other}/point`, 'optional')),
    },
    definitions: { extensionPoints: [point(id)] },
  });
  // a and b name each other, which makes a cycle. c names d, which is passed in after it and so
  // has to be moved ahead.
  const plugins = [withPoint('vorn.a', 'vorn.b'), withPoint('vorn.b', 'vorn.a'), withPoint('vorn.c', 'vorn.d')];
  const { main } = createJoinedKernels([...plugins, withPoint('vorn.d')]);
  const order: string[] = [];
  main.onPluginStateChange((id, state) => state === 'active' && order.push(id));
  await main.activate();
  // d was listed last but is active before c. Neither member of the cycle appears.
  expect(order).toEqual(['vorn.d', 'vorn.c']);
  expect(main.pluginState('vorn.a')).toBe('unresolved');
  // Each member of the cycle gets an issue of its own.
  expect(main.issues().map(({ code, pluginId }) => [code, pluginId])).toEqual([
    ['requires-cycle', 'vorn.a'],
    ['requires-cycle', 'vorn.b'],
  ]);
});

test('one change that ends a plugin and begins another ends the first before it begins the second', async () => {
  const events: string[] = [];
  const switchable = (id: string, when: { all?: string[]; none?: string[] }): TestPlugin => ({
    manifest: { id, when, ...view },
    main(sdk) {
      // Records the views present at registration, which shows whether those of the other plugin
      // are already gone.
      events.push(
        `${id} registers with ${sdk.extensions
          .list(viewPoint)
          .map(({ key }) => key)
          .join()}`,
      );
      sdk.onDispose(async () => {
        // Puts off the end by one turn. If the kernel did not wait for disposers, the other plugin
        // would register before this one is recorded as ended.
        await Promise.resolve();
        events.push(`${id} ended`);
      });
    },
  });
  // The same key stands under `all` for one plugin and under `none` for the other, so exactly one
  // of them holds at a time.
  const keys = ['kernel/safeMode'];
  // `vorn.new` is listed before `vorn.old`, so following the list order alone would start the new
  // plugin too early.
  const { main } = createJoinedKernels([
    frame,
    switchable('vorn.new', { all: keys }),
    switchable('vorn.old', { none: keys }),
  ]);
  await main.activate();
  expect(main.pluginState('vorn.new')).toBe('inactive');
  main.kernelSdk.context.set('safeMode', true);
  // Following runs on a queue after `set` has returned; `flush` waits for it.
  await main.flush();
  expect(events).toEqual([
    'vorn.old registers with vorn.old/view',
    'vorn.old ended',
    'vorn.new registers with vorn.new/view',
  ]);
  expect(main.pluginStates()).toMatchObject({ 'vorn.new': 'active', 'vorn.old': 'inactive' });
});

test('a plugin that is turned off stays off, and so does what requires it', async () => {
  const dependent: TestPlugin = { manifest: { id: 'vorn.panel', ...needs(viewPoint.id), ...view } };
  // Turns off the owner of the extension point, not the plugin that contributes to it.
  const { main } = createJoinedKernels([frame, dependent], { isDisabled: (id) => id === 'vorn.frame' });
  await main.activate();
  expect(main.pluginStates()).toEqual({ 'vorn.frame': 'disabled', 'vorn.panel': 'unresolved' });
  expect(main.issues()[0]?.message).toBe('Not activated: requires items from "vorn.frame", which is turned off.');
  // `all` is empty too: the panel's view was added ahead of activation and removed when its
  // requirement was found missing.
  expect(main.extensions.all(viewPoint)).toEqual([]);
});

test('stopping deactivates the last plugin first and waits for each', async () => {
  const events: string[] = [];
  const plugin = (id: string): TestPlugin => ({
    manifest: { id },
    main: (sdk) => void sdk.onDispose(() => void events.push(id)),
  });
  const { main } = createJoinedKernels([plugin('vorn.a'), plugin('vorn.b')], {
    beforeDeactivate: async (id) => void events.push(`before ${id}`),
  });
  await main.activate();
  await main.deactivate();
  // For each plugin the hook comes before its own disposers, and b is finished before a is
  // touched.
  expect(events).toEqual(['before vorn.b', 'vorn.b', 'before vorn.a', 'vorn.a']);
  // Stopping leads back to `resolved`, whereas a `when` that no longer holds leads to `inactive`.
  expect(main.pluginStates()).toEqual({ 'vorn.a': 'resolved', 'vorn.b': 'resolved' });
  expect(() => main.sdkFor('vorn.a')).toThrow('Plugin "vorn.a" is not active.');
});

test('packaged resources find their way into manifest contributions, in the main process only', async () => {
  const serverPoint = defineExtensionPoint({
    id: 'vorn.frame/server',
    kind: 'additive',
    metadata: z.object({ command: z.array(z.string()), port: z.number() }),
    resources: true,
  });
  const owner: TestPlugin = {
    manifest: { id: 'vorn.frame', extensionPoints: [{ id: 'server', kind: 'additive' }] },
    definitions: { extensionPoints: [serverPoint] },
  };
  // In single quotes `${resources}` is plain text, left for the kernel to replace. The numeric
  // port shows that other values pass through unchanged.
  const server = { id: 'server', command: ['${resources}/run', '--root=${resources}'], port: 3 };
  const contributor = (id: string): TestPlugin => ({
    manifest: { id, contributes: { extensions: { [serverPoint.id]: [server] } } },
  });
  // Ends in a slash on purpose: the expected result has one slash before `run`, and none at the
  // end of `--root`.
  const resolve = () => '/opt/vorn/resources/';
  const { main, logger } = createJoinedKernels([owner, contributor('vorn.a'), contributor('vorn.b')], {
    // `vorn.b` gets no host services, so its placeholders stay and a warning is logged.
    hostServices: (id) => (id === 'vorn.a' ? { assets: { resolve } } : undefined),
  });
  await main.activate();
  expect(main.extensions.list(serverPoint).map(({ metadata }) => metadata)).toEqual([
    { command: ['/opt/vorn/resources/run', '--root=/opt/vorn/resources'], port: 3 },
    { command: server.command, port: 3 },
  ]);
  expect(logger.lines).toEqual([
    'warn: Left ${resources} unresolved in "vorn.b/server": the host has no assets for its plugin.',
  ]);
});

test('a window that the main process does not answer gives up after thirty seconds', async () => {
  const { openWindow } = createJoinedKernels([frame]);
  // The catch is attached at once and turns the rejection into its message. The promise rejects
  // while the clock is being advanced, before the test awaits it, and would otherwise count as
  // unhandled.
  const opened = openWindow('main', (end) => ({ ...end, request: () => new Promise(() => {}) })).catch(
    ({ message }: Error) => message,
  );
  await vi.advanceTimersByTimeAsync(30_000);
  expect(await opened).toBe('The main process did not answer within 30000 ms.');
});
