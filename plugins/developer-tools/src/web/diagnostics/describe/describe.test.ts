/*
 * Runs the describe helpers against renderer kernels built from small test plugins, and checks the
 * restart and trail helpers with plain data. Each kernel test calls `start`, which registers
 * `a.host`, the owner of the point, the object and the context keys, ahead of the guests and
 * activates the kernel before anything is read.
 */
import { defineDomainObject, defineExtensionPoint, implementedIn, type PluginSdk } from '@vorn/kernel';
import { createRendererKernel, type RendererKernel } from '@vorn/kernel/window';
import { register, type TestPlugin } from '@vorn/kernel/testing';
import { expect, test } from 'vitest';
import { z } from 'zod';
import { isRestartPending } from '../plugin-switches/pluginChanges';
import { nextTrail } from '../kit/trail';
import { describeContextKey, findKeyReaders } from './contextKeys';
import { describePointContributions } from './extensionPoints';
import { describePlugin } from './owners';
import type { EntityRef } from './types';

const view = defineExtensionPoint({ id: 'a.host/view', kind: 'exclusive', implementation: implementedIn('renderer') });
const list = defineDomainObject({ id: 'a.host/list', home: 'renderer', state: z.object({}) });

/**
 * A guest declares `main` for the view point; `more` extends that entry, for instance with a
 * priority or a when clause. Without `web` it has a manifest but no code.
 */
const guest = (id: string, web?: (sdk: PluginSdk) => void, more: object = {}): TestPlugin => ({
  manifest: {
    id,
    requires: { 'a.host/view': 'optional', 'a.host/list': 'optional' },
    contributes: { extensions: { 'a.host/view': [{ id: 'main', ...more }] } },
  },
  ...(web && { web }),
});
const implement = ({ extensions }: PluginSdk) => void extensions.implement(view, 'main', () => null);

async function start(...guests: TestPlugin[]): Promise<RendererKernel> {
  const host: TestPlugin = {
    manifest: {
      id: 'a.host',
      contextKeys: [{ id: 'mode:*', scope: 'window' }],
      extensionPoints: [{ id: 'view', kind: 'exclusive' }],
      domainObjects: [{ id: 'list', home: 'renderer' }],
    },
    definitions: { extensionPoints: [view], domainObjects: [list] },
    // The host sets its keys without the owner, and the tests read them as `a.host/mode:b` and
    // `a.host/mode:a`. Setting `b` first lets the pattern test show that the result is sorted.
    web: ({ context }) => {
      context.set('mode:b', true);
      context.set('mode:a', false);
    },
  };
  const kernel = createRendererKernel({
    windowId: 'w',
    platform: 'linux',
    registrations: register([host, ...guests], 'web'),
  });
  await kernel.activate();
  return kernel;
}

test('each contribution says what became of it', async () => {
  // All five contribute to the same exclusive point and end in different states. `a.bare` runs but
  // implements nothing, and `a.waiting` needs a key that the host sets to false.
  const kernel = await start(
    guest('a.first', implement, { priority: 5 }),
    guest('a.pinned', implement),
    guest('a.broken', implement),
    guest('a.bare', () => {}),
    guest('a.waiting', implement, { when: { all: ['a.host/mode:a'] } }),
  );
  // The pin beats the priority 5 of `a.first`, which becomes a fallback, and the reported failure
  // turns `a.broken` into `failed`.
  kernel.extensions.pin(view.id, 'a.pinned/main');
  kernel.extensions.reportFailure(view.id, 'a.broken/main', new Error());
  const described = describePointContributions(kernel, view.id, () => 'active');
  expect(Object.fromEntries(described.map(({ pluginId, status }) => [pluginId, status]))).toEqual({
    'a.first': 'fallback',
    'a.pinned': 'winner',
    'a.broken': 'failed',
    'a.bare': 'unimplemented',
    'a.waiting': 'inactive',
  });
  expect(described.find(({ pluginId }) => pluginId === 'a.waiting')).toMatchObject({
    conditions: ['a.host/mode:a must be on — now off'],
    implementedIn: ['this window'],
  });
});

test('a contribution that the window does not know has the state of its plugin', async () => {
  const kernel = await start(guest('a.off', implement), guest('a.elsewhere', implement));
  // Removal takes both out of the window's registry while their manifests stay in discovery. The
  // status then comes from the lookup: `disabled` is shown as it is, `active` turns into `not
  // registered`.
  kernel.extensions.removePlugin('a.off');
  kernel.extensions.removePlugin('a.elsewhere');
  const states = { 'a.off': 'disabled', 'a.elsewhere': 'active' } as const;
  const described = describePointContributions(kernel, view.id, (id) => states[id as keyof typeof states]);
  expect(described.map(({ status }) => status)).toEqual(['disabled', 'not registered']);
});

test('a pattern of context keys lists those that are set, and who reads them', async () => {
  // A key under `none` is reported with `expected: false`. The guest counts as a reader although
  // `a.host/mode:b` is true and its condition therefore fails.
  const kernel = await start(guest('a.waiting', implement, { when: { none: ['a.host/mode:b'] } }));
  expect(describeContextKey(kernel, 'a.host/mode:*')?.values).toEqual([
    { key: 'a.host/mode:a', value: false },
    { key: 'a.host/mode:b', value: true },
  ]);
  expect(findKeyReaders(kernel, 'a.host/mode:*')).toEqual([
    {
      pluginId: 'a.waiting',
      key: 'a.host/mode:b',
      expected: false,
      contribution: { key: 'a.waiting/main', pointId: view.id },
    },
  ]);
});

test('a plugin names once each turned-off plugin that it uses', async () => {
  const kernel = await start(guest('a.guest', implement));
  // The guest requires `a.host/view` and `a.host/list`, which have the same owner, so `a.host`
  // must come up once. Its own id is in the set as well and must stay out of the list.
  const context = { issues: [], turnedOff: new Set(['a.host', 'a.guest']) };
  const { items } = describePlugin(kernel, 'a.guest', context);
  expect(items.find(({ label }) => label === 'Uses turned-off plugins')?.values).toMatchObject([{ code: 'a.host' }]);
});

test('a restart waits only while what runs differs from what is turned on', () => {
  const plugins = { a: { state: 'active' }, b: { state: 'disabled' } } as const;
  // `a` runs and `b` does not. Turning off just `b` agrees with that; turning off nothing leaves
  // `b` to be started, and turning off both leaves `a` to be stopped.
  const pending = (...turnedOff: string[]) => isRestartPending(plugins, new Set(turnedOff));
  expect([pending('b'), pending(), pending('a', 'b')]).toEqual([false, true, true]);
});

test('a link to what is on the trail already leads back to it', () => {
  // Going to `b` cuts the trail a, b, c down to a, b. The second case shares the id `a` but not
  // the kind, so it is appended and the length becomes 2.
  const [a, b, c]: EntityRef[] = ['a', 'b', 'c'].map((id) => ({ kind: 'owner', id }));
  expect(nextTrail([a!, b!, c!], { kind: 'owner', id: 'b' })).toEqual([a, b]);
  expect(nextTrail([a!], { kind: 'flag', id: 'a' })).toHaveLength(2);
});
