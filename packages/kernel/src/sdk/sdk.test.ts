/*
 * Tries the plugin SDK on two kernels joined in memory, one for the main process and one for a
 * window, that both know the plugin `vorn.a`. Each test opens a pair of its own through
 * `openKernels`, so no registration carries over. The tests follow what remains after a failed
 * setup, where a context key can be set, under whose name a subscription is kept, and how a window
 * is refused the host services.
 */
import { expect, test, vi } from 'vitest';
import { z } from 'zod';
import { kernelCommandPoint } from '../builtin/commands';
import { defineDomainObject } from '../definitions/domainObjects';
import { createJoinedKernels, type TestPlugin } from '../testing/joinedKernels';
import { hostServicesOf, whenEnvironmentReady } from './hostServices';

const countObject = defineDomainObject({ id: 'vorn.a/count', home: 'main', state: z.object({ count: z.number() }) });
/**
 * Brings neither `main` nor `web` code, so `run` and `count` are declared but stay without an
 * implementation until a test gives one through the SDK.
 */
const plugin: TestPlugin = {
  manifest: {
    id: 'vorn.a',
    domainObjects: [{ id: 'count', home: 'main' }],
    contextKeys: [{ id: 'global' }, { id: 'window', scope: 'window' }],
    contributes: { extensions: { 'kernel/command': [{ id: 'run', title: 'Run' }] } },
  },
  definitions: { domainObjects: [countObject] },
};

/**
 * Main is activated here, before its SDK is used to register anything; `openWindow` activates the
 * window's kernel itself.
 */
async function openKernels() {
  const { main, openWindow, logger } = createJoinedKernels([plugin]);
  await main.activate();
  return { main, sdk: main.sdkFor('vorn.a'), windowSdk: (await openWindow()).sdkFor('vorn.a'), logger };
}

test('what fails while it is set up leaves nothing behind, and can be tried again', async () => {
  const { main, sdk } = await openKernels();
  const [ended, endedObject] = [vi.fn(), vi.fn()];
  const implement = (fail: boolean) =>
    sdk.extensions.implementWith(
      { point: kernelCommandPoint, id: 'run', key: 'vorn.a/run' },
      ({ onDispose, contributionKey }) => {
        // Registered before the possible throw, so that the failed attempt has something to clean
        // up.
        onDispose(ended);
        if (fail) throw new Error(`${contributionKey} failed`);
        return () => 'ran';
      },
    );
  expect(() => implement(true)).toThrow('vorn.a/run failed');
  expect(ended).toHaveBeenCalledOnce();
  expect(main.extensions.list(kernelCommandPoint)).toEqual([]);
  // The id is still free, because the failed factory threw before the registry was reached.
  const undo = implement(false);
  expect(main.extensions.list(kernelCommandPoint)).toHaveLength(1);
  await undo();
  // One call comes from the failed attempt, the other from `undo`.
  expect(ended).toHaveBeenCalledTimes(2);

  // `factory` fails before the registry has accepted the object, `start` fails after it, and
  // `nothing` goes through.
  const provide = (part: 'factory' | 'start' | 'nothing') =>
    sdk.domainObjects.provide(countObject, (context) => {
      context.onDispose(endedObject);
      if (part === 'factory') context.setState({ count: 2 });
      return {
        initialState: { count: 0 },
        methods: {},
        start() {
          context.setState({ count: context.state.count + 1 });
          if (part === 'start') throw new Error('no start');
        },
      };
    });
  expect(() => provide('factory')).toThrow('Domain object "vorn.a/count" is not registered yet');
  expect(() => provide('start')).toThrow('no start');
  // Once for each failure: the factory's is cleaned up by `disposeOnFailure`, that of `start` by
  // `undo`.
  expect(endedObject).toHaveBeenCalledTimes(2);
  expect(main.domainObjects.isProvided(countObject.id)).toBe(false);
  // `start` has already run when `provide` returns, so 0 + 1 = 1. A count left over from the
  // failed `start` would have made it 2.
  expect(provide('nothing').state).toEqual({ count: 1 });
});

test('context keys are set where they live, and only declared ones', async () => {
  const { main, sdk, windowSdk } = await openKernels();
  const heard = vi.fn();
  // Added first, so its error would keep `heard` from being called if listeners weren't shielded
  // from each other.
  sdk.context.subscribe(() => {
    throw new Error('broken plugin');
  });
  sdk.context.subscribe(heard);
  sdk.context.set('global', true);
  sdk.context.set('global', true);
  windowSdk.context.set('window', true);
  await main.flush();
  // Three sets, one notice: the second repeats the value, and the third happens in the window, not
  // in main.
  expect(heard).toHaveBeenCalledOnce();
  // The value set in main has reached the window by now, and `never`, which nobody declares,
  // counts as not set.
  expect(windowSdk.context.evaluate({ all: ['vorn.a/global', 'vorn.a/window'], none: ['vorn.a/never'] })).toBe(true);
  expect(sdk.context.get('vorn.a/window')).toBe(false);
  expect(() => windowSdk.context.set('global', false)).toThrow(
    'Context key "vorn.a/global" is global-scoped and must be set in the main process.',
  );
  expect(() => sdk.context.set('window', false)).toThrow('must be set in the renderer process.');
  expect(() => sdk.context.set('other', true)).toThrow('Context key "vorn.a/other" is not declared.');
});

test('a domain object names the contribution that follows it', async () => {
  const { main, sdk } = await openKernels();
  sdk.domainObjects.provide(countObject, () => ({ initialState: { count: 0 }, methods: {} }));
  const contribution = { pointId: 'kernel/command', key: 'vorn.a/run', pluginId: 'vorn.a' };
  const contributionSdk = main.sdkForContribution(contribution);
  expect(main.sdkForContribution(contribution)).toBe(contributionSdk);
  contributionSdk.domainObjects.get(countObject)!.subscribe(() => {});
  // Following the handle with `subscribe` is recorded as interest in the state and in no events.
  const record = { domainId: 'vorn.a/count', state: true, events: [] };
  const subscriber = { kind: 'contribution', id: 'vorn.a/run', pointId: 'kernel/command', pluginId: 'vorn.a' };
  expect(main.domainObjects.subscriptions()).toEqual([{ ...record, subscriber }]);
  // The subscription's own disposer was never called; deactivation alone has to end it.
  await main.deactivate();
  expect(main.domainObjects.subscriptions()).toEqual([]);
});

test('host services are for the main process', async () => {
  const { sdk, windowSdk } = await openKernels();
  expect(() => hostServicesOf(windowSdk)).toThrow('Host services are only available in the main process.');
  await expect(whenEnvironmentReady(windowSdk)).rejects.toThrow('only available in the main process');
  await whenEnvironmentReady(sdk);
});
