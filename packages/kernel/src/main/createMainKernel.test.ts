/*
 * Drives a main kernel built by `createTestKernel` through its public methods and checks what
 * plugins, windows and host get to see. The tests read state and events through domain objects
 * looked up by definition, and hand in mocks for the host's part: `confirm`, `saveDisabled`,
 * `save`. Order matters throughout: listeners are attached before the step they observe, and
 * promises are kept open on purpose so that a second call can arrive in between.
 */
import { afterEach, beforeEach, describe, expect, it, vi } from 'vitest';
import { KernelError } from '../errors';
import { kernelAppObject, kernelKeybindingsObject, kernelSystemObject } from '../builtin/app';
import { kernelPluginsObject } from '../builtin/plugins';
import { kernelQuitDecision, kernelWindowCloseDecision } from '../builtin/windows';
import type { DomainObjectDefinition } from '../definitions/domainObjects';
import type { DecisionAnswer } from '../definitions/extensionPoints';
import type { DomainObjectHandle } from '../domain-objects/types';
import type { PluginSdk } from '../sdk/types';
import type { MainKernel } from './createMainKernel';
import { createTestKernel } from './testing/createTestKernel';

beforeEach(() => void vi.useFakeTimers());
afterEach(() => void vi.useRealTimers());

/**
 * Looks up a domain object that the test takes for granted. A missing one throws with its id, so
 * the test fails here and not later on an undefined handle.
 */
function objectOf<Definition extends DomainObjectDefinition>(
  kernel: MainKernel,
  definition: Definition,
): DomainObjectHandle<Definition> {
  const handle = kernel.kernelSdk.domainObjects.get(definition);
  if (!handle) throw new Error(`${definition.id} is not provided.`);
  return handle;
}

/**
 * Records phases from the moment it is called, so it has to run before `start` and `windowShown`.
 * The returned array keeps filling afterwards.
 */
function followPhases(kernel: MainKernel): string[] {
  const phases: string[] = [];
  objectOf(kernel, kernelAppObject).on('phase-changed', ({ phase }) => void phases.push(phase));
  return phases;
}

// Taking the launch URL is what switches from holding to announcing. "one" and "two" arrive before
// the first take, so "two" replaces "one" and no event is sent. After the take, "three" goes out
// as an event and is not held, so the last take gives null.
it('hands out the last URL from before a window listened once, and announces later ones', async () => {
  const { kernel } = createTestKernel();
  const app = objectOf(kernel, kernelAppObject);
  const opened: string[] = [];
  app.on('url-opened', ({ url }) => void opened.push(url));
  kernel.openUrl('vorn-zudovuz://one');
  await kernel.start();
  await kernel.windowShown();
  kernel.openUrl('vorn-zudovuz://two');
  expect(await app.methods.takeLaunchUrl()).toBe('vorn-zudovuz://two');
  expect(await app.methods.takeLaunchUrl()).toBeNull();
  expect(opened).toEqual([]);
  kernel.openUrl('vorn-zudovuz://three');
  expect(opened).toEqual(['vorn-zudovuz://three']);
  expect(await app.methods.takeLaunchUrl()).toBeNull();
});

it('is never ready once it is stopping', async () => {
  const { kernel } = createTestKernel();
  const phases = followPhases(kernel);
  let takeOver = () => {};
  // With `environmentReady` given, `start` settles once the plugins are active, while the work
  // behind it still waits for `takeOver`. That leaves `windowShown` pending after it has set
  // "started".
  await kernel.start({ environmentReady: new Promise<void>((resolve) => (takeOver = resolve)) });
  const shown = kernel.windowShown();
  // Both calls must give the same promise: a second shutdown would stop services and plugins twice
  // and repeat the phases.
  expect(kernel.stop()).toBe(kernel.stop());
  await kernel.stop();
  // The environment arrives after the stop. `beginWork` then returns at once, and `windowShown`
  // finds the kernel stopping and leaves out "ready".
  takeOver();
  await shown;
  expect(phases).toEqual(['started', 'stopping', 'stopped']);
});

describe('asking before something ends', () => {
  // Builds a plugin that gives the same answer to both decisions. The ids under `contributes` have
  // to match those passed to `implement`, as they tie the declaration to its code.
  const answering = (id: string, answer: DecisionAnswer) => ({
    id,
    contributes: { 'kernel/quit': [{ id: 'quit' }], 'kernel/window-close': [{ id: 'close' }] },
    register({ extensions }: PluginSdk) {
      extensions.implement(kernelQuitDecision, 'quit', () => answer);
      extensions.implement(kernelWindowCloseDecision, 'close', () => answer);
    },
  });

  it('quits without a question when nobody minds', async () => {
    const confirm = vi.fn();
    const { kernel } = createTestKernel([answering('a.x', 'proceed')], { confirm });
    await kernel.start();
    expect(await kernel.requestQuit()).toBe(true);
    expect(confirm).not.toHaveBeenCalled();
  });

  // While `confirm` is pending, a second `requestQuit` returns true without asking. The answer
  // false clears that state, so the second round asks afresh. Two rounds and one window close make
  // three calls of `confirm`, each with the reasons of both plugins.
  it('asks again after each answer; only a question that still stands lets the next quit pass', async () => {
    const answers: ((answer: boolean) => void)[] = [];
    const confirm = vi.fn(() => new Promise<boolean>((resolve) => answers.push(resolve)));
    const { kernel } = createTestKernel([answering('a.x', { ask: 'Busy.' }), answering('a.y', { ask: 'Unsaved.' })], {
      confirm,
    });
    await kernel.start();
    for (const _time of [1, 2]) {
      const first = kernel.requestQuit();
      // The question stands only after the plugins' decision has been awaited. A second request
      // sent before that would not find it and would ask as well.
      await vi.waitFor(() => expect(answers).toHaveLength(1));
      expect(await kernel.requestQuit()).toBe(true);
      answers.pop()?.(false);
      expect(await first).toBe(false);
    }
    const closing = kernel.requestWindowClose('w1');
    await vi.waitFor(() => expect(answers).toHaveLength(1));
    answers.pop()?.(false);
    expect(await closing).toBe(false);
    const reasons = ['Busy.', 'Unsaved.'];
    expect(confirm.mock.calls).toEqual([
      ['quit', reasons],
      ['quit', reasons],
      ['window-close', reasons],
    ]);
  });

  // A rejection doesn't forbid quitting: its single reason is put to the user like that of an
  // `ask`, and a yes lets the app go. Reading `reasonsToStay` alone asks nobody, hence exactly one
  // call of `confirm`.
  it.each(['quit', 'restart'] as const)('asks to %s with the reason of a rejection', async (kind) => {
    const confirm = vi.fn(async () => true);
    const { kernel } = createTestKernel([answering('a.x', { reject: 'Not now.' })], { confirm });
    await kernel.start();
    expect(await kernel.kernelSdk.domainObjects.get(kernelAppObject)?.methods.reasonsToStay()).toEqual(['Not now.']);
    expect(await kernel.requestQuit(kind)).toBe(true);
    expect(confirm).toHaveBeenCalledExactlyOnceWith(kind, ['Not now.']);
  });
});

// Safe mode replaces the registrations by an empty list, so "a.x" is not even listed as disabled.
// The flag can be read both from the app object and as a context key.
it('starts without plugins in safe mode', async () => {
  const { kernel } = createTestKernel([{ id: 'a.x' }], { safeMode: true });
  await kernel.start();
  expect(objectOf(kernel, kernelPluginsObject).getState().plugins).toEqual({});
  expect(objectOf(kernel, kernelAppObject).getState().safeMode).toBe(true);
  expect(kernel.contextKeys.get('kernel/safeMode')).toBe(true);
});

// The stored list decides at creation what gets activated; later changes are saved but leave
// running plugins alone. From ["a.x"], disabling "a.y" saves both, enabling "a.x" leaves ["a.y"],
// and the doubled "a.x" is saved once. An unknown id rejects the whole call and saves nothing, so
// "a.y" is still active at the end.
it('turns plugins off from the next start on', async () => {
  const saveDisabled = vi.fn();
  const { kernel } = createTestKernel([{ id: 'a.x' }, { id: 'a.y' }], {
    plugins: { loadDisabled: () => ['a.x'], saveDisabled },
  });
  await kernel.start();
  const { methods, getState } = objectOf(kernel, kernelPluginsObject);
  expect(getState().plugins).toMatchObject({ 'a.x': { state: 'disabled' }, 'a.y': { state: 'active' } });
  await methods.setEnabled({ pluginId: 'a.y', enabled: false });
  await methods.setEnabled({ pluginId: 'a.x', enabled: true });
  await methods.setDisabled({ pluginIds: ['a.x', 'a.x'] });
  await expect(methods.setDisabled({ pluginIds: ['a.x', 'a.unknown'] })).rejects.toThrow('No plugin "a.unknown".');
  expect(saveDisabled.mock.calls).toEqual([[['a.x', 'a.y']], [['a.y']], [['a.x']]]);
  expect(getState()).toMatchObject({ disabled: ['a.x'], plugins: { 'a.y': { state: 'active' } } });
});

describe('key bindings', () => {
  // Each entry is judged by itself: a string or null stays, while 3 and {} are dropped and named
  // together in one message. The overrides are there without a `start`.
  it('starts with what is sound in a damaged file', () => {
    const { kernel, log } = createTestKernel([], {
      keybindings: { load: () => ({ 'a.x/a': 'F2', 'a.x/b': 3, 'a.x/c': null, 'a.x/d': {} }), save: () => {} },
    });
    expect(objectOf(kernel, kernelKeybindingsObject).getState().overrides).toEqual({ 'a.x/a': 'F2', 'a.x/c': null });
    expect(log).toEqual(['Ignored stored key bindings that are no chords: "a.x/b", "a.x/d".']);
  });

  // Null is an override of its own and is stored, whereas a reset removes the entry. In `update`
  // the reset wins over the set: "a" gets F3 and is reset in the same call, so it is gone and only
  // "b" and "c" are saved.
  it('saves every change', async () => {
    const save = vi.fn();
    const { kernel } = createTestKernel([], { keybindings: { load: () => ({ a: 'F1' }), save } });
    const { methods } = objectOf(kernel, kernelKeybindingsObject);
    await methods.setOverride({ command: 'b', chord: null });
    await methods.update({ set: { a: 'F3', c: 'F4' }, reset: ['a'] });
    await methods.reset({ command: 'b' });
    await methods.resetAll();
    expect(save.mock.calls.map(([overrides]) => overrides)).toEqual([
      { a: 'F1', b: null },
      { b: null, c: 'F4' },
      { c: 'F4' },
      {},
    ]);
  });

  // A failing `save` rejects the method and leaves the state as it was, so windows don't show a
  // binding that would be lost at the next start.
  it('shows no change that could not be saved', async () => {
    const save = () => {
      throw new KernelError('BUSINESS', 'The disk is full.');
    };
    const { kernel } = createTestKernel([], { keybindings: { load: () => ({ a: 'F1' }), save } });
    const { methods, getState } = objectOf(kernel, kernelKeybindingsObject);
    await expect(methods.resetAll()).rejects.toThrow('The disk is full.');
    expect(getState().overrides).toEqual({ a: 'F1' });
  });
});

// An update names only some fields, and those equal to the current value send nothing. The events
// have an order of their own: "offline" comes before "suspend" although `suspended` is named
// first.
it('tells what changed of the system, and nothing when nothing did', () => {
  const { kernel } = createTestKernel([], { initialSystem: { appearance: 'dark' } });
  const system = objectOf(kernel, kernelSystemObject);
  const events: string[] = [];
  for (const event of ['online', 'offline', 'suspend', 'resume', 'appearance-changed'] as const) {
    system.on(event, () => void events.push(event));
  }
  kernel.systemEvents.update({ online: true, appearance: 'dark' });
  expect(events).toEqual([]);
  kernel.systemEvents.update({ suspended: true, online: false });
  expect(events).toEqual(['offline', 'suspend']);
});
