import { randomUUID } from 'node:crypto';
import { messageOf } from '@vorn/kernel';
import type { ChatRecord } from '../../../contracts';
import type { ChatClient } from './ChatClient';

interface RunningWait {
  token: string;
  controller: AbortController;
}

interface CompletionWaitsOptions {
  published: (chatId: string) => ChatRecord | undefined;
  /** The server to ask; undefined while nobody would hear its answer. */
  server: () => { client: ChatClient; globalDirectory: string } | undefined;
  onEnded: () => void;
  warn: (sentence: string) => void;
}

/** Only what the user started completes, and a failure is no completion. */
const canComplete = (chat: ChatRecord | undefined): chat is ChatRecord =>
  chat?.parentId === null && chat.activity.lastError === undefined;

/** After a turn, waits until the chat and all its subagents have nothing left to do. */
export class CompletionWaits {
  readonly #options: CompletionWaitsOptions;
  readonly #waits = new Map<string, RunningWait | 'wanted'>();

  constructor(options: CompletionWaitsOptions) {
    this.#options = options;
  }

  get isWaiting(): boolean {
    return this.#waits.size > 0;
  }

  want(chatId: string): void {
    if (this.#waits.has(chatId)) return;
    this.#waits.set(chatId, 'wanted');
    this.start(chatId);
  }

  startWanted(): void {
    for (const [chatId, wait] of this.#waits) if (wait === 'wanted') this.start(chatId);
  }

  start(chatId: string): void {
    const { published, server, warn } = this.#options;
    const target = server();
    if (!target || this.#waits.get(chatId) !== 'wanted') return;
    const chat = published(chatId);
    if (!canComplete(chat)) {
      this.cancel(chatId);
      return;
    }
    const wait: RunningWait = { token: randomUUID(), controller: new AbortController() };
    this.#waits.set(chatId, wait);
    const directory = chat.directory ?? target.globalDirectory;
    target.client.drainChat(directory, chatId, wait.token, wait.controller.signal).catch((error: unknown) => {
      if (this.#waits.get(chatId) !== wait) return;
      this.cancel(chatId);
      warn(`Could not wait for Vorn chat completion: ${messageOf(error)}`);
    });
  }

  /** Answers whether the chat was waited for with this token. */
  finish(chatId: string, token: unknown): boolean {
    const wait = this.#waits.get(chatId);
    if (!wait || wait === 'wanted' || wait.token !== token) return false;
    this.cancel(chatId);
    return true;
  }

  cancel(chatId: string): void {
    const wait = this.#waits.get(chatId);
    this.#waits.delete(chatId);
    if (wait && wait !== 'wanted') wait.controller.abort();
    this.#options.onEnded();
  }

  cancelPointless(): void {
    for (const chatId of this.#waits.keys()) if (!canComplete(this.#options.published(chatId))) this.cancel(chatId);
  }

  cancelAll(): void {
    for (const chatId of this.#waits.keys()) this.cancel(chatId);
  }

  /** The stream that would bring the answers has ended: all are asked again on the next one. */
  suspend(): void {
    const chatIds = [...this.#waits.keys()];
    this.cancelAll();
    for (const chatId of chatIds) this.#waits.set(chatId, 'wanted');
  }
}
