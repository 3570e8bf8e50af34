/*
 * Drives the prompt queue of one chat through the plugin's own methods, from the moment a prompt
 * is enqueued until the chat receives it, is stopped or is started anew. The helper `start` builds
 * a chat `c`, records what reaches it, and lets a test change the chat's status and the answers of
 * its server. Time stands still unless a test moves it, so a waiting prompt leaves through a
 * status change, a method call or an explicit step of the clock. Restarts are played by calling
 * `start` again with the same `saved` object, which takes the place of the disk. The last of the
 * storage tests uses `KeptFiles` directly, with a real temporary folder.
 */
import { mkdtempSync, readdirSync, rmSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { createAgentId } from '@vorn/agent-client';
import { KernelError } from '@vorn/kernel';
import type { ChatActivity, ChatPrompt } from '@vorn/plugin-core/contracts';
import { afterEach, beforeEach, expect, onTestFinished, test, vi } from 'vitest';
import { draftsObject, promptQueuesObject, type QueuedPrompt } from '../../contracts';
import { chatRecord, type SavedStores, startChatMain } from '../testing/startChatMain';
import { KeptFiles } from './KeptFiles';

// With a real clock the 15-second start timer of the queue would make these tests slow, and equal
// creation times would be a matter of luck.
beforeEach(() => void vi.useFakeTimers());
afterEach(() => void vi.useRealTimers());

/**
 * The single text part repeats `text`, so a prompt made here shows up in `sent` under the same
 * string that the test wrote.
 */
const words = (text: string): QueuedPrompt => ({ text, textParts: [{ type: 'text', text }], attachmentParts: [] });

/** The queues beside a chat `c` whose activity the test governs. */
async function start(
  status: ChatActivity['status'] = 'busy',
  saved: SavedStores = {},
  hasMessage = false,
  storageFolder = '',
) {
  // Holds attempts, not successes: the push comes before `server.send()` is awaited, so a prompt
  // that is refused and tried again stands here twice.
  const sent: string[] = [];
  const prompts: ChatPrompt[] = [];
  // The chat methods below look up these functions on the object at each call. A test can
  // therefore replace one of them after `start` has returned.
  const server = { send: async () => {}, abort: async () => {}, hasMessage: async () => hasMessage };
  const { get, setChats, chats, kernel } = await startChatMain({
    saved,
    storageFolder,
    chats: [chatRecord('c', { status })],
    chatMethods: {
      prompt: async (prompt: ChatPrompt) => {
        prompts.push(prompt);
        sent.push(prompt.parts.map((part) => (part.type === 'text' ? part.text : part.url)).join('+'));
        await server.send();
      },
      abort: () => server.abort(),
      hasMessage: () => server.hasMessage(),
    },
  });
  const queues = get(promptQueuesObject);
  // Zero milliseconds let pending promises run without moving the clock, so the start timer of a
  // prompt just sent keeps running.
  const settle = () => vi.advanceTimersByTimeAsync(0);
  return {
    kernel,
    setChats,
    chats,
    sent,
    prompts,
    server,
    methods: queues.methods,
    drafts: get(draftsObject),
    // The id of a prompt is its text. All get the same creation time on the halted clock, and they
    // still keep their order, because the queue inserts behind the last entry whose time is less
    // than or equal to the new one.
    queue: async (...texts: string[]) => {
      for (const text of texts) await queues.methods.enqueue({ chatId: 'c', id: text, prompt: words(text) });
      await settle();
    },
    view: () => queues.lookup('c'),
    // A prompt that is being sent is hidden from the items, so it is missing here even before the
    // chat has answered.
    waiting: () => queues.lookup('c')?.items.map(({ id }) => id) ?? [],
    status: async (next: ChatActivity['status']) => {
      setChats(chatRecord('c', { status: next }));
      await settle();
    },
    settle,
  };
}

const chatId = 'c';

test('queued prompts leave one at a time, each after the chat worked on the one before', async () => {
  const { queue, status, sent, waiting } = await start();
  // The chat is busy, so `#canSend` is false and all three are only stored.
  await queue('one', 'two', 'three');
  expect(sent).toEqual([]);
  await status('idle');
  expect([sent, waiting()]).toEqual([['one'], ['two', 'three']]);
  // `retry` counts as working. It ends the start timer of `one`; without this step the next `idle`
  // would be no change, and `two` would wait for the 15 seconds to pass.
  await status('retry');
  await status('idle');
  expect(sent).toEqual(['one', 'two']);
});

test('a prompt comes after what its chat holds, also when the clock was set back', async () => {
  const { prompts, setChats, queue, view } = await start('idle');
  // One hour ahead of the halted clock, as if that had been set back. The queue takes the later of
  // now and the chat's time plus one, so `sentAt` must end up above this value.
  const updatedAt = Date.now() + 3_600_000;
  setChats({ ...chatRecord('c'), updatedAt });
  await queue('one');
  // Message ids are compared as strings here: one made from a later time has to sort behind one
  // made from the chat's own time.
  expect((prompts[0]?.messageId ?? '') > createAgentId('msg', updatedAt)).toBe(true);
  expect(view()?.sent?.sentAt).toBeGreaterThan(updatedAt);
});

test('a prompt leaves only once the worktree of its session is there, which somebody may have deleted', async () => {
  const steps: string[] = [];
  const { get } = await startChatMain({
    chats: [{ ...chatRecord('c'), workSessionId: 's' }],
    chatMethods: { prompt: () => void steps.push('sent') },
    sessionMethods: {
      // `push` answers the new length, 1, so the step is recorded and `restored` is true in one
      // expression.
      restoreCopy: async ({ id }: { id: string }) => ({ restored: steps.push(`restored ${id}`) > 0 }),
    },
  });
  await get(promptQueuesObject).methods.enqueue({ chatId, id: 'one', prompt: words('Hi') });
  await vi.advanceTimersByTimeAsync(0);
  expect(steps).toEqual(['restored s', 'sent']);
});

test('a large file that came in pieces goes out whole with its prompt, and once', async () => {
  const { methods, prompts, settle } = await start('idle');
  // The pieces are joined in the order in which they come, which gives
  // `data:text/plain;base64,aGk=`. The prompt itself only carries the name `brought:f`.
  for (const piece of ['data:text/plain', ';base64,', 'aGk=']) await methods.bringFile({ fileId: 'f', piece });
  const file = { type: 'file' as const, mime: 'text/plain', url: 'brought:f' };
  const prompt = { ...words('see'), attachmentParts: [file] };
  await methods.enqueue({ chatId: 'c', id: 'one', prompt });
  await settle();
  // `putInto` has replaced the name and forgotten the pieces. That is why the same prompt under
  // the id `two` is refused next.
  expect(prompts[0]?.parts.at(-1)).toEqual({ ...file, url: 'data:text/plain;base64,aGk=' });
  // `NOT_FOUND` would say that nobody wants the prompt any more.
  await expect(methods.enqueue({ chatId: 'c', id: 'two', prompt })).rejects.toMatchObject({
    code: 'BUSINESS',
    message: expect.stringContaining('lost on its way'),
  });
});

test('a chat that never reports work gets the next prompt after 15 seconds', async () => {
  const { queue, sent, view } = await start('idle');
  await queue('one', 'two');
  // One millisecond before the limit the start timer still runs, so `sending` is true although the
  // chat has long taken the prompt.
  await vi.advanceTimersByTimeAsync(14_999);
  expect([sent, view()?.sending]).toEqual([['one'], true]);
  await vi.advanceTimersByTimeAsync(1);
  expect(sent).toEqual(['one', 'two']);
  // Now the timer of `two` runs out as well. With no entry, no timer and no work left, the `sent`
  // item is dropped and there is nothing to show.
  await vi.advanceTimersByTimeAsync(15_000);
  expect(view()).toBeNull();
});

test.each([
  ['before', true],
  ['after', false],
])('a steered prompt overtakes the others when the turn ends %s the stop is answered', async (_when, endsFirst) => {
  const { queue, methods, status, sent, server, settle } = await start();
  let answer = () => {};
  // The stop stays unanswered until the test calls `answer`, which keeps the queue in its
  // `cancelling` phase for as long as the case needs.
  server.abort = () => new Promise((resolve) => (answer = resolve));
  await queue('one', 'two', 'three');
  await methods.steer({ chatId, id: 'three' });
  // Idle during `cancelling` sends nothing, as `#canSend` wants the idle phase too. The answer
  // then settles the queue and `three` leaves. In the other case the answer comes first, the steer
  // target is kept, and the later `idle` sends it.
  if (endsFirst) await status('idle');
  answer();
  await settle();
  if (!endsFirst) await status('idle');
  expect(sent).toEqual(['three']);
});

test('a prompt steered past one that never started goes first all the same', async () => {
  const { queue, methods, sent } = await start('idle');
  await queue('one', 'two', 'three');
  // `one` has gone out but the chat never showed work, so its timer still blocks the queue.
  // `three` is remembered as the steer target and takes the turn of `two` when the timer ends.
  await methods.steer({ chatId, id: 'three' });
  await vi.advanceTimersByTimeAsync(15_000);
  expect(sent).toEqual(['one', 'three']);
});

test('a turn that cannot be stopped leaves the steered prompt in its paused queue', async () => {
  const { queue, methods, status, sent, server, waiting, view } = await start();
  // A rejected abort clears the steer target and pauses the queue. So the `idle` that follows
  // finds neither a target nor a first prompt that may leave.
  server.abort = () => Promise.reject(new Error('gone'));
  await queue('one', 'two');
  await methods.steer({ chatId, id: 'two' });
  await status('idle');
  expect([sent, waiting(), view()?.paused]).toEqual([[], ['one', 'two'], true]);
});

test('a prompt that cannot be sent comes back to its place and waits for the person', async () => {
  const { queue, methods, status, sent, server, waiting, view } = await start();
  // The refusal leads to `#takeBack`: the entry was only hidden and not removed, so it reappears
  // at its old index, ahead of `two`.
  server.send = () => Promise.reject(new Error('refused'));
  await queue('one', 'two');
  await status('idle');
  expect([waiting(), view()]).toMatchObject([['one', 'two'], { paused: true, sending: false }]);
  expect(view()?.sent).toBeUndefined();
  server.send = async () => {};
  await methods.resume({ chatId });
  // Two attempts of the same prompt. `two` has to wait, since the second attempt has started a new
  // timer.
  expect(sent).toEqual(['one', 'one']);
});

test('a prompt whose agent was removed goes to another one only when the person sends it there', async () => {
  const { methods, prompts, server, settle, waiting } = await start('idle');
  // The prompt is recorded before this runs, so the last one in `prompts` is the one being judged.
  server.send = async () => {
    if (prompts.at(-1)?.agent === 'writer') throw new KernelError('NOT_FOUND', 'There is no agent called writer.');
  };
  const tried = () => prompts.map(({ agent }) => agent);
  await methods.enqueue({ chatId, id: 'one', prompt: { ...words('one'), agent: 'writer' } });
  await settle();
  // Resuming tries the prompt's own agent once more and fails again: the queue does not pick a
  // substitute.
  await methods.resume({ chatId });
  await settle();
  expect([waiting(), tried()]).toEqual([['one'], ['writer', 'writer']]);
  // The other agent belongs to this attempt only. Had it failed too, `#takeBack` would have
  // cleared it.
  await methods.steer({ chatId, id: 'one', agent: 'plan' });
  await settle();
  expect([waiting(), tried().at(-1)]).toEqual([[], 'plan']);
});

test('a prompt that has left is told of until its turn is over', async () => {
  const { queue, status, prompts, view } = await start();
  await queue('one', 'two');
  await status('idle');
  // The message id is the one that the chat received, so a window can tell when the real message
  // has taken the place of this item.
  expect(view()?.sent).toMatchObject({ text: 'one', messageId: prompts[0]?.messageId });
  await status('busy');
  expect(view()?.sent?.text).toBe('one');
  // The end of the turn first clears the item of `one`, then sends `two`, which sets its own.
  await status('idle');
  expect(view()?.sent?.text).toBe('two');
  await status('busy');
  await status('idle');
  expect(view()).toBeNull();
});

test('a cleared queue takes back nothing, and the next prompt is not held up', async () => {
  const { queue, methods, server, settle, view, sent } = await start('idle');
  let refuse = (_error: Error) => {};
  server.send = () => new Promise((_resolve, reject) => (refuse = reject));
  await queue('one', 'two');
  // The entries go at once, but the send is still open. Its refusal later finds that the entry is
  // no longer in the list, so nothing returns, and the start timer is ended.
  await methods.clear({ chatId });
  refuse(new Error('refused'));
  await settle();
  expect(view()).toBeNull();
  // No 15 seconds pass before this one: the failed send has left neither a phase nor a timer
  // behind.
  await queue('three');
  expect(sent).toEqual(['one', 'three']);
});

const lastError = { name: 'APIError', message: 'The provider is down.' };

// The undefined activity stands for an agent that is gone, where nobody knows whether the chat
// works.
test.each([
  ['failed', true, { status: 'idle' as const, lastError }],
  ['was broken off by the end of the agent', true, undefined],
  ['is done', false, { status: 'idle' as const }],
])('after a turn that %s the queue is paused: %s', async (_how, isPaused, activity) => {
  const { queue, methods, setChats, chats, settle, sent, view } = await start();
  await queue('one', 'two');
  if (!activity) chats.update((state) => ({ ...state, ready: false }));
  setChats(chatRecord('c', activity));
  await settle();
  // In the paused cases `one` stays in the queue. After a turn that is done it leaves at once.
  expect([sent, view()?.paused]).toEqual(isPaused ? [[], true] : [['one'], false]);
  // In the failed case the chat is already idle, so this sends `one`. Told of the same idle state
  // again, `setWorking` returns before it looks at the failure.
  await methods.resume({ chatId });
  // The failure of before does not stop it again.
  setChats(chatRecord('c', { ...activity, completedAt: 1 }));
  await settle();
  expect([sent, view()?.paused]).toEqual([['one'], false]);
});

test('a prompt typed while the chat is idle passes those that were paused', async () => {
  const { queue, methods, status, sent, waiting, view } = await start();
  await queue('one');
  // The queue is paused because `one` is waiting. An empty queue would not be.
  await methods.stopped({ chatId });
  await status('idle');
  // `enqueue` asks only whether the chat can take a prompt, not whether the queue is paused. So
  // `two` goes out, while `one` keeps the queue paused.
  await queue('two');
  expect([sent, waiting(), view()?.paused]).toEqual([['two'], ['one'], true]);
});

test('a prompt that took longer to be ready keeps its place before what was sent later in another window', async () => {
  const { queue, methods, waiting } = await start();
  await queue('one');
  // `three` comes in first with the later time. For `two`, one millisecond earlier, the last entry
  // that is not later is `one` at index 0, so it is inserted at index 1.
  for (const [id, delay] of [['three', 2] as const, ['two', 1] as const]) {
    await methods.enqueue({ chatId, id, prompt: words(id), createdAt: Date.now() + delay });
  }
  expect(waiting()).toEqual(['one', 'two', 'three']);
});

test('a prompt that shows as waiting is on the disk', async () => {
  const saved = {};
  const { queue, waiting } = await start('busy', saved);
  await queue('one');
  expect(waiting()).toEqual(['one']);
  // Killed at this moment, without another step of the clock.
  expect((await start('busy', saved)).waiting()).toEqual(['one']);
});

test('a large file of a waiting prompt lies beside the store, which is written with each change, as long as it waits', async () => {
  const folder = mkdtempSync(join(tmpdir(), 'queue-'));
  onTestFinished(() => rmSync(folder, { recursive: true }));
  const saved = {};
  // 50,000 times four characters and a prefix of 23 make 200,023, above the 100,000 from which a
  // file is kept outside the store.
  const url = `data:text/plain;base64,${'aGk='.repeat(50_000)}`;
  const prompt = { ...words('see'), attachmentParts: [{ type: 'file' as const, mime: 'text/plain', url }] };
  const first = await start('busy', saved, false, folder);
  await first.methods.enqueue({ chatId, id: 'one', prompt });
  await first.methods.beginEdit({ chatId, id: 'one' });
  await first.methods.commitEdit({ chatId, id: 'one', text: words('look') });
  // The store holds only a short `kept:` name in place of the 200,023 characters.
  expect(JSON.stringify(saved).length).toBeLessThan(1000);

  // Killed at this moment.
  const again = await start('idle', saved, false, folder);
  await again.methods.resume({ chatId });
  await again.settle();
  // The words are still `see`: `commitEdit` reports a change without calling `save`, so the edit
  // had not reached the disk when the program was killed.
  expect(again.sent).toEqual([`see+${url}`]);
  // The save after the arrival no longer finds the file in any queue and deletes it.
  expect(readdirSync(join(folder, 'queued-files'))).toEqual([]);
});

test('where a large file of a waiting prompt has no room, its words are kept, and the file once there is some', async () => {
  const folder = mkdtempSync(join(tmpdir(), 'queue-'));
  onTestFinished(() => rmSync(folder, { recursive: true }));
  // Nothing can be written below it, as on a full disk.
  const inTheWay = join(folder, 'queued-files');
  // A plain file stands where the folder should be, so `mkdirSync` throws and the attachment
  // cannot be written.
  writeFileSync(inTheWay, '');
  const saved = {};
  const url = `data:text/plain;base64,${'aGk='.repeat(50_000)}`;
  const file = { type: 'file' as const, mime: 'text/plain', filename: 'a.txt', url };
  const { methods } = await start('busy', saved, false, folder);
  await methods.enqueue({ chatId, id: 'one', prompt: { ...words('see'), attachmentParts: [file] } });
  // `save` still writes the queues when a file fails, with a note that names it, and reports the
  // failure only afterwards.
  expect(JSON.stringify(saved)).toContain('see');
  // Killed at this moment, it does not go out as if nothing were missing.
  const again = await start('busy', structuredClone(saved), false, mkdtempSync(join(folder, 'again-')));
  expect(again.view()?.items[0]?.text).toBe('see\n\n(Re-attach these files: a.txt)');
  // From here on the folder can be made. The first program still has the whole file in memory, so
  // a later save can write it and replace the note by a `kept:` name.
  rmSync(inTheWay);
  await vi.advanceTimersByTimeAsync(2000);
  expect(readdirSync(inTheWay)).toHaveLength(1);
  expect(JSON.stringify(saved)).toContain('kept:');
});

test('on a disk without any room the file of a removed prompt makes some for the words', () => {
  const folder = mkdtempSync(join(tmpdir(), 'queue-'));
  onTestFinished(() => rmSync(folder, { recursive: true }));
  const files = new KeptFiles(folder);
  const file = { type: 'file' as const, mime: 'text/plain', url: `data:text/plain;base64,${'aGk='.repeat(50_000)}` };
  const prompt = { ...words('see'), attachmentParts: [file] };
  // Leaves exactly one file in the folder, which the next save no longer uses.
  files.save({ [chatId]: { prompts: [{ id: 'one', prompt }], edit: null } }, () => {});
  const write = vi.fn(() => {
    if (readdirSync(folder).length > 0) throw new Error('ENOSPC');
  });
  // The write fails while the old file is there, but the `finally` block deletes that file before
  // the error gets out. So the same call succeeds the second time.
  expect(() => files.save({}, write)).toThrow('ENOSPC');
  files.save({}, write);
  expect(write).toHaveBeenCalledTimes(2);
});

test('what still waits when the program ends waits for the person when it starts again', async () => {
  const saved = {};
  const { queue, methods, kernel } = await start('busy', saved);
  await queue('one', 'two');
  await methods.beginEdit({ chatId, id: 'two' });
  await methods.setEditDraft({ chatId, text: 'two or three' });
  await kernel.stop();
  const again = await start('idle', saved);
  expect(again.waiting()).toEqual(['one', 'two']);
  expect(again.view()).toMatchObject({ paused: true, editing: { id: 'two', draft: 'two or three' } });
  // Ending an edit lets the queue go on, but it was restored as paused, so nothing leaves before
  // `resume`.
  await again.methods.cancelEdit({ chatId });
  expect(again.sent).toEqual([]);
  await again.methods.resume({ chatId });
  expect(again.sent).toEqual(['one']);
});

test.each([
  ['had arrived', true, []],
  ['had not arrived', false, ['one']],
])('a prompt that %s when the program was killed is there once', async (_when, hasArrived, waiting) => {
  const saved = {};
  const first = await start('idle', saved);
  // A promise that never settles: the queue has saved the prompt with its message id before the
  // send, and learns nothing more.
  first.server.send = () => new Promise(() => {});
  await first.queue('one');
  expect(first.sent).toEqual(['one']);
  // Killed while the agent has not answered yet.
  const again = await start('idle', saved, hasArrived);
  // The restored entry has a message id, so the queue asks the chat about it. If it arrived, it is
  // dropped; if not, it loses the id and waits in the paused queue.
  await again.settle();
  expect([again.waiting(), again.sent]).toEqual([waiting, []]);
});

test('a prompt that nobody knows to have arrived goes out again as the same message', async () => {
  const { queue, methods, server, prompts, waiting } = await start('idle');
  server.send = () => Promise.reject(new Error('gone'));
  // Without an answer to whether it arrived, the entry keeps its message id, and the second send
  // uses it again. A clear no would have led to a new id.
  server.hasMessage = () => Promise.reject(new Error('gone'));
  await queue('one');
  expect(waiting()).toEqual(['one']);
  await methods.resume({ chatId });
  expect(prompts.map(({ messageId }) => messageId)).toEqual([prompts[0]?.messageId, prompts[0]?.messageId]);
});

test('the words of a prompt leave its draft as they come into the queue', async () => {
  const saved: SavedStores = {};
  const { methods, drafts, waiting } = await start('busy', saved);
  // `left` is what remains in the composer after the prompt's text has been taken out of it.
  const keepSent = (id: string) => drafts.methods.keepSent({ id, text: id, left: 'and more', page: 'window' });
  await keepSent('one');
  await methods.enqueue({ chatId, id: 'one', prompt: words('one'), words: 'one' });
  // Both stores are checked together: the text is gone from the kept prompts, and the queue has
  // it.
  expect(Object.values(saved)).toEqual(
    expect.arrayContaining([
      { state: { drafts: {}, newSession: 'and more', sent: {} } },
      { queues: { c: expect.objectContaining({ prompts: [expect.objectContaining({ id: 'one' })] }) } },
    ]),
  );

  // Its window was loaded anew, and what it had sent off arrives late.
  await keepSent('two');
  // Puts `two` back before the words that were left, on a line of its own. The late `enqueue` is
  // refused, or the same words would be in the composer and in the queue.
  await drafts.methods.returnSent({ prompts: [{ id: 'two', text: 'two' }] });
  await expect(methods.enqueue({ chatId, id: 'two', prompt: words('two'), words: 'two' })).rejects.toThrow('composer');
  expect([waiting(), drafts.getState().newSession]).toEqual([['one'], 'two\nand more']);
});

test('a stop holds back what any window still hands over to the chat, and nothing else', async () => {
  const { methods, drafts, waiting, sent } = await start('idle');
  const sentFor = (id: string, shown?: string) =>
    drafts.methods.keepSent({
      id,
      text: id,
      left: '',
      page: 'window',
      ...(shown && { sentTo: { chatId: shown, sentAt: 1 } }),
    });
  await sentFor('first', chatId);
  await sentFor('elsewhere', 'other');
  // Kept without a chat at first; `showSent` then ties it to `c`, which is enough for the stop to
  // catch it.
  await sentFor('late');
  await drafts.methods.showSent({ id: 'late', sentTo: { chatId, sentAt: 1 } });
  await methods.stopped({ chatId });
  // The two prompts for `c` return to the composer in the order they were kept. The one for the
  // chat `other` is left alone.
  expect(drafts.getState()).toMatchObject({ newSession: 'first\nlate', sent: { elsewhere: { text: 'elsewhere' } } });
  const late = methods.enqueue({ chatId, id: 'first', prompt: words('first'), words: 'first' });
  await expect(late).rejects.toThrow('composer');
  expect([waiting(), sent]).toEqual([[], []]);
});

test('a prompt that any window still brings to the queue when the agent is stopped waits there', async () => {
  const { methods, drafts, waiting, sent, status } = await start();
  // `isWaiting` makes the difference to the test before: after the stop this prompt is still
  // accepted, though it stays in the queue even with `steer` and an idle chat.
  const sentTo = { chatId, sentAt: 1, isWaiting: true };
  await drafts.methods.keepSent({ id: 'next', text: 'next', left: '', page: 'window', sentTo });
  await methods.stopped({ chatId });
  await status('idle');
  await methods.enqueue({ chatId, id: 'next', prompt: words('next'), words: 'next', steer: true });
  expect([waiting(), sent]).toEqual([['next'], []]);
});

test('an edited prompt waits for its edit, and a command edited into words leaves as words', async () => {
  const { queue, methods, status, prompts, view } = await start();
  const command = { name: 'review', arguments: 'x' };
  await methods.enqueue({ chatId, id: 'one', prompt: { ...words('/review x'), command } });
  await queue('two');
  expect(await methods.beginEdit({ chatId, id: 'one' })).toEqual({ draft: '/review x' });
  await methods.setEditDraft({ chatId, text: 'look' });
  expect(view()?.editing).toEqual({ id: 'one', draft: 'look' });
  // An open edit holds back the whole queue, not just its own prompt, so `two` does not leave
  // either.
  await status('idle');
  expect(prompts).toEqual([]);
  const { text, textParts } = words('look at x');
  // Blank text is refused and the edit stays open, which is why the next commit can succeed.
  expect(await methods.commitEdit({ chatId, id: 'one', text: { text: ' ', textParts: [] } })).toBe(false);
  expect(await methods.commitEdit({ chatId, id: 'one', text: { text, textParts } })).toBe(true);
  await vi.advanceTimersByTimeAsync(0);
  // There is no `command` field any more, and `two` is missing because the start timer of `one` is
  // running.
  expect(prompts).toEqual([{ chatId, parts: textParts, messageId: expect.any(String) }]);
});

test('only the prompts that are named and there change places', async () => {
  const { queue, methods, waiting } = await start();
  await queue('one', 'two', 'three');
  // The repeated id counts once and the unknown one is skipped. What is not named follows in its
  // old order.
  await methods.reorder({ chatId, ids: ['three', 'gone', 'three'] });
  expect(waiting()).toEqual(['three', 'one', 'two']);
});

test('an agent that is stopped while a prompt is on its way to it is stopped once it has that', async () => {
  const { queue, methods, server, settle } = await start('idle');
  let arrive = () => {};
  server.send = () => new Promise((resolve) => (arrive = resolve));
  server.abort = vi.fn(async () => {});
  await queue('one');
  // The prompt is still on its way, so the stop is only noted on the sending phase. The abort
  // follows when `send` resolves.
  await methods.stopped({ chatId });
  expect(server.abort).not.toHaveBeenCalled();
  arrive();
  await settle();
  expect(server.abort).toHaveBeenCalledOnce();
});
