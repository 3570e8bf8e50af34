import type { AppendMessage, ExternalStoreAdapter } from '@assistant-ui/react';
import { createAgentId } from '@vorn/agent-client';
import { type DomainObjectHandle, messageOf } from '@vorn/kernel';
import {
  type AttachmentPreview,
  promptLabel,
  type promptQueuesObject,
  type PromptQueueView,
  type QueuedPromptItem,
} from '@vorn/plugin-chat/contracts';
import type { TakeWords } from '../../composer/DraftStore';
import { attachmentFileParts } from '../attachments/attachmentAdapter';
import { partsOfMessage } from '../attachments/messageParts';
import { contentTextOf, withoutEmptyEnds } from '../state/contentText';
import { attachmentPreviewOf, preparePrompt, prepareText, type PromptChoices } from './preparePrompt';
import type { SentPrompts } from './SentPrompts';

type Queues = DomainObjectHandle<typeof promptQueuesObject>;
type KitQueueAdapter = NonNullable<ExternalStoreAdapter['queue']>;
type Placement = Parameters<KitQueueAdapter['move']>[1];

export interface QueueAdapterOptions {
  queue: () => Queues | undefined;
  chatId: () => string | undefined;
  /** Whether the agent works in the chat, as the program knows it. */
  chatWorking: () => boolean;
  prompt: PromptChoices;
  /** Where prompts stand that go out at once, until the agent is at work on them. */
  sent: SentPrompts;
  /** Keeps the words of a prompt until they have arrived. Answers what ends that. */
  keepSent?: (message: AppendMessage) => (take?: TakeWords) => void;
  onError: (error: unknown) => void;
  /** The main process has a prompt. */
  onTaken?: (chatId: string) => void;
  /** A prompt was not sent and waits in the queue. */
  onNotSent?: (reason: string) => void;
  /** A prompt went back into the composer, as the queue would not have it. */
  onNotQueued?: () => void;
}

/** The thread around the queue. */
interface QueueDriver {
  /** The thread's chat. Its first prompt creates it; who creates it also tells of a failure. */
  openChat: () => Promise<string>;
  /** Whether the agent works, as the thread shows it. */
  isRunning: () => boolean;
  /** Takes back a prompt that nobody else keeps. */
  returnToComposer: (message: AppendMessage) => void;
}

export interface QueueItem {
  id: string;
  prompt: string;
  parts: readonly { type: 'text'; text: string }[];
  attachmentPreview?: AttachmentPreview;
  failure?: string;
}

/** A prompt between this window and the main process. */
interface PendingEntry {
  message: AppendMessage;
  /** It shows in the transcript, as the agent is free for it. */
  isDirect: boolean;
  isHandedOver?: boolean;
  item: QueuedPromptItem;
  /** What was done to it before the main process had it. */
  held: (() => void)[];
  isRemoved: boolean;
  viewWhenAnswered?: PromptQueueView;
}

const EMPTY_VIEW: PromptQueueView = { items: [], paused: false, editing: null, sending: false };

const toKitItem = ({ id, prompt, attachmentPreview, failure }: QueuedPromptItem): QueueItem => ({
  id,
  prompt,
  parts: [{ type: 'text', text: prompt }],
  ...(attachmentPreview && { attachmentPreview }),
  ...(failure !== undefined && { failure }),
});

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
  readonly #listeners = new Set<() => void>();
  #driver?: QueueDriver;
  #lastTaken: Promise<unknown> = Promise.resolve();
  #view = EMPTY_VIEW;
  #pending: readonly PendingEntry[] = [];
  /** What is typed, without waiting for the main process. `isKnown` says that the main process has heard of it. */
  #localEdit?: { id: string; text: string; isKnown?: boolean };
  #version = 0;
  #adapter: KitQueueAdapter;

  constructor(options: QueueAdapterOptions) {
    this.#options = options;
    this.#adapter = this.#createAdapter([]);
  }

  /** Another object after each change: the kit looks for a new one, not for what changed within. */
  get adapter(): KitQueueAdapter {
    return this.#adapter;
  }

  readonly subscribe = (listener: () => void): (() => void) => {
    this.#listeners.add(listener);
    if (this.#listeners.size === 1) this.#follow();
    const stop = this.#options.queue()?.subscribe(() => this.#follow());
    return () => {
      this.#listeners.delete(listener);
      void stop?.();
    };
  };

  readonly getSnapshot = (): number => {
    this.#refresh(false);
    return this.#version;
  };

  getControlsState(): { paused: boolean; editingId: string | undefined } {
    return { paused: this.#view.paused, editingId: this.#view.editing?.id };
  }

  setDriver(driver: QueueDriver): void {
    this.#driver = driver;
  }

  readonly pause = () => this.#call((queues, chatId) => queues.methods.pause({ chatId }));
  readonly resume = () => this.#call((queues, chatId) => queues.methods.resume({ chatId }));
  readonly reorder = (ids: string[]) => this.#call((queues, chatId) => queues.methods.reorder({ chatId, ids }));

  /** Answers the text to edit, or undefined when there is no such prompt. */
  readonly beginEdit = (id: string): string | undefined => {
    const item = this.#listed.find((one) => one.id === id);
    if (!item) return undefined;
    const { editing } = this.#view;
    const text = editing?.id === id ? editing.draft : item.text;
    this.#localEdit = { id, text };
    this.#whenQueued(id, () => this.#call((queues, chatId) => queues.methods.beginEdit({ chatId, id })));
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
    const release = this.#options.keepSent?.(message);
    const entry = this.#show(message, isSteered);
    // One after the other: a model that takes long to be ready must not cost a prompt its place.
    const taken = this.#handOver(entry, this.#lastTaken, isSteered, release);
    this.#lastTaken = taken;
    void taken.then(() => release?.());
  };

  #show(message: AppendMessage, isSteered: boolean): PendingEntry {
    const text = contentTextOf(message.content);
    const attachmentPreview = attachmentPreviewOf(message);
    const label = promptLabel({ text, attachmentParts: attachmentFileParts(message) });
    const id = crypto.randomUUID();
    const item: QueuedPromptItem = { id, prompt: label, text, ...(attachmentPreview && { attachmentPreview }) };
    const entry: PendingEntry = { item, message, isDirect: this.#isFree(isSteered), held: [], isRemoved: false };
    if (entry.isDirect) {
      const chatId = this.#options.chatId();
      const { threadKey } = this;
      this.#options.sent.add({
        id,
        threadKey,
        createdAt: Date.now(),
        parts: partsOfMessage(message),
        ...(chatId && { chatId }),
      });
    }
    this.#setPending([...this.#pending, entry]);
    return entry;
  }

  #isFree(isSteered: boolean): boolean {
    const chatId = this.#options.chatId();
    if (chatId === undefined) return true;
    if (isSteered || this.#driver?.isRunning() || this.#options.chatWorking()) return false;
    this.#refresh();
    const { items, sending, editing } = this.#view;
    const isFirst = this.#pending.length === 0 && !this.#options.sent.getAll().some((one) => one.chatId === chatId);
    return isFirst && items.length === 0 && !sending && !editing;
  }

  async #handOver(
    entry: PendingEntry,
    before: Promise<unknown>,
    isSteered: boolean,
    release?: (take: TakeWords) => void,
  ): Promise<void> {
    const { item, message } = entry;
    const chat = this.#driver?.openChat() ?? Promise.reject(new Error('The thread has gone.'));
    const prepared = preparePrompt(message, chat, this.#options.prompt);
    const [chatId] = await Promise.all([chat, before]).catch(() => []);
    if (chatId === undefined) return this.#giveBack(entry);
    try {
      const { prompt, failure } = await prepared;
      if (entry.isRemoved) return;
      const queues = this.#options.queue();
      if (!queues) throw new Error("The prompt couldn't be queued.");
      entry.isHandedOver = true;
      const messageId = createAgentId('msg');
      this.#options.sent.update(item.id, { chatId, messageId, handedOverAt: Date.now() });
      const reason = failure === undefined ? undefined : messageOf(failure, 'Its model is not ready.');
      const record = {
        chatId,
        id: item.id,
        messageId,
        prompt,
        ...(isSteered && { steer: true }),
        ...(reason !== undefined && { failed: true, failure: reason }),
      };
      let taken: Promise<void> | undefined;
      release?.((draft) => (taken = queues.methods.enqueue({ ...record, draft })));
      await (taken ?? queues.methods.enqueue(record));
    } catch (error) {
      this.#options.onError(error);
      this.#giveBack(entry);
      if (!entry.isRemoved) this.#options.onNotQueued?.();
      return;
    }
    entry.viewWhenAnswered = this.#readView();
    for (const operation of entry.held) operation();
    this.#follow();
    this.#options.onTaken?.(chatId);
  }

  #giveBack(entry: PendingEntry): void {
    this.#options.sent.remove(entry.item.id);
    this.#setPending(this.#pending.filter((one) => one !== entry));
    if (!entry.isRemoved) this.#driver?.returnToComposer(entry.message);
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
      edit: (id, message) => this.#whenQueued(id, () => this.#commitText(id, contentTextOf(message.content))),
      remove: (id) => this.#remove(id),
      __internal_notifyCancelled: () => this.#stopped(),
    };
  }

  /** The person stopped the agent. A prompt that is still being made ready does not start it again. */
  #stopped(): void {
    for (const entry of this.#pending.filter(({ isDirect, isHandedOver }) => isDirect && !isHandedOver)) {
      this.#giveBack(entry);
      entry.isRemoved = true;
    }
    this.#call((queues, chatId) => queues.methods.stopped({ chatId }));
  }

  #move(id: string, placement: Placement): void {
    if (placement.lane === 'steer') {
      this.#whenQueued(id, () => this.#call((queues, chatId) => queues.methods.steer({ chatId, id })));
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
    const entry = this.#pending.find(({ item }) => item.id === id);
    const remove = () => this.#call((queues, chatId) => queues.methods.remove({ chatId, id }));
    if (!entry) return remove();
    entry.isRemoved = true;
    entry.held.push(remove);
    this.#setPending(this.#pending.filter((one) => one !== entry));
  }

  #commitText(id: string, text: string): void {
    this.#call(async (queues, chatId) => {
      const record = await prepareText(withoutEmptyEnds(text), this.#options.prompt);
      return queues.methods.commitEdit({ chatId, id, text: record });
    });
  }

  /** Holds back what cannot be done before the main process has the prompt. */
  #whenQueued(id: string, operation: () => void): void {
    const entry = this.#pending.find(({ item, viewWhenAnswered }) => item.id === id && !viewWhenAnswered);
    if (entry) entry.held.push(operation);
    else operation();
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

  /** Prompts that were to go out at once may have to wait, or come back from the agent. */
  #follow(): void {
    this.#refresh();
    for (const { id } of this.#options.sent.getAll()) {
      const item = this.#view.items.find((one) => one.id === id);
      if (!item) continue;
      this.#options.sent.remove(id);
      if (item.failure !== undefined) this.#options.onNotSent?.(item.failure);
    }
  }

  #refresh(isNotifying = true): void {
    const view = this.#readView();
    const queued = new Set(view.items.map(({ id }) => id));
    const pending = this.#pending.filter(
      ({ item, viewWhenAnswered }) => !viewWhenAnswered || (!queued.has(item.id) && viewWhenAnswered === view),
    );
    if (view === this.#view && pending.length === this.#pending.length) return;
    this.#view = view;
    this.#setPending(pending, isNotifying);
  }

  /** What the queue shows: what the main process has, and what is on its way there to wait. */
  get #listed(): readonly QueuedPromptItem[] {
    const { items } = this.#view;
    const queued = new Set(items.map(({ id }) => id));
    const onTheWay = this.#pending.filter(({ item, isDirect }) => !isDirect && !queued.has(item.id));
    return [...items, ...onTheWay.map(({ item }) => item)];
  }

  #setPending(pending: readonly PendingEntry[], isNotifying = true): void {
    this.#pending = pending;
    const { editing } = this.#view;
    if (this.#localEdit && editing?.id === this.#localEdit.id) this.#localEdit.isKnown = true;
    else if (editing || this.#localEdit?.isKnown) this.#localEdit = undefined;
    this.#adapter = this.#createAdapter(this.#listed.map(toKitItem));
    this.#version++;
    if (isNotifying) for (const listener of this.#listeners) listener();
  }
}

export const createQueueAdapter = (options: QueueAdapterOptions): QueueController => new QueueController(options);
