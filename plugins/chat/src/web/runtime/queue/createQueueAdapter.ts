import type { AppendMessage, ExternalStoreAdapter } from '@assistant-ui/react';
import type { DomainObjectHandle } from '@vorn/kernel';
import {
  type AttachmentPreview,
  promptLabel,
  type promptQueuesObject,
  type PromptQueueView,
  type QueuedPromptItem,
} from '@vorn/plugin-chat/contracts';
import { attachmentFileParts } from '../attachments/attachmentAdapter';
import type { PromptChoices } from '../backend/preparePrompt';
import { contentTextOf, withoutEmptyEnds } from '../state/contentText';
import { attachmentPreviewOf, buildQueuedPrompt, queuedTextOf } from './promptRecords';

type Queues = DomainObjectHandle<typeof promptQueuesObject>;
type KitQueueAdapter = NonNullable<ExternalStoreAdapter['queue']>;
type Placement = Parameters<KitQueueAdapter['move']>[1];

export interface QueueAdapterOptions {
  queue: () => Queues | undefined;
  chatId: () => string | undefined;
  /** Whether the agent works in the chat, as the program knows it. */
  chatWorking: () => boolean;
  /** Tells of every change of that. Answers what ends it. */
  followChats?: (listener: () => void) => () => void;
  prompt: PromptChoices;
  /** Keeps the words of a prompt until they have arrived. Answers what ends that. */
  keepSent?: (message: AppendMessage) => () => void;
  onError: (error: unknown) => void;
  /** A prompt was not sent and waits in the queue. */
  onNotSent?: (error: unknown) => void;
  /** A prompt went back into the composer, as the queue would not have it. */
  onNotQueued?: () => void;
}

/** How the thread sends a prompt itself, and takes one back that nobody else keeps. */
interface QueueDriver {
  send: (message: AppendMessage) => Promise<void | 'returned-to-composer'>;
  cancel: () => Promise<void>;
  returnToComposer: (message: AppendMessage) => void;
}

export interface QueueItem {
  id: string;
  prompt: string;
  parts: readonly { type: 'text'; text: string }[];
  attachmentPreview?: AttachmentPreview;
}

/** A prompt between this window and the main process. */
interface PendingEntry {
  item: QueuedPromptItem;
  /** What was done to it before the main process had it. */
  held: (() => void)[];
  isRemoved: boolean;
  viewWhenAnswered?: PromptQueueView;
}

/** How long the program may take to see the agent at work on a prompt that has arrived. */
const START_LIMIT_MS = 2000;
/** How long a prompt waits for those before it. */
const LONGEST_WAIT_MS = 15_000;

const wait = (milliseconds: number) => new Promise((resolve) => setTimeout(resolve, milliseconds));

const EMPTY_VIEW: PromptQueueView = { items: [], paused: false, editing: null, sending: false };

const toKitItem = ({ id, prompt, attachmentPreview }: QueuedPromptItem): QueueItem => ({
  id,
  prompt,
  parts: [{ type: 'text', text: prompt }],
  ...(attachmentPreview && { attachmentPreview }),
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
 * Decides for each prompt of a pane whether it goes straight to the agent or waits in the chat's queue. The queue is
 * the main process's and every window's; here is only what is still on its way there.
 */
export class QueueController {
  readonly #options: QueueAdapterOptions;
  readonly #listeners = new Set<() => void>();
  #driver?: QueueDriver;
  #isRunning = false;
  /** Settles when the agent is at work on what was sent past the queue: what waits there must not overtake that. */
  #start?: Promise<unknown>;
  #lastQueued = Promise.resolve();
  #firstPrompt?: { arrived: () => void };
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
    if (this.#listeners.size === 1) this.#refresh();
    const stop = this.#options.queue()?.subscribe(() => this.#refresh());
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

  setRunning(isRunning: boolean): void {
    this.#isRunning = isRunning;
  }

  /** The chat waits for its first prompt, which may come from another page. */
  setAwaitingFirstPrompt(isAwaiting: boolean): void {
    if (isAwaiting === (this.#firstPrompt !== undefined)) return;
    this.#firstPrompt?.arrived();
    this.#firstPrompt = undefined;
    if (isAwaiting) this.#followStart(new Promise<void>((arrived) => (this.#firstPrompt = { arrived })));
  }

  readonly pause = () => this.#call((queues, chatId) => queues.methods.pause({ chatId }));
  readonly resume = () => this.#call((queues, chatId) => queues.methods.resume({ chatId }));
  readonly reorder = (ids: string[]) => this.#call((queues, chatId) => queues.methods.reorder({ chatId, ids }));

  /** Answers the text to edit, or undefined when there is no such prompt. */
  readonly beginEdit = (id: string): string | undefined => {
    const item = [...this.#view.items, ...this.#pending.map((entry) => entry.item)].find((one) => one.id === id);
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

  #take(message: AppendMessage, isSteered: boolean): void {
    const release = this.#options.keepSent?.(message);
    const driver = this.#driver;
    const isDirect = message.startRun === false || this.#canSendDirectly(isSteered);
    const sent = driver && isDirect ? this.#send(driver, message) : this.#enqueue(message, { steer: isSteered });
    void sent.finally(release);
  }

  #canSendDirectly(isSteered: boolean): boolean {
    if (this.#options.chatId() === undefined) return true;
    if (this.#start || isSteered || this.#isRunning || this.#options.chatWorking()) return false;
    this.#refresh();
    const { items, sending, editing } = this.#view;
    return items.length === 0 && !sending && !editing && this.#pending.length === 0;
  }

  #send(driver: QueueDriver, message: AppendMessage): Promise<unknown> {
    const sent = this.#sendOrQueue(driver, message);
    this.#followStart(this.#startOf(sent));
    return sent;
  }

  /** Answers whether the agent has the prompt now. */
  async #sendOrQueue(driver: QueueDriver, message: AppendMessage): Promise<boolean> {
    try {
      return (await driver.send(message)) !== 'returned-to-composer';
    } catch (error) {
      this.#options.onError(error);
      this.#options.onNotSent?.(error);
      await this.#enqueue(message, { failed: true });
      return false;
    }
  }

  #startOf(sent: Promise<boolean>): Promise<void> {
    return new Promise((resolve) => {
      const end = () => {
        stop?.();
        resolve();
      };
      const stop = this.#options.followChats?.(() => this.#options.chatWorking() && end());
      void sent.then((isSent) => (isSent && stop ? setTimeout(end, START_LIMIT_MS) : end()));
    });
  }

  #followStart(start: Promise<void>): void {
    const all = Promise.all([this.#start, start]).then(() => {
      if (this.#start === all) this.#start = undefined;
    });
    this.#start = all;
  }

  /** One after the other: a model that takes long to be ready must not cost a prompt its place. */
  #enqueue(message: AppendMessage, how: { steer?: boolean; failed?: boolean }): Promise<void> {
    const queued = this.#enqueueAfter(this.#lastQueued, message, how);
    if (!how.failed) this.#lastQueued = queued.catch(() => {});
    return queued;
  }

  async #enqueueAfter(
    before: Promise<void>,
    message: AppendMessage,
    how: { steer?: boolean; failed?: boolean },
  ): Promise<void> {
    const [queues, chatId] = [this.#options.queue(), this.#options.chatId()];
    if (!queues || chatId === undefined) {
      this.#options.onError(new Error("The prompt couldn't be queued."));
      this.#returnToComposer(message);
      return;
    }
    const id = crypto.randomUUID();
    const text = contentTextOf(message.content);
    const attachmentPreview = attachmentPreviewOf(message);
    const label = promptLabel({ text, attachmentParts: attachmentFileParts(message) });
    const item: QueuedPromptItem = { id, prompt: label, text, ...(attachmentPreview && { attachmentPreview }) };
    const entry: PendingEntry = { item, held: [], isRemoved: false };
    this.#setPending(how.failed ? [entry, ...this.#pending] : [...this.#pending, entry]);
    try {
      const prompt = await buildQueuedPrompt(message, chatId, {
        ...this.#options.prompt,
        // What has failed waits for the person, also when its model cannot be had.
        ...(how.failed && { prepareModel: async () => {} }),
      });
      if (!how.failed) {
        await before;
        await Promise.race([this.#start, wait(LONGEST_WAIT_MS)]);
      }
      if (entry.isRemoved) return;
      const flags = { ...(how.steer && { steer: true }), ...(how.failed && { failed: true }) };
      await queues.methods.enqueue({ chatId, id, prompt, ...flags });
    } catch (error) {
      this.#setPending(this.#pending.filter((one) => one !== entry));
      this.#options.onError(error);
      if (!entry.isRemoved) this.#returnToComposer(message);
      return;
    }
    entry.viewWhenAnswered = this.#readView();
    for (const operation of entry.held) operation();
    this.#refresh();
  }

  #returnToComposer(message: AppendMessage): void {
    this.#driver?.returnToComposer(message);
    this.#options.onNotQueued?.();
  }

  // --- what the kit asks for ----------------------------------------------------------------------------------------

  #createAdapter(items: readonly QueueItem[]): KitQueueAdapter {
    return {
      items,
      steerItems: [],
      enqueue: (message) => this.#take(message, false),
      // The kit steers whenever the agent works, unless told otherwise. Only the person's own wish counts here.
      steer: (message) => this.#take(message, message.steer === true),
      move: (id, placement) => this.#move(id, placement),
      edit: (id, message) => this.#whenQueued(id, () => this.#commitText(id, contentTextOf(message.content))),
      remove: (id) => this.#remove(id),
      __internal_notifyCancelled: () => this.#call((queues, chatId) => queues.methods.stopped({ chatId })),
    };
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
      const record = await queuedTextOf(withoutEmptyEnds(text), this.#options.prompt);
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

  #setPending(pending: readonly PendingEntry[], isNotifying = true): void {
    this.#pending = pending;
    const { items, editing } = this.#view;
    if (this.#localEdit && editing?.id === this.#localEdit.id) this.#localEdit.isKnown = true;
    else if (editing || this.#localEdit?.isKnown) this.#localEdit = undefined;
    const queued = new Set(items.map(({ id }) => id));
    const onTheWay = pending.map(({ item }) => item).filter(({ id }) => !queued.has(id));
    this.#adapter = this.#createAdapter([...items, ...onTheWay].map(toKitItem));
    this.#version++;
    if (isNotifying) for (const listener of this.#listeners) listener();
  }
}

export const createQueueAdapter = (options: QueueAdapterOptions): QueueController => new QueueController(options);
