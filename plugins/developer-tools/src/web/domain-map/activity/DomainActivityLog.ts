/*
 * Keeps a bounded list of recent domain activity in a form ready to show. Payloads become short
 * text on arrival, so the log doesn't hold on to the objects themselves.
 */
import type { DomainActivity } from '../model/types';

export interface ActivityEntry {
  id: number;
  domainId: string;
  kind: DomainActivity['kind'];
  name: string;
  /** How many subscribers it reached. */
  users: number;
  payload: string;
}

/** The payload as JSON, cut to a length. */
export function payloadText(payload: unknown, length: number): string {
  let text: string | undefined;
  try {
    text = JSON.stringify(payload);
  } catch {
    // Reached by values that hold themselves and by bigints, on which JSON.stringify throws.
    return '[unprintable]';
  }
  if (text === undefined) return '';
  // The ellipsis counts towards the length: 161 characters at a length of 160 become 159 plus the
  // ellipsis.
  return text.length > length ? `${text.slice(0, length - 1)}…` : text;
}

/** The latest activities, newest first. */
export class DomainActivityLog {
  readonly #limit: number;
  readonly #payloadLength: number;
  #entries: readonly ActivityEntry[] = [];
  #lastId = 0;

  constructor({ limit = 200, payloadLength = 160 } = {}) {
    this.#limit = limit;
    this.#payloadLength = payloadLength;
  }

  add(activity: DomainActivity, users: number): void {
    const { kind, domainId } = activity;
    const isEvent = activity.kind === 'event';
    const entry = {
      id: ++this.#lastId,
      domainId,
      kind,
      name: isEvent ? activity.event : 'state',
      users,
      payload: isEvent ? payloadText(activity.payload, this.#payloadLength) : '',
    };
    // Builds a new array, so a list handed out earlier never changes.
    this.#entries = [entry, ...this.#entries].slice(0, this.#limit);
  }

  entries(): readonly ActivityEntry[] {
    return this.#entries;
  }
}
