/*
 * Keeps one queue of waiting prompts per chat, publishes what they show as shared state and saves
 * what they still hold. The chat plugin calls the methods, which find the chat's queue and act on
 * it; the queue calls back to send, abort, save or publish. Changes in the chats' own state flow
 * the other way and tell each queue whether its chat is working. Saved queues are opened before
 * the object is provided, so its first state already has them. The map of queues and the current
 * chats handle are shared by all these paths.
 */
import { join } from 'node:path';
import {
  type CallerContext,
  type DomainObjectHandle,
  hostServicesOf,
  isKernelError,
  openRepairedStore,
  type PluginSdk,
} from '@vorn/kernel';
import { type ChatsState, chatsObject } from '@vorn/plugin-core/contracts';
import { workSessionsObject } from '@vorn/plugin-work-sessions/contracts';
import { promptQueuesObject, type PromptQueueView, type QueuedPrompt } from '../../contracts';
import { z } from 'zod';
import { chatPluginGuard } from '../callers';
import type { SentPrompts } from '../drafts/provideDrafts';
import { saveSoon } from '../saveSoon';
import { BroughtFiles } from './BroughtFiles';
import { ChatPromptQueue, SavedQueue } from './ChatPromptQueue';
import { KeptFiles } from './KeptFiles';

type Chats = DomainObjectHandle<typeof chatsObject>;

/** Undefined while nobody knows what the chat does. */
function isChatWorking({ ready, chats }: ChatsState, chatId: string): boolean | undefined {
  // Before the chats are ready, or for a chat that is not among them, the answer is undefined and
  // not false, so a queue can tell "not known" from "idle".
  const chat = ready ? chats[chatId] : undefined;
  return chat && chat.activity.status !== 'idle';
}

function sendTo(chats: Chats, chatId: string, prompt: QueuedPrompt, messageId: string): Promise<void> {
  // Fields that are not set are left out of the call instead of being passed as undefined. A
  // variant travels only inside a model: without a model it is dropped.
  const { textParts, attachmentParts, agent, model, variant, system, command } = prompt;
  return chats.methods.prompt({
    chatId,
    messageId,
    parts: [...textParts, ...attachmentParts],
    ...(agent !== undefined && { agent }),
    ...(model && { model: { ...model, ...(variant !== undefined && { variant }) } }),
    ...(system !== undefined && { system }),
    ...(command && { command }),
  });
}

/** Somebody may have deleted the worktree. Where it cannot come back, the agent says what is wrong. */
async function restoreCopy({ domainObjects }: PluginSdk, id: string | null | undefined): Promise<void> {
  const workSessions = domainObjects.get(workSessionsObject);
  // A failure is swallowed on purpose, and a chat without a work session skips this, so the prompt
  // is sent either way.
  if (id) await workSessions?.methods.restoreCopy({ id }).catch(() => {});
}

const requireChatPlugin = chatPluginGuard('Only vorn.chat can queue prompts.');

const SavedQueues = z.record(z.string(), SavedQueue);

/**
 * Keeps the prompts that wait for busy chats and sends them in order, whichever window they came from. What still waits
 * when the program ends is there when it starts again, and then waits for the person.
 */
export function providePromptQueues(sdk: PluginSdk, sent: SentPrompts): void {
  // By chat id. A chat gets its queue with its first prompt or from the store, and loses it when
  // the queue is finished or the chat is deleted.
  const queues = new Map<string, ChatPromptQueue>();
  const brought = new BroughtFiles();
  // Undone in reverse order, so after the last save.
  sdk.onDispose(() => {
    // A Map allows the current key to be deleted during iteration, so forgetting here skips no
    // queue.
    for (const chatId of queues.keys()) forget(chatId);
  });
  const { storage } = hostServicesOf(sdk);
  const files = new KeptFiles(join(storage.dir, 'queued-files'));
  const store = openRepairedStore<{ queues: z.infer<typeof SavedQueues> }>(storage, {
    namespace: 'prompt-queues',
    fields: { queues: SavedQueues },
    defaults: { queues: {} },
  });
  const saver = saveSoon(sdk, () => {
    const waiting = [...queues].map(([chatId, { saved }]) => [chatId, saved] as const);
    // Queues without prompts are not written: of two chats with two prompts and none, only the
    // first is in the store, and the other's old entry goes with this save.
    const saved = Object.fromEntries(waiting.filter(([, { prompts }]) => prompts.length > 0));
    // The store gets what the kept files hand back, not the queues as they are in memory.
    files.save(saved, (named) => store.set({ queues: named }));
  });
  let chats: Chats | undefined;

  const requireChats = (): Chats => {
    if (!chats) throw new Error("Vorn chats aren't available.");
    return chats;
  };
  // Without a chats handle this is undefined as well, the same as for an unknown chat.
  const workingStateOf = (chatId: string) => chats && isChatWorking(chats.getState(), chatId);
  const followActivity = () => {
    for (const [chatId, queue] of queues) {
      // The second argument says whether the chat's last activity ended in an error; it is false
      // when the chat is not known.
      queue.setWorking(workingStateOf(chatId), chats?.getState().chats[chatId]?.activity.lastError !== undefined);
    }
  };

  function forget(chatId: string): void {
    queues.get(chatId)?.dispose();
    queues.delete(chatId);
  }

  function currentViews(): Record<string, PromptQueueView> {
    const views: Record<string, PromptQueueView> = {};
    for (const [chatId, queue] of queues) {
      const { view } = queue;
      // A queue with nothing to show is dropped only once it is finished. Until then it stays in
      // the map, though the published state leaves it out.
      if (view) views[chatId] = view;
      else if (queue.isFinished) forget(chatId);
    }
    return views;
  }

  function publish(): void {
    // The object is a const declared further down, so a call before it is provided would throw.
    // Publishing comes before the save, which may wait.
    object.setState({ queues: currentViews() });
    saver.soon();
  }

  function openQueue(chatId: string, saved?: SavedQueue): ChatPromptQueue {
    const queue = new ChatPromptQueue(
      {
        // An unknown chat counts as last changed at 0, earlier than any real time.
        chatTime: () => chats?.getState().chats[chatId]?.updatedAt ?? 0,
        async send(prompt, messageId, otherAgent) {
          // The worktree has to be back before the prompt goes out, as the agent starts to work in
          // it.
          await restoreCopy(sdk, chats?.lookup(chatId)?.workSessionId);
          const send = (one: QueuedPrompt) => sendTo(requireChats(), chatId, one, messageId);
          await send(prompt).catch((error: unknown) => {
            // Only a NOT_FOUND error leads to a second try, and only where another agent was
            // named. Both tries use the same message id; any other error goes to the queue.
            if (otherAgent === undefined || !isKernelError(error, 'NOT_FOUND')) throw error;
            return send({ ...prompt, agent: otherAgent });
          });
        },
        // Being async turns the error for missing chats into a rejected promise, so the queue
        // meets one kind of failure.
        hasArrived: async (messageId) => requireChats().methods.hasMessage({ id: chatId, messageId }),
        abort: async () => requireChats().methods.abort({ id: chatId }),
        save: saver.now,
        changed: publish,
      },
      workingStateOf(chatId),
      saved,
    );
    queues.set(chatId, queue);
    return queue;
  }

  /** A method of the chat plugin on the chat's queue; without a queue there is nothing to do. */
  const onQueue =
    <Input extends { chatId: string }, Output>(
      act: (queue: ChatPromptQueue, input: Input) => Output,
      withoutQueue: Output,
    ) =>
    (input: Input, caller: CallerContext): Output => {
      // The caller is checked before the queue is looked up, so others are refused even for a chat
      // that has no queue.
      requireChatPlugin(caller);
      const queue = queues.get(input.chatId);
      return queue ? act(queue, input) : withoutQueue;
    };

  const loaded = files.load(SavedQueues.parse(store.get('queues')), sdk);
  // The state of the chats is not followed yet, so these queues start with an unknown working
  // state and learn it when the chats are added below.
  for (const [chatId, saved] of Object.entries(loaded)) openQueue(chatId, saved);

  const object = sdk.domainObjects.provide(promptQueuesObject, () => ({
    initialState: { queues: currentViews() },
    methods: {
      bringFile({ fileId, piece }, caller) {
        requireChatPlugin(caller);
        brought.add(fileId, piece);
      },
      enqueue({ chatId, id, prompt, words, ...options }, caller) {
        requireChatPlugin(caller);
        // Brought files are put into the prompt only when this runs, which may be later than the
        // call itself. A prompt stopped by then is still queued, but as failed and without
        // steering, whatever the options said.
        const take = (isStopped = false) => {
          const whole = brought.putInto(prompt);
          const queue = queues.get(chatId) ?? openQueue(chatId);
          queue.enqueue(id, whole, isStopped ? { ...options, steer: false, failed: true } : options);
        };
        if (words === undefined) take();
        else sent.take(words, take);
      },
      steer: onQueue((queue, { id, agent }) => queue.steer(id, agent), undefined),
      remove: onQueue((queue, { id }) => queue.remove(id), undefined),
      stopped({ chatId }, caller) {
        requireChatPlugin(caller);
        // Told even when the chat has no queue, which is why this method does not go through
        // onQueue: a prompt may not have reached a queue yet.
        sent.stopped(chatId);
        queues.get(chatId)?.stopped();
      },
      clear: onQueue((queue) => queue.clear(), undefined),
      pause: onQueue((queue) => queue.setPaused(true), undefined),
      resume: onQueue((queue) => queue.setPaused(false), undefined),
      reorder: onQueue((queue, { ids }) => queue.reorder(ids), undefined),
      beginEdit: onQueue((queue, { id }) => ({ draft: queue.beginEdit(id) }), { draft: null }),
      setEditDraft: onQueue((queue, { text }) => queue.setEditDraft(text), undefined),
      commitEdit: onQueue((queue, { id, text }) => queue.commitEdit(id, text), false),
      cancelEdit: onQueue((queue) => queue.cancelEdit(), undefined),
    },
  }));

  sdk.domainObjects.track(chatsObject, {
    added(handle) {
      chats = handle;
      handle.subscribe(followActivity);
      handle.on('deleted', ({ chat }) => {
        if (!queues.has(chat.id)) return;
        // Forgetting alone would leave the queue in the published state and in the store, so
        // publishing follows.
        forget(chat.id);
        publish();
      });
      // Subscribing tells of later changes; this call takes in the state that is already there.
      followActivity();
    },
    removed() {
      // The handle goes first, so that every queue is then told that its chat's state is unknown.
      chats = undefined;
      followActivity();
    },
  });
}
