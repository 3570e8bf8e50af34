import type { AppendMessage } from '@assistant-ui/react';
import type { PromptQueueView } from '@vorn/plugin-chat/contracts';
import { beforeEach, expect, it, vi } from 'vitest';
import { createQueueAdapter, movedIds, type QueueAdapterOptions } from './createQueueAdapter';

const message = (text: string, fields: Partial<AppendMessage> = {}) =>
  ({ role: 'user', content: [{ type: 'text', text }], attachments: [], ...fields }) as unknown as AppendMessage;

const settle = () => new Promise((resolve) => setTimeout(resolve, 0));

function createPane(options: Partial<QueueAdapterOptions> = {}) {
  const view: PromptQueueView = { items: [], paused: false, editing: null, sending: false };
  let queues: Record<string, PromptQueueView> = { chat: view };
  const enqueue = vi.fn(async ({ id, prompt }: { id: string; prompt: { text: string } }) => {
    const items = [...(queues.chat?.items ?? []), { id, prompt: prompt.text, text: prompt.text }];
    queues = { chat: { ...view, items } };
  });
  const [remove, steer, commitEdit] = [vi.fn(async () => {}), vi.fn(async () => {}), vi.fn(async () => {})];
  const methods = { enqueue, remove, steer, commitEdit };
  const main = { getState: () => ({ queues }), subscribe: () => () => {}, methods };
  const driver = { send: vi.fn(async () => {}), cancel: async () => {}, returnToComposer: vi.fn() };
  const isWorking = { value: false };
  const onError = vi.fn();
  const queue = createQueueAdapter({
    queue: () => main as never,
    chatId: () => 'chat',
    chatWorking: () => isWorking.value,
    prompt: { getSystem: () => undefined },
    onError,
    ...options,
  });
  queue.setDriver(driver);
  const shown = () => {
    queue.getSnapshot();
    return queue.adapter.items.map(({ prompt }) => prompt);
  };
  return { queue, methods, driver, isWorking, onError, shown };
}

let pane: ReturnType<typeof createPane>;
beforeEach(() => {
  pane = createPane();
});

it('sends at once while the chat is free, and queues while the agent works', async () => {
  pane.queue.adapter.enqueue(message('first'));
  expect(pane.driver.send).toHaveBeenCalledOnce();
  expect(pane.shown()).toEqual([]);

  pane.isWorking.value = true;
  pane.queue.adapter.steer(message('second'));
  expect(pane.shown()).toEqual(['second']);
  await settle();
  expect(pane.shown()).toEqual(['second']);
  expect(pane.methods.enqueue).toHaveBeenCalledWith(expect.not.objectContaining({ steer: true }));
  expect(pane.driver.send).toHaveBeenCalledOnce();
});

it('lets no prompt overtake one that is still being sent', async () => {
  let arrive = () => {};
  pane.driver.send.mockReturnValueOnce(new Promise<void>((resolve) => (arrive = resolve)));
  pane.queue.adapter.enqueue(message('first'));
  pane.queue.adapter.enqueue(message('second'));
  await settle();
  expect(pane.shown()).toEqual(['second']);
  expect(pane.methods.enqueue).not.toHaveBeenCalled();
  arrive();
  await settle();
  expect(pane.methods.enqueue).toHaveBeenCalledOnce();
  expect(pane.driver.send).toHaveBeenCalledOnce();
});

it('readies the model of a prompt before it is queued, and keeps the order meanwhile', async () => {
  let load = () => {};
  const isLoaded = new Promise<void>((resolve) => (load = resolve));
  const models = [{ providerID: 'local', modelID: 'large' }, undefined].values();
  const prepareModel = vi.fn(() => isLoaded);
  pane = createPane({ prompt: { getSystem: () => undefined, getModel: () => models.next().value, prepareModel } });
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

it('queues what could not be sent, marked as failed', async () => {
  pane.driver.send.mockRejectedValueOnce(new Error('refused'));
  pane.queue.adapter.enqueue(message('lost?'));
  await settle();
  expect(pane.methods.enqueue).toHaveBeenCalledWith(expect.objectContaining({ failed: true }));
});

it('gives back what the queue would not have', async () => {
  const onNotQueued = vi.fn();
  pane = createPane({ onNotQueued });
  pane.isWorking.value = true;
  pane.methods.enqueue.mockRejectedValueOnce(new Error('full'));
  const prompt = message('precious');
  pane.queue.adapter.enqueue(prompt);
  await settle();
  expect(pane.driver.returnToComposer).toHaveBeenCalledWith(prompt);
  expect(onNotQueued).toHaveBeenCalledOnce();
  expect(pane.shown()).toEqual([]);
});

it('never sends what was removed before the main process had it', async () => {
  pane.isWorking.value = true;
  pane.queue.adapter.enqueue(message('oops'));
  pane.queue.adapter.remove(pane.queue.adapter.items[0]?.id ?? '');
  expect(pane.shown()).toEqual([]);
  await settle();
  expect(pane.methods.enqueue).not.toHaveBeenCalled();
});

it('code keeps its indentation when it is edited in the queue', async () => {
  pane.isWorking.value = true;
  pane.queue.adapter.enqueue(message('    start()'));
  await settle();
  const id = pane.queue.adapter.items[0]?.id ?? '';
  expect(pane.queue.commitEdit(id, '\n    start()\n    stop()\n')).toBe(true);
  await settle();
  const text = expect.objectContaining({ text: '    start()\n    stop()' });
  expect(pane.methods.commitEdit).toHaveBeenCalledWith({ chatId: 'chat', id, text });
});

it.each([
  [{ insertAfter: null }, ['c', 'a', 'b']],
  [{ insertAfter: 'a' }, ['a', 'c', 'b']],
  [{ insertBefore: 'b' }, ['a', 'c', 'b']],
  [{}, ['a', 'b', 'c']],
  [{ insertAfter: 'gone' }, undefined],
])('moves the last of three by %o', (placement, ids) => {
  expect(movedIds(['a', 'b', 'c'], 'c', placement)).toEqual(ids);
});
