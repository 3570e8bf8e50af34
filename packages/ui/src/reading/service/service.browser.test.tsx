/*
 * Runs ReadingService with its own FocusController against a fake program, in a browser because
 * the tests wait for animation frames. start() builds the service and keeps the two listeners that
 * it registers, so that a test can move the active place or close the take-over by hand. What the
 * service tells the program lands in the shared events list, and the tests compare both its
 * content and its order.
 */
import { beforeEach, expect, test } from 'vitest';
import type { ReadingProgram } from './ReadingService';
import { ReadingService } from './ReadingService';
import type { FocusSource } from './types';

const events: unknown[] = [];
/**
 * Makes a recorder: tell('exited')('escape') pushes ['exited', 'escape'].
 */
const tell =
  (name: string) =>
  (...details: unknown[]) =>
    void events.push([name, ...details]);
beforeEach(() => void events.splice(0));

/**
 * Resolves in the second animation frame from now, so that work put off to the next frame has run
 * before a test looks.
 */
const nextFrame = () => new Promise((resolve) => requestAnimationFrame(() => requestAnimationFrame(resolve)));

/**
 * The changes are spread last, so they replace the defaults of the program. The source comes back
 * unregistered: toggle() finds it after focus.register(), while enter() takes it directly.
 */
function start(changes: Partial<ReadingProgram> = {}) {
  let place: ReturnType<ReadingProgram['activePlace']> = { workSessionId: 's', paneId: 'p' };
  let onPlaceChange = () => {};
  let takeoverClosed = () => {};
  const reading = new ReadingService({
    reports: {
      entered: async () => {},
      entryFailed: tell('failed'),
      exited: (_session: unknown, reason: string) => tell('exited')(reason),
    } as unknown as ReadingProgram['reports'],
    preferences: {} as ReadingProgram['preferences'],
    activePlace: () => place,
    onPlaceChange(listener) {
      onPlaceChange = listener;
      return () => {};
    },
    isSecondaryWindow: () => false,
    openTakeover: async () => {},
    closeTakeover: async () => {},
    onTakeoverClosed(listener) {
      takeoverClosed = listener;
      return () => {};
    },
    setAvailable: tell('available'),
    ...changes,
  });
  const source: FocusSource = {
    workSessionId: 's',
    paneId: 'p',
    kind: 'plan',
    available: () => true,
    targetNearMiddle: () => ({ kind: 'plan', block: 2 }),
    reveal: ({ block }) => tell('reveal')(block),
    entryContext: () => ({ blockCount: 3, streaming: false }),
  };
  const goTo = (next: typeof place) => {
    // The place changes first, because the service's listener asks activePlace() while it runs.
    place = next;
    onPlaceChange();
  };
  return { reading, source, goTo, closeTakeover: () => takeoverClosed() };
}

// The visit begins at block 2, the answer of targetNearMiddle, and focusedBlock moves it to 4,
// which is what gets revealed. The second exit and the second release add no event.
test('the first reason counts, and the pane goes to the paragraph that was read last', async () => {
  const { reading, source } = start();
  reading.focus.register(source);
  await reading.toggle();
  const release = reading.focus.hold(reading.focus.session!.id);
  reading.focus.focusedBlock({ kind: 'plan', block: 4 });
  await reading.focus.exit('escape');
  await reading.focus.exit('exit-button');
  release();
  release();
  await nextFrame();
  expect(events).toEqual([
    ['available', true],
    ['exited', 'escape'],
    ['reveal', 4],
  ]);
});

test('a view that is drawn anew keeps the visit open', async () => {
  const { reading, source } = start();
  await reading.enter(source, { kind: 'plan', block: 0 }, 'rail', { blockCount: 1, streaming: false });
  const { id } = reading.focus.session!;
  const release = reading.focus.hold(id);
  release();
  const releaseAgain = reading.focus.hold(id);
  await nextFrame();
  expect(reading.focus.session?.id).toBe(id);
  releaseAgain();
  await nextFrame();
  expect(reading.focus.session).toBeNull();
});

// In both cases activeSource becomes undefined, so availability turns false. A 'reveal' in the
// list would mean that the pane was scrolled.
test.each([
  ['session-switched', { workSessionId: 'other', paneId: 'p' }],
  ['session-switched', undefined],
])('who goes elsewhere leaves Focus, and the pane stays where it is: %s', async (reason, place) => {
  const { reading, source, goTo } = start();
  reading.focus.register(source);
  await reading.toggle();
  goTo(place);
  await nextFrame();
  expect(events).toEqual([
    ['available', true],
    ['available', false],
    ['exited', reason],
  ]);
});

// Before an action #actedAt is -3000, so at least 3000 ms seem to have passed and the first move
// keeps the visit. noteAction() sets it to the present, which puts the second move inside the 3000
// ms.
test('a pane that the person opens ends the visit, one that the agent opens does not', async () => {
  const { reading, source, goTo } = start();
  reading.focus.register(source);
  await reading.toggle();
  goTo({ workSessionId: 's', paneId: 'by the agent' });
  await nextFrame();
  expect(reading.focus.session).not.toBeNull();
  reading.noteAction();
  goTo({ workSessionId: 's', paneId: 'by the person' });
  await nextFrame();
  expect(reading.focus.session).toBeNull();
});

test('a visit whose view could not be shown ends with the take-over, so that the next try begins one', async () => {
  const { reading, source, closeTakeover } = start();
  reading.focus.register(source);
  await reading.toggle();
  closeTakeover();
  expect(reading.focus.session).toBeNull();
});

test('a take-over that fails gives the visit up', async () => {
  const { reading, source } = start({ openTakeover: () => Promise.reject(new Error('No frame')) });
  reading.focus.register(source);
  await expect(reading.toggle()).rejects.toThrow('No frame');
  expect(reading.focus.session).toBeNull();
  // This would not call openTakeover if the failed visit were still open, because toggle() would
  // leave that visit instead.
  await expect(reading.toggle()).rejects.toThrow('No frame');
});

test('without anything to read the command says why', async () => {
  const { reading, source } = start();
  await reading.toggle();
  reading.focus.register({ ...source, available: () => false });
  await reading.toggle();
  const inOtherWindow = start({ isSecondaryWindow: () => true });
  await inOtherWindow.reading.toggle();
  expect(events).toEqual([
    ['failed', 'unavailable'],
    ['failed', 'no-content'],
    ['failed', 'secondary-window'],
  ]);
});
