import { createAgentId } from '@vorn/agent-client';
import { messageOf } from '@vorn/kernel';
import {
  promptLabel,
  type PromptQueueView,
  QueuedPrompt,
  type QueuedText,
  type QueuedPromptItem,
  type SentPromptItem,
  withEditedText,
} from '../../contracts';
import { z } from 'zod';

/** How long a sent prompt may take to make the chat work before the next one follows. */
const START_TIMEOUT_MS = 15_000;

interface QueueEntry {
  id: string;
  prompt: QueuedPrompt;
  /** When the user sent it; unknown after a restart. */
  createdAt?: number | undefined;
  /** False while the prompt is being sent. */
  isVisible: boolean;
  item: QueuedPromptItem;
  /** Under this id it was sent, and nobody knows whether it has arrived. */
  messageId?: string | undefined;
  /** The agent that the person wants now, should the prompt's own be gone. By itself the queue chooses no other. */
  otherAgent?: string | undefined;
}

/** What of a queue outlives the program. */
export const SavedQueue = z.object({
  prompts: z.array(z.object({ id: z.string(), prompt: QueuedPrompt, messageId: z.string().optional() })),
  edit: z.object({ id: z.string(), draft: z.string() }).nullable(),
});
export type SavedQueue = z.infer<typeof SavedQueue>;

export interface PromptQueueHost {
  /** When the chat was last changed: a new prompt is later, also when the clock was set back meanwhile. */
  chatTime(): number;
  /** Sent again under the same id, a prompt still arrives once. */
  send(prompt: QueuedPrompt, messageId: string, otherAgent?: string): Promise<void>;
  hasArrived(messageId: string): Promise<boolean>;
  /** Stops the chat's running turn. */
  abort(): Promise<void>;
  /** Writes the queue to the disk now: a prompt has come, is about to leave, or has arrived. */
  save(): void;
  changed(): void;
}

interface EnqueueOptions {
  steer?: boolean | undefined;
  failed?: boolean | undefined;
  failure?: string | undefined;
  createdAt?: number | undefined;
}

type Phase =
  | { name: 'idle' }
  | { name: 'cancelling'; entryId: string }
  | { name: 'sending'; entryId: string; /** The person does not want its answer any more. */ isStopped?: true };

const IDLE: Phase = { name: 'idle' };

function itemOf(id: string, prompt: QueuedPrompt): QueuedPromptItem {
  const { text, attachmentParts, attachmentPreview, model } = prompt;
  return {
    id,
    prompt: promptLabel(prompt),
    text,
    ...(attachmentPreview && attachmentParts.length > 0 && { attachmentPreview }),
    ...(model && { model }),
  };
}

/** The prompts that wait for one chat. Each leaves when the chat has worked on the one before it and is idle again. */
export class ChatPromptQueue {
  readonly #host: PromptQueueHost;
  #entries: QueueEntry[] = [];
  #isPaused = false;
  #edit: { id: string; draft: string } | null = null;
  #phase: Phase = IDLE;
  /** Goes out before all others, as soon as the chat can take it. */
  #steerTarget: string | null = null;
  #isWorking: boolean | undefined;
  /** Runs from a send until the chat is seen working on it: until then its idleness is that of before. */
  #startTimer: NodeJS.Timeout | undefined;
  /** Shows in place of its message, for those who do not have that yet. */
  #sent: SentPromptItem | undefined;

  constructor(host: PromptQueueHost, isWorking: boolean | undefined, saved?: SavedQueue) {
    this.#host = host;
    this.#isWorking = isWorking;
    if (!saved) return;
    this.#entries = saved.prompts.map((prompt) => ({
      ...prompt,
      isVisible: true,
      item: itemOf(prompt.id, prompt.prompt),
    }));
    this.#edit = saved.edit;
    // Nobody expects a program that has just been started to go on by itself.
    this.#isPaused = this.#entries.length > 0;
    void this.#dropArrived();
  }

  get saved(): SavedQueue {
    const prompts = this.#entries.map(({ id, prompt, messageId }) => ({ id, prompt, ...(messageId && { messageId }) }));
    return { prompts, edit: this.#edit };
  }

  /** What windows see, or undefined when there is nothing to see. */
  get view(): PromptQueueView | undefined {
    const items = this.#visible.map(({ item }) => item);
    const sending = this.#isSending;
    const sent = this.#sent;
    if (items.length === 0 && !this.#isPaused && !this.#edit && !sending && !sent) return undefined;
    return { items, paused: this.#isPaused, editing: this.#edit, sending, ...(sent && { sent }) };
  }

  get isFinished(): boolean {
    return this.#entries.length === 0 && this.#phase === IDLE && this.#startTimer === undefined;
  }

  enqueue(
    id: string,
    prompt: QueuedPrompt,
    { steer, failed, failure, createdAt = Date.now() }: EnqueueOptions = {},
  ): void {
    if (this.#find(id)) return;
    // A prompt that arrives while the chat is idle goes out at once, whatever waits or is paused before it.
    const goesOut = !steer && !failed && this.#canSend;
    const item = { ...itemOf(id, prompt), ...(failure !== undefined && { failure }) };
    const before = this.#entries.findLastIndex((entry) => (entry.createdAt ?? 0) <= createdAt);
    this.#entries.splice(before + 1, 0, { id, prompt, createdAt, isVisible: true, item });
    if (goesOut) return this.#send(id);
    if (failed) this.#isPaused = true;
    this.#host.save();
    this.#changed();
    if (steer) this.steer(id);
    else this.#pump();
  }

  steer(id: string, otherAgent?: string): void {
    const entry = this.#find(id);
    if (this.#phase !== IDLE || !entry || this.#edit?.id === id) return;
    entry.otherAgent = otherAgent;
    this.#steerTarget = id;
    if (this.#canSend) this.#pump();
    else void this.#abortFor(id);
  }

  remove(id: string): void {
    if (this.#isBound(id) || !this.#find(id)) return;
    this.#drop(id);
    this.#changed();
    this.#pump();
  }

  /** The person stopped the chat: what waits must not start it again. */
  stopped(): void {
    if (this.#phase.name === 'sending') this.#phase.isStopped = true;
    if (this.#visible.length > 0) this.setPaused(true);
  }

  clear(): void {
    this.#entries = [];
    this.#steerTarget = null;
    this.#edit = null;
    this.#sent = undefined;
    this.#changed();
  }

  setPaused(isPaused: boolean): void {
    if (this.#isPaused === isPaused) return;
    this.#isPaused = isPaused;
    this.#changed();
    this.#pump();
  }

  reorder(ids: readonly string[]): void {
    const visible = this.#visible;
    const named = [...new Set(ids)].flatMap((id) => visible.find((entry) => entry.id === id) ?? []);
    const ordered = [...named, ...visible.filter((entry) => !named.includes(entry))];
    if (ordered.every((entry, index) => entry === visible[index])) return;
    const next = ordered.values();
    this.#entries = this.#entries.map((entry) => (entry.isVisible ? (next.next().value ?? entry) : entry));
    this.#changed();
  }

  /** Answers the text to edit, or null when the prompt is leaving or gone. */
  beginEdit(id: string): string | null {
    if (this.#edit?.id === id) return this.#edit.draft;
    const entry = this.#find(id);
    if (!entry || this.#isBound(id)) return null;
    this.#edit = { id, draft: entry.prompt.text };
    this.#changed();
    return entry.prompt.text;
  }

  setEditDraft(draft: string): void {
    if (!this.#edit || this.#edit.draft === draft) return;
    this.#edit = { ...this.#edit, draft };
    this.#changed();
  }

  commitEdit(id: string, text: QueuedText): boolean {
    const entry = this.#edit?.id === id ? this.#find(id) : undefined;
    const prompt = entry?.isVisible && withEditedText(entry.prompt, text);
    if (!entry || !prompt) return false;
    Object.assign(entry, { prompt, item: itemOf(id, prompt), messageId: undefined });
    this.cancelEdit();
    return true;
  }

  cancelEdit(): void {
    if (!this.#edit) return;
    this.#edit = null;
    this.#changed();
    this.#pump();
  }

  /** Undefined: nobody knows, and nothing is sent. */
  setWorking(isWorking: boolean | undefined, hasFailed = false): void {
    if (this.#isWorking === isWorking) return;
    // What waits was written for a turn that gets done. An agent that is gone has ended in the middle of it.
    const isUnfinished = hasFailed || isWorking === undefined;
    if (!isWorking && isUnfinished && (this.#isWorking || this.#isSending) && this.#visible.length > 0) {
      this.setPaused(true);
    }
    const wasAway = this.#isWorking === undefined;
    this.#isWorking = isWorking;
    if (wasAway) void this.#dropArrived();
    if (isWorking && this.#startTimer) {
      this.#endStart();
      this.#changed();
    } else if (this.#sent) {
      this.#changed();
    }
    this.#pump();
  }

  dispose(): void {
    this.#endStart();
    this.#entries = [];
    this.#steerTarget = null;
  }

  get #visible(): QueueEntry[] {
    return this.#entries.filter(({ isVisible }) => isVisible);
  }

  get #isSending(): boolean {
    return this.#phase.name === 'sending' || this.#startTimer !== undefined;
  }

  get #canSend(): boolean {
    return this.#phase === IDLE && this.#isWorking === false && this.#startTimer === undefined;
  }

  #find(id: string): QueueEntry | undefined {
    return this.#entries.find((entry) => entry.id === id);
  }

  /** On its way out, so neither edited nor removed. */
  #isBound(id: string): boolean {
    return this.#steerTarget === id || (this.#phase.name !== 'idle' && this.#phase.entryId === id);
  }

  #drop(id: string): void {
    this.#entries = this.#entries.filter((entry) => entry.id !== id);
    if (this.#edit?.id === id) this.#edit = null;
  }

  #changed(): void {
    if (this.#entries.length === 0) this.#isPaused = false;
    if (!this.#isSending && !this.#isWorking) this.#sent = undefined;
    this.#host.changed();
  }

  #pump(): void {
    if (!this.#canSend) return;
    const first = this.#isPaused || this.#edit ? undefined : this.#entries[0]?.id;
    const next = this.#steerTarget ?? first;
    this.#steerTarget = null;
    if (next !== undefined) this.#send(next);
  }

  #send(id: string): void {
    const entry = this.#find(id);
    if (!entry) return;
    const phase: Phase & { name: 'sending' } = { name: 'sending', entryId: id };
    this.#phase = phase;
    this.#startTimer = setTimeout(() => {
      this.#startTimer = undefined;
      this.#changed();
      this.#pump();
    }, START_TIMEOUT_MS);
    entry.isVisible = false;
    entry.item = itemOf(id, entry.prompt);
    const sentAt = Math.max(Date.now(), this.#host.chatTime() + 1);
    entry.messageId ??= createAgentId('msg', sentAt);
    this.#sent = { ...entry.item, messageId: entry.messageId, sentAt };
    this.#changed();
    this.#host.save();
    void this.#host
      .send(entry.prompt, entry.messageId, entry.otherAgent)
      .then(
        () => {
          this.#drop(id);
          this.#host.save();
          // Until now the agent had nothing to stop.
          if (phase.isStopped) void this.#host.abort().catch(() => {});
        },
        (error: unknown) => this.#takeBack(entry, messageOf(error)),
      )
      .then(() => this.#settle());
  }

  /** A prompt that could not be sent waits for the person, unless they dropped it meanwhile. */
  async #takeBack(entry: QueueEntry, failure: string): Promise<void> {
    await this.#dropIfArrived(entry);
    this.#endStart();
    this.#sent = undefined;
    if (!this.#entries.includes(entry)) return;
    entry.isVisible = true;
    entry.otherAgent = undefined;
    entry.item = { ...entry.item, failure };
    this.#isPaused = true;
  }

  /** The program or the agent may have ended after the prompt had arrived and before that was known here. */
  async #dropIfArrived(entry: QueueEntry): Promise<void> {
    const { id, messageId } = entry;
    if (messageId === undefined) return;
    const hasArrived = await this.#host.hasArrived(messageId).catch(() => undefined);
    // While nobody knows, it keeps its id: sent again, it cannot arrive twice.
    if (hasArrived === undefined || entry.messageId !== messageId) return;
    entry.messageId = undefined;
    if (hasArrived) this.#drop(id);
    this.#host.save();
  }

  async #dropArrived(): Promise<void> {
    const unsure = this.#entries.filter((entry) => entry.messageId !== undefined && entry.isVisible);
    if (unsure.length === 0 || this.#isWorking === undefined) return;
    await Promise.all(unsure.map((entry) => this.#dropIfArrived(entry)));
    this.#changed();
  }

  async #abortFor(id: string): Promise<void> {
    this.#phase = { name: 'cancelling', entryId: id };
    try {
      await this.#host.abort();
    } catch {
      // The agent works on: the prompt waits, and the queue shows that it does.
      this.#steerTarget = null;
      this.#isPaused = true;
    }
    this.#settle();
  }

  #settle(): void {
    this.#phase = IDLE;
    this.#changed();
    this.#pump();
  }

  #endStart(): void {
    clearTimeout(this.#startTimer);
    this.#startTimer = undefined;
  }
}
