/*
 * Tests domain objects across joined kernels: a main kernel, where a notes plugin provides its
 * object, and windows, where other plugins reach that object through handles. Most tests activate
 * main first, because activation runs the notes plugin and fills the shared `provider`, and then
 * open a window. Method calls travel from window to main and return as promises, while states and
 * events travel the other way, so a test flushes before it checks what a window has received.
 */
import { beforeAll, expect, test, vi } from 'vitest';
import { z } from 'zod';
import { kernelDialogsObject, kernelKeychainObject } from '../builtin/operatingSystem';
import { kernelAppObject } from '../builtin/app';
import { kernelWindowsObject } from '../builtin/windows';
import { defineDomainObject, defineMethod, defineObjectType, objectRef } from '../definitions/domainObjects';
import { noValue } from '../definitions/schemas';
import { KernelError } from '../errors';
import { createJoinedKernels, type TestPlugin } from '../testing/joinedKernels';
import type { DomainObjectProvider } from './types';

// However slowly the plugins start, nothing is logged of it.
beforeAll(() => void vi.useFakeTimers({ toFake: ['performance'] }));

const noteType = defineObjectType({ id: 'vorn.notes/note', description: 'A note, keyed by its id.' });
/**
 * Because `pinned` has a default, the `setState` calls below can pass notes that hold only a text.
 */
const Note = z.object({ text: z.string(), pinned: z.boolean().default(false) });
const notesObject = defineDomainObject({
  id: 'vorn.notes/notes',
  home: 'main',
  objectType: noteType,
  state: z.object({ notes: z.record(z.string(), Note) }),
  lookup: (state, id) => state.notes[id],
  methods: {
    add: defineMethod(z.object({ id: z.string(), text: z.string() }), Note),
    fail: defineMethod(z.object({ how: z.enum(['bug', 'business', 'output']) }), z.object({ ok: z.boolean() })),
    caller: defineMethod(noValue, z.record(z.string(), z.string())),
  },
  events: { added: z.object({ id: z.string() }) },
});
type Notes = typeof notesObject;

/**
 * Overwritten each time the notes plugin's `main` runs, so a test has to activate its own main
 * kernel before using it.
 */
let provider: DomainObjectProvider<Notes> | undefined;
const notes: TestPlugin = {
  manifest: {
    id: 'vorn.notes',
    domainObjects: [{ id: 'notes', home: 'main', objectType: noteType.id }],
    objectTypes: [{ id: 'note' }],
  },
  definitions: { domainObjects: [notesObject], objectTypes: [noteType] },
  main(sdk) {
    provider = sdk.domainObjects.provide(notesObject, (context) => ({
      initialState: { notes: {} },
      methods: {
        add({ id, text }) {
          const note = { text, pinned: false };
          // Builds a new record instead of adding to the old one, because states are frozen. The
          // update comes before the event, and the first test relies on that order.
          context.update(({ notes: before }) => ({ notes: { ...before, [id]: note } }));
          context.emit('added', { id });
          return note;
        },
        // Gives one failure of each kind: an unexpected error, a business error meant for the
        // caller, and a result that breaks the output schema.
        fail({ how }) {
          if (how === 'bug') throw new TypeError('x is undefined');
          if (how === 'business') throw new KernelError('BUSINESS', 'The disk is full.', { detail: 'df' });
          // The cast gets an object without `ok` past the type checker, so it is the output schema
          // that rejects it at run time.
          return {} as { ok: boolean };
        },
        // Returns the caller context as plain data, so a test can see whom the kernel names as the
        // caller.
        caller: (_input, caller) => ({ ...caller }),
      },
    }));
  },
};
/**
 * Holds no permissions and owns no object, so it stands for an ordinary caller.
 */
const reader: TestPlugin = { manifest: { id: 'vorn.reader' } };
const plugins = [notes, reader];

test('a window calls a method, sees the state and hears the event', async () => {
  const { main, openWindow } = createJoinedKernels(plugins);
  await main.activate();
  const window = await openWindow('w1');
  const handle = window.sdkFor('vorn.reader').domainObjects.get(notesObject)!;
  // One mock serves both the event and the subscription, so its call list also shows which arrived
  // first.
  const heard = vi.fn();
  handle.on('added', heard);
  handle.subscribe(({ notes: all }) => heard(Object.keys(all)));
  expect(await handle.methods.add({ id: 'a', text: 'Milk' })).toEqual({ text: 'Milk', pinned: false });
  await window.flush();
  // The new state arrives before the event, so a listener for `added` can already look up the note
  // it is told of.
  expect(heard.mock.calls).toEqual([[['a']], [{ id: 'a' }]]);
  expect(handle.lookup('a')).toEqual({ text: 'Milk', pinned: false });
  // On an ordinary record, plain indexing with this id would find the inherited `constructor`
  // function; the handle has to answer null, as for an unknown note.
  expect(handle.lookup('constructor')).toBeNull();
  // `toBe` asks for the very same object, not an equal copy.
  expect(window.domainObjects.resolve(objectRef(noteType, 'a'))).toBe(handle.lookup('a'));
  expect(await handle.methods.caller()).toEqual({ pluginId: 'vorn.reader', process: 'renderer', windowId: 'w1' });
});

test('a failure reaches a window with its code and sentence; a bug is masked and logged once', async () => {
  const { main, openWindow, logger } = createJoinedKernels(plugins);
  await main.activate();
  const window = await openWindow();
  const { fail } = window.sdkFor('vorn.reader').domainObjects.get(notesObject)!.methods;
  // Reduces the error to three fields that can be compared. `toEqual` ignores undefined, so the
  // expectations below also prove that `detail` is absent in the window, although the business
  // error was thrown with 'df'.
  const failure = (how: 'bug' | 'business' | 'output') =>
    fail({ how }).catch(({ code, message, detail }: KernelError) => ({ code, message, detail }));
  const masked = { code: 'INTERNAL', message: 'The operation failed.' };
  expect(await failure('business')).toEqual({ code: 'BUSINESS', message: 'The disk is full.' });
  // A business error is an answer to the caller, so it leaves no trace in the log.
  expect(logger.lines).toEqual([]);
  expect(await failure('bug')).toEqual(masked);
  expect(logger.lines).toEqual(['error: Domain object method failed']);
  expect(await failure('output')).toEqual(masked);
  // The cast sends a value outside the enum, which the input schema rejects before the
  // implementation runs.
  await expect(fail({ how: 'x' as 'bug' })).rejects.toThrow('Invalid input for "vorn.notes/notes.fail".');
});

test('who may call what', async () => {
  // Has two of the permissions, so that it can be compared with `vorn.reader`, which has none.
  const allowed: TestPlugin = { manifest: { id: 'vorn.allowed', permissions: { host: ['windows', 'keychain'] } } };
  const withState = [kernelAppObject, kernelWindowsObject, kernelDialogsObject, kernelKeychainObject] as const;
  // `vorn.notes` is left out of `webPlugins`; a window call under its name is expected to be
  // refused further down.
  const { main, openWindow } = createJoinedKernels([...plugins, allowed], {
    webPlugins: ['vorn.reader', 'vorn.allowed'],
  });
  const windows = { open: () => ({ windowId: 'w9', opened: true }), focusMain: () => {} };
  // The definitions differ in state and methods, so one helper can take them all only with casts.
  const provide = (definition: (typeof withState)[number], initialState: object, methods: object) =>
    main.domainObjects.provide('kernel', definition as never, { initialState, methods } as never);
  provide(kernelWindowsObject, { windows: {} }, windows);
  provide(kernelDialogsObject, {}, { save: () => ({ path: null }) });
  provide(kernelKeychainObject, {}, { get: () => 'secret' });
  provide(
    kernelAppObject,
    { phase: 'ready', safeMode: false, version: '1', platform: 'linux', rendererOrigins: [] },
    { takeLaunchUrl: () => null },
  );
  await main.activate();
  const window = await openWindow();
  // Names the owner by hand rather than through `sdkFor`, so a window can try to call as any
  // plugin, or as the kernel. The outcome becomes one string: 'ok', or the code and sentence of
  // the error.
  const call = async (pluginId: string, definition: (typeof withState)[number], method: string, input?: object) => {
    const handle = window.domainObjects.get({ kind: 'plugin', id: pluginId, pluginId }, definition)!;
    const { [method]: run } = handle.methods as Record<string, (value: unknown) => Promise<unknown>>;
    return run!(input).then(
      () => 'ok',
      ({ code, message }: KernelError) => `${code} ${message}`,
    );
  };
  expect(await call('kernel', kernelWindowsObject, 'focusMain')).toBe('ok');
  expect(await call('vorn.allowed', kernelWindowsObject, 'focusMain')).toBe('ok');
  expect(await call('vorn.reader', kernelWindowsObject, 'focusMain')).toBe(
    'PERMISSION_DENIED "vorn.reader" needs the "windows" permission to use "kernel/windows".',
  );
  // Within a window even the kernel needs a permission: `windows` is among those it has there,
  // `dialogs` is not.
  expect(await call('kernel', kernelDialogsObject, 'save', {})).toBe(
    'PERMISSION_DENIED "kernel" needs the "dialogs" permission to use "kernel/dialogs".',
  );
  // This plugin does have the `keychain` permission, but the rule about the calling process is
  // checked first and refuses it.
  expect(await call('vorn.allowed', kernelKeychainObject, 'get', { key: 'a' })).toBe(
    'PERMISSION_DENIED "kernel/keychain" can only be called from the main process.',
  );
  expect(await call('vorn.notes', kernelAppObject, 'takeLaunchUrl')).toBe(
    'PERMISSION_DENIED A window can\'t call "kernel/app" as "vorn.notes".',
  );
  // The same method that was denied to the kernel in a window is open to it in the main process.
  expect(await main.kernelSdk.domainObjects.get(kernelDialogsObject)!.methods.save({})).toEqual({ path: null });
});

test('the owner of an object hears in a window what others ask of it there, before the answer is known', async () => {
  const { main, openWindow } = createJoinedKernels(plugins);
  await main.activate();
  const window = await openWindow();
  const heard: unknown[] = [];
  const stop = window.sdkFor('vorn.notes').domainObjects.onCall(notesObject, ({ method, input, answer }) => {
    heard.push(method, input);
    void answer.then((value) => heard.push(value));
  });
  const { methods } = window.sdkFor('vorn.reader').domainObjects.get(notesObject)!;
  // Not awaited yet, so the next line proves that the listener is told at once, with the input but
  // without the answer.
  const adding = methods.add({ id: 'a', text: 'Milk' });
  expect(heard).toEqual(['add', { id: 'a', text: 'Milk' }]);
  await adding;
  // `splice(0)` also empties the list, so the later check for an empty list shows that nothing was
  // heard after `stop`.
  expect(heard.splice(0).at(-1)).toEqual({ text: 'Milk', pinned: false });
  void stop();
  await methods.add({ id: 'b', text: 'Eggs' });
  expect(heard).toEqual([]);
  expect(() => window.sdkFor('vorn.reader').domainObjects.onCall(notesObject, () => {})).toThrow('Only the owner');
});

test('a change made while a window starts is not lost', async () => {
  const { main, openWindow } = createJoinedKernels(plugins);
  await main.activate();
  const setNote = (text: string) => provider!.setState({ notes: { a: { text } } });
  setNote('before');
  // Wraps the window's end of the connection so that changes can be slipped in between a reply and
  // its arrival.
  const window = await openWindow('main', (end) => ({
    ...end,
    // Holds the finished reply back while main changes the state and a context key and flushes
    // both. The window thus gets the news first and the older snapshot, with 'before', last.
    async request(channel, payload) {
      const reply = await end.request(channel, payload);
      // The answer is on its way when these overtake it.
      setNote('after');
      main.kernelSdk.context.set('safeMode', true);
      await main.flush();
      return reply;
    },
  }));
  const state = window.sdkFor('vorn.reader').domainObjects.get(notesObject)!.getState();
  // The late snapshot must not replace the newer state.
  expect(state.notes.a?.text).toBe('after');
  expect(window.contextKeys.get('kernel/safeMode')).toBe(true);
});

test('a listener that changes the state again leaves everybody with the newest', async () => {
  const { main, openWindow } = createJoinedKernels(plugins);
  await main.activate();
  const window = await openWindow();
  const notesOf = (kernel: typeof main) => kernel.sdkFor('vorn.reader').domainObjects.get(notesObject)!;
  const seen: (string | undefined)[] = [];
  // Large enough that windows hear only of changes.
  const setNote = (text: string) => provider!.setState({ notes: { a: { text }, b: { text: 'x'.repeat(20_000) } } });
  // Puts the long text in place beforehand, so the later steps change only the short one.
  setNote('first');
  // Subscribed first, so it sets 'final' while the change to 'draft' is still being announced. The
  // condition keeps it from answering its own change.
  notesOf(main).subscribe(({ notes: { a } }) => {
    if (a?.text === 'draft') setNote('final');
  });
  notesOf(main).subscribe(({ notes: { a } }) => seen.push(a?.text));
  setNote('draft');
  await window.flush();
  // The second listener is called for both changes, but each time with the newest state; it never
  // sees 'draft'.
  expect(seen).toEqual(['final', 'final']);
  expect(notesOf(window).getState().notes.a?.text).toBe('final');
});

test('an object that comes back gives trackers a new handle, in both processes', async () => {
  // Without its `main` the plugin provides nothing on activation, so the test decides when the
  // object comes and goes.
  const { main, openWindow } = createJoinedKernels([{ ...notes, main: undefined }, reader]);
  await main.activate();
  const window = await openWindow();
  const events: string[] = [];
  for (const kernel of [main, window]) {
    kernel.sdkFor('vorn.reader').domainObjects.track(notesObject, {
      added: (handle) => void events.push(`${kernel.process} ${Object.keys(handle.getState().notes).length}`),
      removed: () => void events.push(`${kernel.process} removed`),
    });
  }
  const provide = (all: Record<string, { text: string }>) =>
    main.domainObjects.provide('vorn.notes', notesObject, { initialState: { notes: all }, methods: {} as never });
  const { withdraw } = provide({});
  // Taken from the first provision, to be tried once a second one has replaced it.
  const stale = main.sdkFor('vorn.reader').domainObjects.get(notesObject)!;
  withdraw();
  provide({ a: { text: 'Milk' } });
  // A repeated withdrawal of the first provision must leave the second alone, so no further
  // 'removed' may follow 'main 1'.
  withdraw();
  await window.flush();
  expect(events.filter((event) => event.startsWith('main'))).toEqual(['main 0', 'main removed', 'main 1']);
  // The window hears of each step too, although all of them happened before the flush.
  expect(events.filter((event) => event.startsWith('renderer'))).toEqual([
    'renderer 0',
    'renderer removed',
    'renderer 1',
  ]);
  // The object is provided again by now, but without methods. A handle that had moved over to it
  // would complain of a missing method instead.
  await expect(stale.methods.caller()).rejects.toThrow('Domain object "vorn.notes/notes" is not provided.');
});

test('a listener that throws is logged with its owner, and the others still hear', async () => {
  const { main, logger } = createJoinedKernels(plugins);
  await main.activate();
  const handle = main.sdkFor('vorn.reader').domainObjects.get(notesObject)!;
  const heard = vi.fn();
  // Registered before the mock, so an error that escaped would keep the mock from being called.
  handle.on('added', () => {
    throw new Error('broken view');
  });
  handle.on('added', heard);
  provider!.emit('added', { id: 'a' });
  expect(heard).toHaveBeenCalledOnce();
  // The log names the plugin that listens, not the one that provides the object.
  expect(logger.lines).toEqual([
    'error: Domain object "vorn.reader" listener for "added" on "vorn.notes/notes" failed',
  ]);
});
