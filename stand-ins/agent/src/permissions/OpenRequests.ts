/*
 * Keeps the requests that wait for an answer from the person, in memory and by id. `wait` adds an
 * entry, and its promise ends through `settle` or through the abort signal, either of which
 * removes the entry. The other methods look up what is still open.
 */
import { notFound } from '../http/errors';
import { NEVER_BEGUN } from '../sessions/unfinishedCalls';

type RequestRecord = { id: string; sessionID: string };
type Entry<Record, Answer> = {
  record: Record;
  directory: string;
  settle: (answer: Answer) => void;
};

/** Requests to the person that somebody waits for. */
export class OpenRequests<Record extends RequestRecord, Answer> {
  readonly #entries = new Map<string, Entry<Record, Answer>>();

  /** Waits for the answer. When the signal aborts, the request is withdrawn, and the call that made it has done nothing. */
  wait(record: Record, directory: string, signal: AbortSignal): Promise<Answer> {
    return new Promise((answered, failed) => {
      const withdraw = () => {
        this.#entries.delete(record.id);
        failed(new Error(NEVER_BEGUN));
      };
      // A signal that has already aborted fires no further event, so the listener would wait in
      // vain.
      if (signal.aborted) return withdraw();
      signal.addEventListener('abort', withdraw, { once: true });
      const settle = (answer: Answer) => {
        // Removed at once, so a caller that settles one request and then lists the rest does not
        // meet it again.
        this.#entries.delete(record.id);
        signal.removeEventListener('abort', withdraw);
        answered(answer);
      };
      this.#entries.set(record.id, { record, directory, settle });
    });
  }

  list(directory: string): Record[] {
    return [...this.#entries.values()].filter((entry) => entry.directory === directory).map(({ record }) => record);
  }

  ofSession(sessionID: string): Record[] {
    return [...this.#entries.values()].map(({ record }) => record).filter((record) => record.sessionID === sessionID);
  }

  get(requestID: string): Entry<Record, Answer> {
    // Requests already answered or withdrawn are gone too, so a second answer fails here.
    const entry = this.#entries.get(requestID);
    if (!entry) throw notFound('Request', requestID);
    return entry;
  }
}
