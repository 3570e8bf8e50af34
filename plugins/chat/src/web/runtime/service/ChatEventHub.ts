import { Listeners } from '@vorn/kernel';
import * as windowTyping from '@vorn/ui/typing';
import type { AgentEvent, AgentEventSource } from '../events/agentEvents';
import { StreamedTexts } from '../events/StreamedTexts';

/** Streamed text comes this often at most: it still flows, and the window has time for the person. */
const SHORTEST_WAIT_MS = 60;
/** Who types fast has letters between which nothing else is drawn. */
const WAIT_WHILE_TYPING_MS = 120;
const LONGEST_WAIT_MS = 250;
/** Of the window's time, what streamed text may take. */
const LARGEST_SHARE = 0.25;

type Typing = Pick<typeof windowTyping, 'isTyping' | 'onLetterShown'>;

/** Hands the window's events to all who listen, streamed text in pieces as large as a frame brings. */
export class ChatEventHub implements AgentEventSource {
  readonly #listeners = new Listeners<[event: AgentEvent]>();
  readonly #texts = new StreamedTexts();
  #timer?: ReturnType<typeof setTimeout>;
  #wait = SHORTEST_WAIT_MS;
  #stopWaitingForLetter?: () => void;
  readonly #typing: Typing;

  constructor(typing: Typing = windowTyping) {
    this.#typing = typing;
  }

  subscribe(listener: (event: AgentEvent) => void): () => void {
    return this.#listeners.add(listener);
  }

  push(event: AgentEvent): void {
    // Only text can wait. Everything else goes at once, after the text that came before it.
    if (!this.#texts.add(event)) return this.#deliver(event);
    const wait = this.#typing.isTyping() ? Math.max(this.#wait, WAIT_WHILE_TYPING_MS) : this.#wait;
    this.#timer ??= setTimeout(() => this.#deliverBetweenLetters(), wait);
  }

  dispose(): void {
    this.#stopWaiting();
    this.#texts.take();
    this.#listeners.clear();
  }

  /** A long chat takes longer to show what is new. Then it is shown less often. */
  #measure(): void {
    const began = performance.now();
    setTimeout(() => {
      const wait = (performance.now() - began) / LARGEST_SHARE;
      this.#wait = Math.min(Math.max(wait, SHORTEST_WAIT_MS), LONGEST_WAIT_MS);
    });
  }

  /** Right after a letter was shown there is the most time until the next one, which then does not have to wait. */
  #deliverBetweenLetters(): void {
    if (!this.#typing.isTyping()) return this.#deliver();
    this.#timer = setTimeout(() => this.#deliver(), LONGEST_WAIT_MS);
    this.#stopWaitingForLetter = this.#typing.onLetterShown(() => this.#deliver());
  }

  #stopWaiting(): void {
    clearTimeout(this.#timer);
    this.#timer = undefined;
    this.#stopWaitingForLetter?.();
    this.#stopWaitingForLetter = undefined;
  }

  #deliver(last?: AgentEvent): void {
    this.#stopWaiting();
    const events = [...this.#texts.take(), ...(last ? [last] : [])];
    this.#measure();
    for (const event of events) this.#listeners.notify(event);
  }
}
