import { Listeners } from '@vorn/kernel';
import type { RevealOutcome } from '@vorn/plugin-work-sessions/contracts';

const OPENING_MS = 10_000;
const LOADING_MS = 60_000;

/** The end of the chat, or a passage: its message, and the stored anchor. */
export type RevealTarget = 'latest' | { messageId: string; anchor: string };

export interface RevealRequest {
  chatId: string;
  target: RevealTarget;
  /** False once it has its answer, also because the person wants to see something else. */
  isOpen: () => boolean;
  resolve: (outcome: RevealOutcome) => void;
}

/** Holds what the window was last asked to show, until the chat that has it is there. A newer wish ends the older. */
export class SavedRevealQueue {
  #current: RevealRequest | undefined;
  #isTaken = false;
  #timer: ReturnType<typeof setTimeout> | undefined;
  readonly #listeners = new Listeners();

  request(chatId: string, target: RevealTarget): Promise<RevealOutcome> {
    this.#current?.resolve('unavailable');
    return new Promise((settle) => {
      const request: RevealRequest = {
        chatId,
        target,
        isOpen: () => this.#current === request,
        resolve: (outcome) => {
          if (this.#current !== request) return;
          this.#current = undefined;
          clearTimeout(this.#timer);
          settle(outcome);
        },
      };
      this.#current = request;
      this.#isTaken = false;
      this.#wait(request, OPENING_MS);
      this.#listeners.notify();
    });
  }

  /** What the chat is to show, while nobody has taken it. */
  pending(chatId: string): RevealRequest | undefined {
    return !this.#isTaken && this.#current?.chatId === chatId ? this.#current : undefined;
  }

  /** Whoever takes it answers it. */
  take(chatId: string): RevealRequest | undefined {
    const request = this.pending(chatId);
    if (!request) return undefined;
    this.#isTaken = true;
    clearTimeout(this.#timer);
    return request;
  }

  /** The chat is open, and its messages are on their way. */
  keepWaiting(chatId: string): void {
    const request = this.pending(chatId);
    if (request) this.#wait(request, LOADING_MS);
  }

  cancel(chatId: string): void {
    this.pending(chatId)?.resolve('unavailable');
  }

  readonly subscribe = (listener: () => void): (() => void) => this.#listeners.add(listener);

  #wait(request: RevealRequest, milliseconds: number): void {
    clearTimeout(this.#timer);
    this.#timer = setTimeout(() => request.resolve('unavailable'), milliseconds);
  }
}
