/*
 * Joins two kinds of events into one report per user message. `message.updated` tells whose
 * message it is, and a later text part brings the words; the id then moves from `#waiting` to
 * `#reported`, which keeps further updates from reporting it again.
 */
import { isRecord } from '@vorn/kernel';
import type { ModelRef } from '../../../contracts';
import type { ChatEvent } from './chatActivity';
import { nonEmptyText } from './chatInfo';

const MAX_MESSAGES = 500;

export interface UserMessage {
  chatId: string;
  messageId: string;
  text: string;
  model?: ModelRef;
}

type Announced = Pick<UserMessage, 'chatId' | 'model'>;

function remember<Value>(messages: Map<string, Value>, id: string, value: Value): void {
  messages.set(id, value);
  // A Map iterates in insertion order, so its first key is the oldest: adding a 501st id drops the
  // first one.
  const [oldest] = messages.keys();
  if (messages.size > MAX_MESSAGES && oldest !== undefined) messages.delete(oldest);
}

/** Tells of each message of the user once, when its first words arrive. */
export class UserMessageWatcher {
  readonly #waiting = new Map<string, Announced>();
  readonly #reported = new Map<string, true>();

  observe({ type, properties }: ChatEvent): UserMessage | undefined {
    if (type === 'message.updated') this.#noteMessage(properties.info);
    return type === 'message.part.updated' ? this.#noteText(properties.part) : undefined;
  }

  #noteMessage(info: unknown): void {
    if (!isRecord(info) || info.role !== 'user') return;
    const [id, chatId] = [nonEmptyText(info.id), nonEmptyText(info.sessionID)];
    if (!id || !chatId || this.#waiting.has(id) || this.#reported.has(id)) return;
    const { providerID, modelID } = isRecord(info.model) ? info.model : {};
    const [aiProviderId, modelId] = [nonEmptyText(providerID), nonEmptyText(modelID)];
    // The model is left out unless both of its ids are there.
    remember(this.#waiting, id, { chatId, ...(aiProviderId && modelId && { model: { aiProviderId, modelId } }) });
  }

  #noteText(part: unknown): UserMessage | undefined {
    if (!isRecord(part) || part.type !== 'text' || part.synthetic || part.ignored) return undefined;
    const messageId = nonEmptyText(part.messageID);
    const message = messageId && this.#waiting.get(messageId);
    const text = nonEmptyText(part.text);
    // A blank part leaves the message waiting, so that a later update with real words still
    // reports it.
    if (!messageId || !message || !text || text.trim() === '') return undefined;
    this.#waiting.delete(messageId);
    remember(this.#reported, messageId, true);
    return { ...message, messageId, text };
  }
}
