/*
 * Holds each question open until a reply, a rejection or a failed wait ends it, and publishes an
 * event to the directory at each of these steps. `ask` hands out the promise, while `reply` and
 * `reject` look up the same entry by its id, settle it with the answers or with undefined, and
 * only then tell the listeners.
 */
import type { Question, QuestionRecord, ToolCallReference } from '@vorn/agent-client';
import type { EventHub } from '../events/EventHub';
import { createId } from '../ids';
import { OpenRequests } from './OpenRequests';

type Asked = { sessionID: string; questions: Question[]; tool?: ToolCallReference };

/** Questions to the person. The answer is a list of texts for each question, or undefined when it was turned away. */
export class Questions {
  readonly #events: EventHub;
  readonly #open = new OpenRequests<QuestionRecord, string[][] | undefined>();

  constructor(events: EventHub) {
    this.#events = events;
  }

  ask(asked: Asked, directory: string, signal: AbortSignal): Promise<string[][] | undefined> {
    const record = { ...asked, id: createId('que') };
    // Opened before the event goes out, so that a listener that answers at once already finds the
    // request.
    const answer = this.#open.wait(record, directory, signal);
    this.#events.publish(directory, 'question.asked', record);
    // A wait that fails is announced like a rejection, yet the caller still gets the reason
    // thrown.
    return answer.catch((reason: unknown) => {
      this.#announceRejection(record, directory);
      throw reason;
    });
  }

  list(directory: string): QuestionRecord[] {
    return this.#open.list(directory);
  }

  reply(requestID: string, answers: string[][]): void {
    const { record, directory, settle } = this.#open.get(requestID);
    settle(answers);
    this.#events.publish(directory, 'question.replied', { sessionID: record.sessionID, requestID, answers });
  }

  reject(requestID: string): void {
    const { record, directory, settle } = this.#open.get(requestID);
    settle(undefined);
    this.#announceRejection(record, directory);
  }

  #announceRejection({ sessionID, id: requestID }: QuestionRecord, directory: string): void {
    this.#events.publish(directory, 'question.rejected', { sessionID, requestID });
  }
}
