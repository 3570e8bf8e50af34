/*
 * Runs test kernels with small plugins and checks the flag state, the events, the log and the
 * calls that reach the flag source. Values and accounts come from `changing`, whose change()
 * stores the next value before it notifies, because listeners read the value anew. The first three
 * tests share startWithSource; the last builds its own kernel, since it also needs an identity
 * provider.
 */
import { beforeAll, expect, it, vi } from 'vitest';
import { kernelFlagsObject, kernelFlagSourcePoint, type FlagValue } from '../../builtin/flags';
import { kernelIdentityObject, kernelIdentityProviderPoint, type Account } from '../../builtin/identity';
import type { PluginSdk } from '../../sdk/types';
import { createTestKernel } from '../testing/createTestKernel';

// However slowly the plugins start, nothing is logged of it.
beforeAll(() => void vi.useFakeTimers({ toFake: ['performance'] }));

/** A source of values or accounts that a test changes. */
function changing<Value>(value: Value) {
  let listener = () => {};
  return {
    read: () => value,
    // Keeps one listener: a new subscription replaces the last, and the returned function puts an
    // empty one back.
    subscribe: (given: () => void) => ((listener = given), () => void (listener = () => {})),
    change(next: Value) {
      value = next;
      listener();
    },
  };
}

const declaring = (id: string, flags: Record<string, unknown>[]) => ({
  id,
  contributes: { 'kernel/flag': flags.map((flag) => ({ description: 'A flag.', ...flag })) },
});

/**
 * Declares `board` twice and one invalid id, `a..b`, so that two flags remain: `board` and `text`.
 */
async function startWithSource(values: Record<string, FlagValue> | null, flagOverrides = {}) {
  const source = changing(values);
  const identify = vi.fn();
  const dispose = vi.fn();
  const { kernel, log } = createTestKernel(
    [
      declaring('a.x', [{ id: 'board' }, { id: 'text', default: 'a' }, { id: 'a..b' }]),
      declaring('a.y', [{ id: 'board', default: true }]),
      { id: 'a.behind', manifest: { when: { all: ['kernel/flag:board'] } } },
      {
        id: 'a.source',
        contributes: { 'kernel/flag-source': [{ id: 'source' }] },
        register: ({ extensions }: PluginSdk) =>
          void extensions.implement(kernelFlagSourcePoint, 'source', {
            values: source.read,
            subscribe: source.subscribe,
            identify,
            dispose,
          }),
      },
    ],
    { flagOverrides },
  );
  const changes: string[][] = [];
  const flags = kernel.kernelSdk.domainObjects.get(kernelFlagsObject);
  // Listens before the start, so that changes during it are recorded too.
  flags?.on('changed', ({ ids }) => void changes.push(ids));
  await kernel.start();
  return { kernel, log, source, identify, dispose, changes, flagsState: () => flags?.getState() };
}

it('a plugin behind a flag comes and goes with the value of the source', async () => {
  const { kernel, source, changes, flagsState } = await startWithSource(null);
  expect(flagsState()).toMatchObject({ ready: false, flags: { board: { value: false, origin: 'default' } } });
  // `unknown` is declared by no plugin, so it is left out of both the state and the event.
  source.change({ board: true, unknown: 1 });
  await kernel.flush();
  expect(kernel.pluginState('a.behind')).toBe('active');
  expect(flagsState()).toMatchObject({ ready: true, flags: { board: { value: true, origin: 'source' } } });
  // The text 'true' is not the boolean, so the context key turns false and the plugin stops, while
  // the changed value still raises an event.
  source.change({ board: 'true' });
  await kernel.flush();
  expect(kernel.pluginState('a.behind')).toBe('inactive');
  // The same value again raises no event, which leaves two entries after three changes.
  source.change({ board: 'true' });
  expect(changes).toEqual([['board'], ['board']]);
});

it('an override wins over the source, and the first declaration over the second', async () => {
  // The source says false and the override true; the default of true from a.y counts for nothing,
  // as a.x owns the id.
  const { flagsState, log } = await startWithSource({ board: false }, { board: true });
  expect(flagsState()?.flags).toMatchObject({
    board: { value: true, origin: 'override', pluginId: 'a.x', default: false },
    text: { value: 'a', origin: 'default' },
  });
  expect(Object.keys(flagsState()?.flags ?? {})).toEqual(['board', 'text']);
  expect(log).toEqual([
    'Flag "a..b" from "a.x" has an invalid id.',
    'Flag "board" from "a.y" is ignored: "a.x" declares it.',
  ]);
});

it('releases its source at the end', async () => {
  const { kernel, dispose } = await startWithSource({});
  await kernel.stop();
  expect(dispose).toHaveBeenCalledOnce();
});

it('tells the source who the user is, at the start and at every change', async () => {
  const account = changing<Account | null>({ id: 'u1' });
  const identify = vi.fn();
  const { kernel, log } = createTestKernel([
    {
      id: 'a.x',
      contributes: { 'kernel/flag-source': [{ id: 's' }], 'kernel/identity-provider': [{ id: 'p' }] },
      register({ extensions }: PluginSdk) {
        extensions.implement(kernelIdentityProviderPoint, 'p', { current: account.read, subscribe: account.subscribe });
        extensions.implement(kernelFlagSourcePoint, 's', { values: () => ({}), subscribe: () => () => {}, identify });
      },
    },
  ]);
  const primary = () => kernel.kernelSdk.domainObjects.get(kernelIdentityObject)?.getState().primary;
  await kernel.start();
  // The same account again leads to no identify call, so four states, the one at the start
  // included, give three calls.
  account.change({ id: 'u1' });
  account.change({ id: 'u2', attributes: { plan: 'pro' } });
  // An empty id makes the account invalid, so the source is told of null, as if the user had
  // signed out.
  account.change({ id: '' });
  expect(identify.mock.calls.map(([identity]) => identity.primary)).toEqual([
    { id: 'u1', attributes: {}, source: 'a.x/p' },
    { id: 'u2', attributes: { plan: 'pro' }, source: 'a.x/p' },
    null,
  ]);
  expect(primary()).toBeNull();
  expect(log).toEqual(['Account from "a.x/p" is invalid; treating it as signed out']);
});
