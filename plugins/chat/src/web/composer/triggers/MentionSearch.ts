import type { MentionContext, MentionItem } from '@vorn/plugin-chat/contracts';
import { mentionSourceKey } from '../mentions/mentionTokens';
import type { MentionSource } from '../mentions/resolveMentionsInParts';
import type { Icon } from './directives';
import type { TriggerAdapter, TriggerItem } from '../../runtime/thread/kit';

const MAX_RESULTS = 50;

type Place = Omit<MentionContext, 'signal'>;

export interface MentionResults {
  /** Another one with each result: the chat kit then asks anew. */
  adapter: TriggerAdapter;
  isLoading: boolean;
}

/**
 * Searches a source for what is typed. The chat kit asks while it draws and wants an answer at once, so it gets what is
 * known: the results for these letters, or else those shown last, until the search has ended.
 */
export class MentionSearch {
  readonly icons = new Map<string, Icon>();
  readonly #source: MentionSource;
  readonly #place: Place;
  readonly #results = new Map<string, TriggerItem[]>();
  readonly #listeners = new Set<() => void>();
  #shown: TriggerItem[] = [];
  #running: { query: string; abort: AbortController } | undefined;
  #snapshot: MentionResults;

  constructor(source: MentionSource, place: Place) {
    this.#source = source;
    this.#place = place;
    this.#snapshot = this.#createSnapshot();
  }

  readonly getSnapshot = (): MentionResults => this.#snapshot;

  readonly subscribe = (listener: () => void): (() => void) => {
    this.#listeners.add(listener);
    return () => {
      this.#listeners.delete(listener);
      if (this.#listeners.size === 0) this.#stop();
    };
  };

  /** The list was closed: what there is may be something else when it opens again. */
  readonly forget = (): void => {
    this.#stop();
    this.#results.clear();
    this.#shown = [];
    this.#announce();
  };

  #createSnapshot(): MentionResults {
    const search = (query: string) => this.#search(query);
    return {
      adapter: { categories: () => [], categoryItems: () => search(''), search },
      isLoading: this.#running !== undefined,
    };
  }

  #announce(): void {
    this.#snapshot = this.#createSnapshot();
    for (const listener of this.#listeners) listener();
  }

  #stop(): void {
    this.#running?.abort.abort();
    this.#running = undefined;
  }

  #search(query: string): TriggerItem[] {
    const known = this.#results.get(query);
    if (known) this.#shown = known;
    else this.#start(query);
    return this.#shown;
  }

  #start(query: string): void {
    if (this.#running?.query === query) return;
    this.#stop();
    const abort = new AbortController();
    this.#running = { query, abort };
    // Nothing may change while the kit draws.
    queueMicrotask(() => {
      if (abort.signal.aborted) return;
      this.#announce();
      void this.#run(query, abort.signal);
    });
  }

  async #run(query: string, signal: AbortSignal): Promise<void> {
    const { key, implementation } = this.#source;
    let found: readonly MentionItem[] = [];
    try {
      found = (await implementation?.search(query, { ...this.#place, signal })) ?? [];
    } catch (error) {
      if (!signal.aborted) console.warn(`[vorn.chat] ${key} could not search mentions`, error);
    }
    if (signal.aborted) return;
    for (const { id, icon } of found) if (icon) this.icons.set(id, icon);
    if (this.#results.size >= MAX_RESULTS) this.#results.clear();
    const type = mentionSourceKey(key);
    const items = found.map(({ id, label, detail }) => ({
      id,
      type,
      label,
      ...(detail && detail !== label && { description: detail }),
    }));
    this.#results.set(query, items);
    this.#running = undefined;
    this.#announce();
  }
}
