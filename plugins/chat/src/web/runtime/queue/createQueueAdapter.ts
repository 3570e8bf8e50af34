import type { AppendMessage, ExternalStoreAdapter } from '@assistant-ui/react';
import { messageOf } from '@vorn/kernel';
import {
  type AttachmentPreview,
  promptLabel,
  type PromptQueueView,
  type QueuedPromptItem,
} from '@vorn/plugin-chat/contracts';
import { attachmentFileParts } from '../attachments/attachmentAdapter';
import { contentTextOf, withoutEmptyEnds } from '../state/contentText';
import { isSameList } from '../state/isSameList';
import { attachmentPreviewOf, prepareText } from './preparePrompt';
import { type HandoverOptions, NOT_READY, PromptHandovers, type Queues } from './PromptHandovers';
import type { Prompt } from './Prompts';

type KitQueueAdapter = NonNullable<ExternalStoreAdapter['queue']>;
type Placement = Parameters<KitQueueAdapter['move']>[1];

export interface QueueAdapterOptions extends HandoverOptions {
  chatId: () => string | undefined;
  /** Whether the agent works in the chat, as the program knows it. */
  chatWorking: () => boolean;
  /** A prompt was not sent and waits in the queue. */
  onNotSent?: (reason: string) => void;
}

/** The thread around the queue. */
interface QueueDriver {
  /** The thread's chat. Its first prompt creates it; who creates it also tells of a failure. */
  openChat: () => string | Promise<string>;
  /** Whether the agent works, as the thread shows it. */
  isRunning: () => boolean;
  /** Of its newest message. A prompt comes after it, also when the clock was set back. */
  newestTime: () => number;
}

export interface QueueItem {
  id: string;
  prompt: string;
  parts: readonly { type: 'text'; text: string }[];
  attachmentPreview?: AttachmentPreview;
  failure?: string;
}

const EMPTY_VIEW: PromptQueueView = { items: [], paused: false, editing: null, sending: false };

const toKitItem = ({ id, prompt, attachmentPreview, failure }: QueuedPromptItem): QueueItem => ({
  id,
  prompt,
  parts: [{ type: 'text', text: prompt }],
  ...(attachmentPreview && { attachmentPreview }),
  ...(failure !== undefined && { failure }),
});

function toQueuedItem({ id, message }: Prompt): QueuedPromptItem {
  const text = contentTextOf(message.content);
  const attachmentPreview = attachmentPreviewOf(message);
  const prompt = promptLabel({ text, attachmentParts: attachmentFileParts(message) });
  return { id, prompt, text, ...(attachmentPreview && { attachmentPreview }) };
}

/** The ids with one moved to where the placement says, or undefined when it cannot be moved there. */
export function movedIds(
  ids: readonly string[],
  id: string,
  { insertAfter, insertBefore }: Placement,
): string[] | undefined {
  const others = ids.filter((other) => other !== id);
  if (others.length === ids.length) return undefined;
  const anchor = insertAfter ?? insertBefore ?? undefined;
  const anchorIndex = anchor === undefined ? -1 : others.indexOf(anchor);
  if (anchor !== undefined && anchorIndex < 0) return undefined;
  let index = others.length;
  if (insertAfter === null) index = 0;
  else if (anchor !== undefined) index = insertAfter ? anchorIndex + 1 : anchorIndex;
  return others.toSpliced(index, 0, id);
}

/**
 * Takes every prompt of a thread and hands it to the main process, which sends it when its time has come. Until that has
 * it, the prompt shows where it will be: in the transcript when the agent is free, else in the queue.
 */
export class QueueController {
  /** By it the thread finds the prompts that were written in it. */
  readonly threadKey = crypto.randomUUID();
  readonly #options: QueueAdapterOptions;
  #driver?: QueueDriver;
  readonly #handovers: PromptHandovers;
  #view = EMPTY_VIEW;
  /** What the main process has not got yet. */
  #waiting: readonly Prompt[] = [];
  /** What is typed, without waiting for the main process. `isKnown` says that the main process has heard of it. */
  #localEdit?: { id: string; text: string; isKnown?: boolean };
  #version = 0;
  #adapter: KitQueueAdapter;

  constructor(options: QueueAdapterOptions) {
    this.#options = options;
    this.#adapter = this.#createAdapter([]);
    this.#handovers = new PromptHandovers(options, () => this.#follow());
  }

  /** Another object after each change: the kit looks for a new one, not for what changed within. */
  get adapter(): KitQueueAdapter {
    this.#refresh();
    return this.#adapter;
  }

  readonly subscribe = (listener: () => void): (() => void) => {
    const { prompts, queue } = this.#options;
    const follow = () => {
      this.#follow();
      listener();
    };
    const stops = [prompts.subscribe(listener), queue()?.subscribe(follow)];
    this.#follow();
    return () => {
      for (const stop of stops) void stop?.();
    };
  };

  readonly getSnapshot = (): number => {
    this.#refresh();
    return this.#version;
  };

  getControlsState(): { paused: boolean; editingId: string | undefined } {
    return { paused: this.#view.paused, editingId: this.#view.editing?.id };
  }

  /** What has left for the agent last, whichever window it came from. */
  get sent(): PromptQueueView['sent'] {
    return this.#view.sent;
  }

  setDriver(driver: QueueDriver): void {
    this.#driver = driver;
  }

  readonly pause = () => this.#call((queues, chatId) => queues.methods.pause({ chatId }));
  readonly resume = () =>
    this.#callWhenReady(this.#view.items[0]?.id, (queues, chatId) => queues.methods.resume({ chatId }));
  readonly reorder = (ids: string[]) => this.#call((queues, chatId) => queues.methods.reorder({ chatId, ids }));

  /** Answers the text to edit, or undefined when there is no such prompt. */
  readonly beginEdit = (id: string): string | undefined => {
    const item = this.#listed.find((one) => one.id === id);
    if (!item) return undefined;
    const { editing } = this.#view;
    const text = editing?.id === id ? editing.draft : item.text;
    this.#localEdit = { id, text };
    this.#handovers.whenQueued(id, () => this.#call((queues, chatId) => queues.methods.beginEdit({ chatId, id })));
    return text;
  };

  readonly setEditDraft = (text: string): void => {
    if (this.#localEdit) this.#localEdit = { ...this.#localEdit, text };
    this.#call((queues, chatId) => queues.methods.setEditDraft({ chatId, text }));
  };

  readonly getEditDraft = (): string | undefined => this.#localEdit?.text ?? this.#view.editing?.draft;

  /** Answers at once whether the text can stand. */
  readonly commitEdit = (id: string, text: string): boolean => {
    const item = this.#view.items.find((one) => one.id === id);
    if (!item || (text.trim() === '' && !item.attachmentPreview)) return false;
    this.#localEdit = undefined;
    this.#commitText(id, text);
    return true;
  };

  readonly cancelEdit = (): void => {
    this.#localEdit = undefined;
    this.#call((queues, chatId) => queues.methods.cancelEdit({ chatId }));
  };

  // --- taking prompts -----------------------------------------------------------------------------------------------

  readonly take = (message: AppendMessage, isSteered = false): void => {
    const chatId = this.#options.chatId();
    const prompt: Prompt = {
      id: crypto.randomUUID(),
      threadKey: this.threadKey,
      ...(chatId !== undefined && { chatId }),
      createdAt: Math.max(Date.now(), (this.#driver?.newestTime() ?? 0) + 1),
      message,
      isWaiting: !this.#isFree(isSteered),
    };
    const openChat = () => this.#driver?.openChat() ?? Promise.reject(new Error('The thread has gone.'));
    this.#handovers.begin(prompt, { isSteered, openChat });
  };

  #isFree(isSteered: boolean): boolean {
    const chatId = this.#options.chatId();
    if (chatId === undefined) return true;
    if (isSteered || this.#driver?.isRunning() || this.#options.chatWorking()) return false;
    const { items, sending, editing } = this.#readView();
    const { threadKey } = this;
    const isFirst = !this.#options.prompts
      .getAll()
      .some((one) => !one.isOver && (one.threadKey === threadKey || one.chatId === chatId));
    return isFirst && items.length === 0 && !sending && !editing;
  }

  // --- what the kit asks for ----------------------------------------------------------------------------------------

  #createAdapter(items: readonly QueueItem[]): KitQueueAdapter {
    return {
      items,
      steerItems: [],
      enqueue: (message) => this.take(message),
      // The kit steers whenever the agent works, unless told otherwise. Only the person's own wish counts here.
      steer: (message) => this.take(message, message.steer === true),
      move: (id, placement) => this.#move(id, placement),
      edit: (id, message) => this.#handovers.whenQueued(id, () => this.#commitText(id, contentTextOf(message.content))),
      remove: (id) => this.#remove(id),
      __internal_notifyCancelled: () => this.#call((queues, chatId) => queues.methods.stopped({ chatId })),
    };
  }

  #move(id: string, placement: Placement): void {
    if (placement.lane === 'steer') {
      this.#handovers.whenQueued(id, () =>
        this.#callWhenReady(id, (queues, chatId) => {
          const { agent } = this.#options.choices();
          return queues.methods.steer({ chatId, id, ...(agent && { agent }) });
        }),
      );
      return;
    }
    const ids = movedIds(
      this.#view.items.map((item) => item.id),
      id,
      placement,
    );
    if (ids) this.reorder(ids);
  }

  #remove(id: string): void {
    this.#handovers.remove(id, () => this.#call((queues, chatId) => queues.methods.remove({ chatId, id })));
  }

  #commitText(id: string, text: string): void {
    this.#call(async (queues, chatId) => {
      const record = await prepareText(withoutEmptyEnds(text), this.#options.choices());
      return queues.methods.commitEdit({ chatId, id, text: record });
    });
  }

  /** Before a prompt goes out its model is readied once more. Where that cannot be had the prompt stays in the queue. */
  #callWhenReady(id: string | undefined, operation: (queues: Queues, chatId: string) => Promise<unknown>): void {
    const { choices, onNotSent } = this.#options;
    this.#call(async (queues, chatId) => {
      const { aiProviderId, modelId } = this.#readView().items.find((one) => one.id === id)?.model ?? {};
      try {
        if (aiProviderId && modelId) await choices().prepareModel?.({ providerID: aiProviderId, modelID: modelId });
      } catch (error) {
        return onNotSent?.(messageOf(error, NOT_READY));
      }
      return operation(queues, chatId);
    });
  }

  #call(operation: (queues: Queues, chatId: string) => Promise<unknown>): void {
    const [queues, chatId] = [this.#options.queue(), this.#options.chatId()];
    if (queues && chatId !== undefined) operation(queues, chatId).catch(this.#options.onError);
  }

  // --- following the main process -----------------------------------------------------------------------------------

  #readView(): PromptQueueView {
    const chatId = this.#options.chatId();
    return (chatId !== undefined && this.#options.queue()?.getState().queues[chatId]) || EMPTY_VIEW;
  }

  /** What the main process has is shown as it says. */
  #follow(): void {
    const { prompts, chatId, onNotSent } = this.#options;
    const { items, sent } = this.#readView();
    const ofChat = prompts.getAll().filter((one) => one.chatId !== undefined && one.chatId === chatId());
    for (const { id, isWaiting, messageId } of ofChat) {
      const item = items.find((one) => one.id === id);
      if (item) {
        prompts.remove(id);
        if (item.failure !== undefined && !isWaiting) onNotSent?.(item.failure);
      } else if (sent?.id === id) {
        const { messageId: name, sentAt } = sent;
        if (messageId !== name) prompts.update(id, { messageId: name, sentAt, isWaiting: false });
      } else if (messageId !== undefined) {
        prompts.end(id);
      }
    }
  }

  #refresh(): void {
    const view = this.#readView();
    const waiting = this.#options.prompts.getAll().filter((one) => one.isWaiting && one.threadKey === this.threadKey);
    if (view === this.#view && isSameList(waiting, this.#waiting)) return;
    this.#view = view;
    this.#waiting = waiting;
    const { editing } = view;
    if (this.#localEdit && editing?.id === this.#localEdit.id) this.#localEdit.isKnown = true;
    else if (editing || this.#localEdit?.isKnown) this.#localEdit = undefined;
    this.#adapter = this.#createAdapter(this.#listed.map(toKitItem));
    this.#version++;
  }

  /** What the queue shows: what the main process has, and what is on its way there to wait. */
  get #listed(): readonly QueuedPromptItem[] {
    const { items, sent } = this.#view;
    const known = new Set([...items, ...(sent ? [sent] : [])].map(({ id }) => id));
    return [...items, ...this.#waiting.filter(({ id }) => !known.has(id)).map(toQueuedItem)];
  }
}

export const createQueueAdapter = (options: QueueAdapterOptions): QueueController => new QueueController(options);
