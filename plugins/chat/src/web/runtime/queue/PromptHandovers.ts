import { type DomainObjectHandle, isKernelError, messageOf } from '@vorn/kernel';
import type { promptQueuesObject } from '@vorn/plugin-chat/contracts';
import type { KeepSent, KeptPrompt } from '../../composer/service/SentPrompts';
import { bringFiles } from './bringFiles';
import { preparePrompt, type PromptChoices } from './preparePrompt';
import type { Prompt, Prompts } from './Prompts';

export type Queues = DomainObjectHandle<typeof promptQueuesObject>;

export const NOT_READY = 'Its model is not ready.';

export interface HandoverOptions {
  queue: () => Queues | undefined;
  choices: () => PromptChoices;
  /** Where prompts stand until the agent is at work on them. */
  prompts: Prompts;
  /** Keeps the words of a prompt until the main process has them. */
  keepSent: KeepSent;
  onError: (error: unknown) => void;
  /** The main process has a prompt. */
  onTaken?: () => void;
  /** A prompt went back into the composer, as the queue would not have it. */
  onNotQueued?: () => void;
}

interface Handover {
  words: KeptPrompt;
  /** The main process may have it already. */
  isCalled: boolean;
  /** What was done to it meanwhile. */
  held: (() => void)[];
  /** Tells that it was removed, or is back in the composer. */
  end: () => void;
  ended: Promise<void>;
}

interface Destination {
  isSteered: boolean;
  openChat: () => string | Promise<string>;
}

/**
 * All windows hand over the prompts of a chat one after the other, as they were sent: one that takes long to be ready does
 * not lose its place. When a window dies its prompts hold up nobody.
 */
const inTurn = (chatId: string, handOver: () => Promise<void>): Promise<void> =>
  navigator.locks.request(`vorn.chat/prompts/${chatId}`, handOver);

/** The prompts of a thread on their way from this window to the main process. */
export class PromptHandovers {
  readonly #options: HandoverOptions;
  readonly #onQueued: () => void;
  readonly #handovers = new Map<string, Handover>();
  /** A window's first lock is slow to ask for, and the next ones would pass it: until this has ended they wait. */
  #firstLock: Promise<unknown> | undefined;

  constructor(options: HandoverOptions, onQueued: () => void) {
    this.#options = options;
    this.#onQueued = onQueued;
    this.#firstLock = navigator.locks.query().finally(() => (this.#firstLock = undefined));
  }

  begin(prompt: Prompt, destination: Destination): void {
    const { chatId, createdAt: sentAt, isWaiting } = prompt;
    const sentTo = chatId === undefined ? undefined : { chatId, sentAt, isWaiting };
    const words = this.#options.keepSent(prompt.message, sentTo);
    let end = () => {};
    const ended = new Promise<void>((resolve) => (end = resolve));
    const handover = { words, isCalled: false, held: [], end, ended };
    this.#handovers.set(prompt.id, handover);
    this.#options.prompts.add(prompt);
    void words.returned.then(() => this.#takeBack(prompt.id));
    void this.#handOver(prompt, destination, handover);
  }

  /** Holds back what cannot be done before the main process has the prompt. */
  whenQueued(id: string, operation: () => void): void {
    const handover = this.#handovers.get(id);
    if (handover) handover.held.push(operation);
    else operation();
  }

  /** Takes back a prompt; `removeQueued` is for one that the main process has. */
  remove(id: string, removeQueued: () => void): void {
    const handover = this.#takeBack(id);
    if (!handover) removeQueued();
    else if (handover.isCalled) handover.held.push(removeQueued);
    else handover.words.drop();
  }

  /** Gives a prompt back to the composer, unless somebody did something else with it. */
  #giveBack(id: string): boolean {
    const handover = this.#takeBack(id);
    handover?.words.giveBack();
    return handover !== undefined;
  }

  #takeBack(id: string): Handover | undefined {
    const handover = this.#handovers.get(id);
    if (!handover) return undefined;
    this.#handovers.delete(id);
    this.#options.prompts.remove(id);
    handover.end();
    return handover;
  }

  async #handOver({ id, message, createdAt }: Prompt, destination: Destination, handover: Handover): Promise<void> {
    const { choices, prompts, queue, onError, onNotQueued, onTaken } = this.#options;
    const { isSteered, openChat } = destination;
    const chat = openChat();
    const prepared = preparePrompt(message, chat, choices).then(async ({ prompt, ...rest }) => ({
      ...rest,
      prompt: await bringFiles(prompt, queue()),
    }));
    // Without a pause when the chat is there: the prompt takes its place before anything is drawn.
    const chatId = typeof chat === 'string' ? chat : await chat.catch(() => undefined);
    if (chatId === undefined) return void this.#giveBack(id);
    // The pane that opens for a new chat shows it from the start.
    if (typeof chat !== 'string') {
      prompts.update(id, { chatId });
      handover.words.showIn({ chatId, sentAt: createdAt });
    }
    try {
      if (this.#firstLock) await this.#firstLock;
      await inTurn(chatId, async () => {
        const ready = await Promise.race([handover.ended, prepared]);
        if (!ready) return;
        const { prompt, failure } = ready;
        const queues = queue();
        if (!queues) throw new Error("The prompt couldn't be queued.");
        handover.isCalled = true;
        const reason = failure === undefined ? undefined : messageOf(failure, NOT_READY);
        await handover.words.handOver((words) =>
          queues.methods.enqueue({
            chatId,
            id,
            prompt,
            createdAt,
            words,
            ...(isSteered && { steer: true }),
            ...(reason !== undefined && { failed: true, failure: reason }),
          }),
        );
      });
    } catch (error) {
      const isBack = this.#giveBack(id);
      // Its words are in the composer already, or were deleted with their session.
      if (isKernelError(error, 'NOT_FOUND')) return;
      onError(error);
      if (isBack) onNotQueued?.();
      return;
    }
    if (!handover.isCalled) return;
    this.#handovers.delete(id);
    for (const operation of handover.held) operation();
    this.#onQueued();
    // The main process has neither sent it nor lets it wait any more: its turn was quick.
    if (prompts.find(id)?.messageId === undefined) prompts.end(id);
    onTaken?.();
  }
}
