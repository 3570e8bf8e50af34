/*
 * Drives the queue controller through a whole hand-over against a fake main process held in
 * memory. A prompt given to the adapter passes through the shared lock to the fake `enqueue`,
 * which changes the view and tells the controller, and the tests then compare the transcript with
 * the queue. `isWorking` decides both where the controller shows a prompt at first and what the
 * fake does with it. Much of this runs in promises, so tests let it settle before they look at
 * what reached the main process.
 */
import type { AppendMessage } from '@assistant-ui/react';
import { KernelError } from '@vorn/kernel';
import type { PromptQueueView } from '@vorn/plugin-chat/contracts';
import { afterEach, beforeEach, expect, it, vi } from 'vitest';
import { contentTextOf } from '../state/contentText';
import { createQueueAdapter, movedIds, type QueueAdapterOptions } from './createQueueAdapter';
import { Prompts } from './Prompts';

const message = (text: string, fields: Partial<AppendMessage> = {}) =>
  ({ role: 'user', content: [{ type: 'text', text }], attachments: [], ...fields }) as unknown as AppendMessage;

/**
 * A timer fires only after the pending promise callbacks have run, so a chain of resolved promises
 * is finished by then. Work that waits for a promise still held open by the test is not.
 */
const settle = () => new Promise((resolve) => setTimeout(resolve, 0));

/** Node.js 20 has none of the locks that all windows share. */
let lastTurn: Promise<unknown>;
/**
 * Stands in for the lock: a turn starts when the one before has settled, and it lasts until the
 * promise of its work settles. The name is ignored, so all requests form one line.
 */
const request = (_name: string, work: () => Promise<unknown>) => {
  const turn = lastTurn.then(work);
  // The caller still gets the rejection through `turn`; only the line forgets it, or one failed
  // prompt would reject every later turn without running it.
  lastTurn = turn.catch(() => {});
  return turn;
};

/**
 * Each pane has its own prompts and its own main process, so two panes share nothing but the lock.
 * `options` are spread last and replace the defaults.
 */
function createPane(options: Partial<QueueAdapterOptions> = {}) {
  const view: PromptQueueView = { items: [], paused: false, editing: null, sending: false };
  let queues: Record<string, PromptQueueView> = { chat: view };
  let follow = () => {};
  // Builds a new view each time because the controller compares views by identity. Fields not
  // named fall back to the empty view: `list([])` after a sent prompt therefore also clears
  // `sent`.
  const show = (change: Partial<PromptQueueView>) => {
    queues = { chat: { ...view, ...change } };
    // Has to come after the new view is in place, since the controller reads the state again as
    // soon as it is told.
    follow();
  };
  const list = (items: PromptQueueView['items']) => show({ items });
  // An object, so that a test can switch it after the pane has been built and both readers see the
  // change.
  const isWorking = { value: false };
  /** Keeps what has to wait, and sends the rest, as the main process does. */
  const enqueue = vi.fn(async ({ id, prompt: { text } }: { id: string; prompt: { text: string } }) => {
    const item = { id, prompt: text, text };
    // Spreading the current view keeps `sent` and the earlier items: with "first" sent, queueing
    // "second" gives one item and leaves "first" as the sent one.
    if (isWorking.value) show({ ...queues.chat, items: [...(queues.chat?.items ?? []), item] });
    else show({ sent: { ...item, messageId: 'msg', sentAt: 0 } });
  });
  const [remove, steer, commitEdit] = [vi.fn(async () => {}), vi.fn(async () => {}), vi.fn(async () => {})];
  let giveBack = () => {};
  // The executor runs at once, so `giveBack` is the real resolver before `stopped` can be called.
  // The pane has one such promise for all its prompts.
  const returned = new Promise<void>((resolve) => (giveBack = resolve));
  const methods = { enqueue, remove, steer, commitEdit, stopped: async () => giveBack() };
  const main = {
    getState: () => ({ queues }),
    subscribe: (listener: () => void) => ((follow = listener), () => {}),
    methods,
  };
  // With `isRunning` false, only `isWorking` can make the chat look busy.
  const driver = { openChat: async () => 'chat', isRunning: () => false, newestTime: () => 0 };
  const prompts = new Prompts();
  const givenBack = vi.fn();
  const onError = vi.fn();
  const queue = createQueueAdapter({
    queue: () => main as never,
    chatId: () => 'chat',
    chatWorking: () => isWorking.value,
    choices: () => ({ getSystem: () => undefined }),
    prompts,
    keepSent: (kept) => ({
      handOver: (take) => take('words'),
      showIn: () => {},
      returned,
      giveBack: () => givenBack(kept),
      drop: () => {},
    }),
    onError,
    ...options,
  });
  queue.setDriver(driver);
  // Connects `follow` to the controller. Without it no change of the fake view would move a prompt
  // out of the transcript.
  queue.subscribe(() => {});
  const shown = () => {
    queue.getSnapshot();
    return queue.adapter.items.map(({ prompt }) => prompt);
  };
  const inTranscript = () =>
    prompts
      .getAll()
      .filter(({ isWaiting }) => !isWaiting)
      .map((prompt) => contentTextOf(prompt.message.content));
  return { queue, methods, givenBack, isWorking, onError, shown, inTranscript, list };
}

let pane: ReturnType<typeof createPane>;
beforeEach(() => {
  // A test may end with a turn still open, which would hold up the prompts of every later test.
  lastTurn = Promise.resolve();
  vi.stubGlobal('navigator', { locks: { request, query: async () => ({}) } });
  pane = createPane();
});
afterEach(() => void vi.unstubAllGlobals());

it('shows a prompt in the transcript while the chat is free, and in the queue while the agent works', async () => {
  pane.queue.adapter.enqueue(message('first'));
  expect([pane.inTranscript(), pane.shown()]).toEqual([['first'], []]);
  await settle();
  expect(pane.methods.enqueue).toHaveBeenCalledOnce();
  expect([pane.inTranscript(), pane.shown()]).toEqual([['first'], []]);

  pane.isWorking.value = true;
  // The message carries no `steer: true`, so the adapter takes this as an ordinary prompt although
  // the kit asked to steer.
  pane.queue.adapter.steer(message('second'));
  expect(pane.shown()).toEqual(['second']);
  await settle();
  expect([pane.inTranscript(), pane.shown()]).toEqual([['first'], ['second']]);
  expect(pane.methods.enqueue).toHaveBeenLastCalledWith(expect.not.objectContaining({ steer: true }));
});

it('keeps a prompt in the transcript whose turn ended before the chat had loaded, and lets the next one out', async () => {
  pane.queue.adapter.enqueue(message('first'));
  await settle();
  // The prompt has its message name by now but is neither listed nor `sent`, so the controller
  // ends it instead of removing it. An ended prompt no longer counts when the next one asks
  // whether the chat is free.
  pane.list([]);
  expect(pane.inTranscript()).toEqual(['first']);

  // So quick that this window hears of the end alone.
  pane.methods.enqueue.mockResolvedValueOnce(undefined);
  pane.queue.adapter.enqueue(message('second'));
  await settle();
  expect([pane.inTranscript(), pane.shown()]).toEqual([['first', 'second'], []]);
});

it('lets no prompt overtake one that is still being sent', async () => {
  let arrive = () => {};
  // Holds the first call open. Its prompt is not over, so the second one counts as waiting
  // although the agent is free.
  pane.methods.enqueue.mockReturnValueOnce(new Promise<void>((resolve) => (arrive = resolve)));
  pane.queue.adapter.enqueue(message('first'));
  pane.queue.adapter.enqueue(message('second'));
  await settle();
  expect([pane.inTranscript(), pane.shown()]).toEqual([['first'], ['second']]);
  expect(pane.methods.enqueue).toHaveBeenCalledOnce();
  arrive();
  await settle();
  expect(pane.methods.enqueue).toHaveBeenCalledTimes(2);
});

it('readies the model of a prompt before it is queued, and keeps the order meanwhile', async () => {
  let load = () => {};
  const isLoaded = new Promise<void>((resolve) => (load = resolve));
  // Each call of `choices` takes the next entry: the first gets the local model, later ones get
  // undefined and so have nothing to ready.
  const models = [{ providerID: 'local', modelID: 'large' }, undefined].values();
  const prepareModel = vi.fn(() => isLoaded);
  pane = createPane({ choices: () => ({ getSystem: () => undefined, model: models.next().value, prepareModel }) });
  pane.isWorking.value = true;
  pane.queue.adapter.enqueue(message('for the local model'));
  pane.queue.adapter.enqueue(message('for another'));
  await settle();
  expect(pane.shown()).toEqual(['for the local model', 'for another']);
  expect(pane.methods.enqueue).not.toHaveBeenCalled();
  load();
  await settle();
  expect(prepareModel).toHaveBeenCalledExactlyOnceWith({ providerID: 'local', modelID: 'large' });
  expect(pane.methods.enqueue.mock.calls.map(([{ prompt }]) => prompt.text)).toEqual([
    'for the local model',
    'for another',
  ]);
});

it.each([
  ['is ready late', false, ['first', 'second', 'third']],
  ['is removed before it is ready', true, ['second']],
])('two windows send in the order of the person when the first prompt %s', async (_when, isRemoved, order) => {
  let load = () => {};
  const isLoaded = new Promise<undefined>((resolve) => (load = () => resolve(undefined)));
  const sent: string[] = [];
  // The slow window gets a promise as its system text and the quick one gets undefined. Both write
  // to the same `sent` list, which shows the order across windows.
  const [slow, quick] = [isLoaded, undefined].map((system) => {
    const { queue, methods, isWorking } = createPane({ choices: () => ({ getSystem: () => system }) });
    isWorking.value = true;
    methods.enqueue.mockImplementation(async ({ prompt }) => void sent.push(prompt.text));
    return queue;
  });
  slow?.adapter.enqueue(message('first'));
  // Lets the first prompt take its place in the line before the other window writes, so that the
  // order of asking is the order of writing.
  await settle();
  quick?.adapter.enqueue(message('second'));
  await settle();
  slow?.adapter.enqueue(message('third'));
  await settle();
  expect(sent).toEqual([]);
  // On removal `load` is never called. "third" waits for the same promise as "first", which is why
  // only "second" is expected.
  if (isRemoved) slow?.adapter.remove(slow.adapter.items[0]?.id ?? '');
  else load();
  await settle();
  expect(sent).toEqual(order);
});

it('a prompt that is back in its composer before it is ready does not go to the agent', async () => {
  let load = () => {};
  const prepareModel = () => new Promise<void>((resolve) => (load = resolve));
  const model = { providerID: 'local', modelID: 'large' };
  pane = createPane({ choices: () => ({ getSystem: () => undefined, model, prepareModel }) });
  pane.queue.adapter.enqueue(message('wait'));
  // `load` is the real resolver only once `prepareModel` has been called, so the hand-over must
  // get that far first.
  await settle();
  pane.queue.adapter.__internal_notifyCancelled?.();
  await settle();
  load();
  await settle();
  expect([pane.inTranscript(), pane.methods.enqueue.mock.calls]).toEqual([[], []]);
});

it('a prompt that was deleted with its session while it was on its way is not told of as a failure', async () => {
  const onNotQueued = vi.fn();
  pane = createPane({ onNotQueued });
  // The code makes the difference: this error drops the prompt silently, while the plain "full"
  // error in a later test is reported and gives the prompt back.
  pane.methods.enqueue.mockRejectedValueOnce(new KernelError('NOT_FOUND', 'The prompt is in its composer again.'));
  pane.queue.adapter.enqueue(message('gone'));
  await settle();
  expect([pane.inTranscript(), onNotQueued.mock.calls]).toEqual([[], []]);
});

it('a prompt that the agent refuses goes from the transcript into the queue, with the reason', async () => {
  const onNotSent = vi.fn();
  pane = createPane({ onNotSent });
  pane.queue.adapter.enqueue(message('lost?'));
  await settle();
  const id = pane.methods.enqueue.mock.lastCall![0].id;
  // The same id now stands among the items, so the controller takes the prompt out of the
  // transcript. It reports the failure because the prompt was not waiting; one that was already
  // shown in the queue would move over silently.
  pane.list([{ id, prompt: 'lost?', text: 'lost?', failure: 'refused' }]);
  expect([pane.inTranscript(), pane.shown()]).toEqual([[], ['lost?']]);
  expect(onNotSent).toHaveBeenCalledExactlyOnceWith('refused');
});

it('queues a prompt whose model cannot be had, marked as failed', async () => {
  const prepareModel = () => Promise.reject(new Error('no memory'));
  const model = { providerID: 'local', modelID: 'large' };
  pane = createPane({ choices: () => ({ getSystem: () => undefined, model, prepareModel }) });
  pane.queue.adapter.enqueue(message('lost?'));
  await settle();
  // The prompt is still handed over, with the reason beside it, so that it is kept in the queue
  // and not lost.
  const failed = { failed: true, failure: 'no memory' };
  expect(pane.methods.enqueue).toHaveBeenCalledWith(expect.objectContaining(failed));
});

it('leaves a prompt in the queue that is to be sent now, while its model cannot be had', async () => {
  const prepareModel = vi.fn(async () => {}).mockRejectedValueOnce(new Error('switched off'));
  const onNotSent = vi.fn();
  pane = createPane({ choices: () => ({ getSystem: () => undefined, prepareModel }), onNotSent });
  // The model comes from the item itself, as `choices` names none here. Its `aiProviderId` and
  // `modelId` reach `prepareModel` as `providerID` and `modelID`.
  pane.list([{ id: 'a', prompt: 'a', text: 'a', model: { aiProviderId: 'local', modelId: 'large' } }]);
  const sendNow = async () => {
    // The lane is looked at first, so `insertAfter` has no effect on a prompt that is to be sent
    // now.
    pane.queue.adapter.move('a', { lane: 'steer', insertAfter: null });
    await settle();
  };
  await sendNow();
  expect([onNotSent.mock.calls, pane.methods.steer.mock.calls]).toEqual([[['switched off']], []]);
  await sendNow();
  expect(prepareModel).toHaveBeenLastCalledWith({ providerID: 'local', modelID: 'large' });
  expect(pane.methods.steer).toHaveBeenCalledOnce();
});

it('gives back what the queue would not have', async () => {
  const onNotQueued = vi.fn();
  pane = createPane({ onNotQueued });
  pane.isWorking.value = true;
  pane.methods.enqueue.mockRejectedValueOnce(new Error('full'));
  const prompt = message('precious');
  pane.queue.adapter.enqueue(prompt);
  await settle();
  expect(pane.givenBack).toHaveBeenCalledWith(prompt);
  expect(onNotQueued).toHaveBeenCalledOnce();
  expect(pane.shown()).toEqual([]);
});

it('never sends what was removed before the main process had it', async () => {
  pane.isWorking.value = true;
  pane.queue.adapter.enqueue(message('oops'));
  // Runs in the same tick as `enqueue`, before the hand-over has reached the main process.
  pane.queue.adapter.remove(pane.queue.adapter.items[0]?.id ?? '');
  expect(pane.shown()).toEqual([]);
  await settle();
  expect(pane.methods.enqueue).not.toHaveBeenCalled();
});

it('code keeps its indentation when it is edited in the queue', async () => {
  pane.isWorking.value = true;
  pane.queue.adapter.enqueue(message('    start()'));
  await settle();
  // `commitEdit` searches only what the main process has listed, as of the last refresh. Settling
  // gets the prompt listed, and reading `adapter` here refreshes the view; otherwise the answer
  // would be false.
  const id = pane.queue.adapter.items[0]?.id ?? '';
  expect(pane.queue.commitEdit(id, '\n    start()\n    stop()\n')).toBe(true);
  await settle();
  // The empty lines at both ends go, but the four spaces before `start()` stay, which a plain trim
  // would have removed.
  const text = expect.objectContaining({ text: '    start()\n    stop()' });
  expect(pane.methods.commitEdit).toHaveBeenCalledWith({ chatId: 'chat', id, text });
});

// Without "c" the others are a and b. Null means the front, after "a" and before "b" both give
// index 1, no anchor means the end, and an unknown anchor gives undefined, so that no reorder is
// sent.
it.each([
  [{ insertAfter: null }, ['c', 'a', 'b']],
  [{ insertAfter: 'a' }, ['a', 'c', 'b']],
  [{ insertBefore: 'b' }, ['a', 'c', 'b']],
  [{}, ['a', 'b', 'c']],
  [{ insertAfter: 'gone' }, undefined],
])('moves the last of three by %o', (placement, ids) => {
  expect(movedIds(['a', 'b', 'c'], 'c', placement)).toEqual(ids);
});
