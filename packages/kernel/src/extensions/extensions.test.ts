/*
 * Runs extension points and decisions through joined kernels of the main process and its windows.
 * The plugin `vorn.frame` declares the points, and small contributor plugins fill them from their
 * manifests or at run time. Plugins act through the SDK made for their id, while the tests mostly
 * read the outcome from the kernel's own `extensions`. The timers are faked around each test, so
 * handlers that answer late cost no real time.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { z } from 'zod';
import {
  defineDecision,
  defineExtensionPoint,
  implementedIn,
  type DecisionHandler,
} from '../definitions/extensionPoints';
import { createJoinedKernels, type TestPlugin } from '../testing/joinedKernels';

// `void` keeps the hook from returning a value, since Vitest treats a function returned here as a
// cleanup.
beforeEach(() => void vi.useFakeTimers());
afterEach(() => void vi.useRealTimers());

/**
 * A contribution without a title gets `Panel` from the schema, which the test of the two processes
 * relies on.
 */
const panelPoint = defineExtensionPoint({
  id: 'vorn.frame/panel',
  kind: 'exclusive',
  metadata: z.object({ title: z.string().default('Panel'), tip: z.string().optional() }),
  implementation: implementedIn<() => string>('renderer'),
});
const deletePoint = defineDecision({
  id: 'vorn.frame/delete',
  process: 'main',
  input: z.object({ path: z.string() }),
  failMode: 'closed',
  timeoutMs: 2000,
});
/**
 * Shares the input and the 2000 ms limit with `deletePoint`, so the two differ only in id and in
 * what a failed handler means.
 */
const openPoint = defineDecision({ ...deletePoint.decision, id: 'vorn.frame/open', process: 'main', failMode: 'open' });

/**
 * The manifest uses local names: `panel` here and the owner `vorn.frame` together make the id
 * `vorn.frame/panel` of the definition.
 */
const frame: TestPlugin = {
  manifest: {
    id: 'vorn.frame',
    contextKeys: [{ id: 'wide', scope: 'window' }],
    extensionPoints: [
      { id: 'panel', kind: 'exclusive' },
      { id: 'delete', kind: 'decision' },
      { id: 'open', kind: 'decision' },
    ],
  },
  definitions: { extensionPoints: [panelPoint, deletePoint, openPoint] },
};
/**
 * The cast lets a test pass further fields, such as `priority` or `when`, beside the id.
 */
const contributor = (id: string, panels: object[]): TestPlugin => ({
  manifest: { id, contributes: { extensions: { [panelPoint.id]: panels as { id: string }[] } } },
});

test('contributions come by priority, then by plugin, then as they were added; failed ones are passed over', async () => {
  const { openWindow } = createJoinedKernels([
    frame,
    contributor('vorn.a', [{ id: 'low', priority: -1 }, { id: 'one' }, { id: 'two' }, { id: 'unimplemented' }]),
    contributor('vorn.b', [
      { id: 'high', priority: 5 },
      { id: 'wide', when: { all: ['vorn.frame/wide'] } },
    ]),
  ]);
  const window = await openWindow();
  const { extensions } = window;
  // Implemented in another order than declared, so that the expected order can only come from
  // priority, plugin and declaration. `unimplemented` is left out on purpose and must not show up
  // in the chain.
  for (const [plugin, id] of [
    ['vorn.b', 'wide'],
    ['vorn.b', 'high'],
    ['vorn.a', 'two'],
    ['vorn.a', 'one'],
    ['vorn.a', 'low'],
  ] as const) {
    window.sdkFor(plugin).extensions.implement(panelPoint, id, () => id);
  }
  const keys = () => extensions.exclusive(panelPoint).chain.map(({ id }) => id);
  // Priority 5 leads and -1 ends; those without a priority stand between, in the order of the
  // manifest. `wide` is implemented but its context key is not set yet.
  expect(keys()).toEqual(['high', 'one', 'two', 'low']);
  const changed = vi.fn();
  window.sdkFor('vorn.a').extensions.subscribe(panelPoint, changed);
  // One change of context must tell the subscriber exactly once. `wide` then joins the others
  // without a priority, behind those of `vorn.a`.
  window.sdkFor('vorn.frame').context.set('wide', true);
  expect(changed).toHaveBeenCalledOnce();
  expect(keys()).toEqual(['high', 'one', 'two', 'wide', 'low']);
  // The pin moves `two` ahead of `one`, and the reported failure takes `high` out although it has
  // the highest priority.
  extensions.pin(panelPoint.id, 'vorn.a/two');
  extensions.reportFailure(panelPoint.id, 'vorn.b/high', new Error('crashed'));
  expect(keys()).toEqual(['two', 'one', 'wide', 'low']);
  expect(extensions.exclusive(panelPoint).winner?.implementation?.()).toBe('two');
});

test('each process lists what the other implements, until that window is gone', async () => {
  const { main, openWindow } = createJoinedKernels([frame, contributor('vorn.a', [{ id: 'one' }])]);
  await main.activate();
  // The manifest alone is not enough to be listed: no window has implemented the contribution yet.
  expect(main.extensions.list(panelPoint)).toEqual([]);
  const window = await openWindow('w1');
  window.sdkFor('vorn.a').extensions.implement(panelPoint, 'one', () => 'view');
  // The main process learns of the implementation by message, so the messages have to arrive
  // before it is asked.
  await window.flush();
  const [listed] = main.extensions.list(panelPoint);
  expect(listed).toMatchObject({ key: 'vorn.a/one', implementedRemotely: true, metadata: { title: 'Panel' } });
  // The function itself stays in the window; the main process only knows that there is one.
  expect(listed).not.toHaveProperty('implementation');
  // The source is `window:` followed by the id given to `openWindow`.
  main.extensions.clearRemoteImplementations('window:w1');
  expect(main.extensions.list(panelPoint)).toEqual([]);
  expect(() => main.sdkFor('vorn.a').extensions.implement(panelPoint, 'one', () => 'view')).toThrow(
    'Implementations for "vorn.frame/panel" belong in the renderer process.',
  );
});

test('a contribution added at run time can be changed and taken back', async () => {
  const { main } = createJoinedKernels([frame, contributor('vorn.a', [])]);
  await main.activate();
  const { extensions } = main.sdkFor('vorn.a');
  const added = extensions.add(panelPoint, { id: 'late', title: 'Late', tip: 'New' });
  // An id may be used once per plugin and point, and a second `add` throws at once instead of
  // replacing the first.
  expect(() => extensions.add(panelPoint, { id: 'late' })).toThrow('"vorn.a/late" already contributes to');
  // A field set to `undefined` is taken out of the metadata, not kept as an empty entry.
  added.update({ title: 'Later', tip: undefined, priority: 3 });
  expect(main.extensions.all(panelPoint)).toMatchObject([{ id: 'late', priority: 3, metadata: { title: 'Later' } }]);
  expect(main.extensions.all(panelPoint)[0]?.metadata).not.toHaveProperty('tip');
  await added.remove();
  expect(main.extensions.all(panelPoint)).toEqual([]);
});

test('points of plugins that are not there take contributions quietly', async () => {
  // `vorn.frame` is absent here, so nobody declares the panel point.
  const { main } = createJoinedKernels([contributor('vorn.a', [])]);
  await main.activate();
  const { extensions } = main.sdkFor('vorn.a');
  // None of these calls may throw, not even `implement` in the main process, which is refused when
  // the point is there. The last call takes the implementation back at once.
  extensions.add(panelPoint, { id: 'x' }).update({ title: 'Y' });
  await extensions.implement(panelPoint, 'x', () => 'x')();
  expect(extensions.list(panelPoint)).toEqual([]);
  // The kernel's own points are always known, so an unknown id under `kernel` is an error and not
  // an absent plugin.
  const unknown = defineExtensionPoint({ id: 'kernel/unknown', kind: 'additive' });
  expect(() => extensions.add(unknown, { id: 'x' })).toThrow('Unknown extension point "kernel/unknown".');
});

/**
 * The timer starts when the handler is called, not when the table is built, so it runs on the fake
 * clock.
 */
const later = (answer: 'proceed', milliseconds: number) => () =>
  new Promise<typeof answer>((resolve) => setTimeout(() => resolve(answer), milliseconds));
const fails = () => {
  throw new Error('broken');
};

// Each row gives a name, the point, the handlers in order and the outcome. Questions are gathered
// in that order, a rejection outweighs them, and a failure rejects only where the point fails
// closed. With a limit of 2000 ms, an answer after 1900 ms counts and one after 2100 ms is a
// failure.
test.each<[string, typeof deletePoint, DecisionHandler[], object]>([
  ['nobody answers', deletePoint, [], { outcome: 'proceed' }],
  [
    'some ask',
    deletePoint,
    [() => ({ ask: 'Unsaved.' }), () => 'proceed', () => ({ ask: 'Open elsewhere.' })],
    { outcome: 'ask', reasons: ['Unsaved.', 'Open elsewhere.'] },
  ],
  [
    'one rejects',
    deletePoint,
    [() => ({ ask: 'Unsaved.' }), () => ({ reject: 'In use.' }), fails],
    { outcome: 'reject', reason: 'In use.' },
  ],
  [
    'an answer after the time',
    deletePoint,
    [later('proceed', 2100)],
    { outcome: 'reject', reason: 'Decision handler "vorn.a/0" failed.' },
  ],
  ['an answer in time', deletePoint, [later('proceed', 1900)], { outcome: 'proceed' }],
  ['a failure where that counts as no objection', openPoint, [fails], { outcome: 'proceed' }],
  [
    'an answer that is none',
    deletePoint,
    [() => undefined as unknown as 'proceed'],
    { outcome: 'reject', reason: 'Decision handler "vorn.a/0" failed.' },
  ],
])('a decision when %s', async (_name, point, handlers, outcome) => {
  const { main } = createJoinedKernels([frame, contributor('vorn.a', [])]);
  await main.activate();
  // The index becomes the id, which is why the first handler is named `vorn.a/0` in the reasons.
  handlers.forEach((handler, index) => main.sdkFor('vorn.a').extensions.add(point, { id: String(index) }, handler));
  // Not awaited yet: under fake timers a slow handler would never settle until the next line moves
  // the clock.
  const decided = main.sdkFor('vorn.frame').extensions.decide(point, { path: '/a' });
  await vi.runAllTimersAsync();
  expect(await decided).toEqual(outcome);
  await expect(main.sdkFor('vorn.a').extensions.decide(point, { path: '/a' })).rejects.toThrow(
    `Only the owner of "${point.id}" can run its decisions.`,
  );
});
