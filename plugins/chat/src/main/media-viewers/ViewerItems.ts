import { type MediaItem, mediaItemSize } from '../../contracts';

/** For all viewers together, in characters. */
const BUDGET = 100_663_296;

/** The media of each viewer by its key, the least recently used first. */
export class ViewerItems {
  readonly #items = new Map<string, readonly MediaItem[]>();

  keys(): string[] {
    return [...this.#items.keys()];
  }

  has(key: string): boolean {
    return this.#items.has(key);
  }

  get(key: string): readonly MediaItem[] | undefined {
    const items = this.#items.get(key);
    if (items) this.#touch(key, items);
    return items;
  }

  /** Answers the viewers that lost their media to make room. */
  put(key: string, items: readonly MediaItem[]): string[] {
    this.#touch(key, items);
    let total = [...this.#items.values()].reduce((sum, each) => sum + sizeOf(each), 0);
    const dropped: string[] = [];
    for (const [other, each] of this.#items) {
      if (total <= BUDGET || other === key) break;
      total -= sizeOf(each);
      dropped.push(other);
    }
    return dropped;
  }

  delete(key: string): void {
    this.#items.delete(key);
  }

  #touch(key: string, items: readonly MediaItem[]): void {
    this.#items.delete(key);
    this.#items.set(key, items);
  }
}

const sizeOf = (items: readonly MediaItem[]): number => items.reduce((sum, item) => sum + mediaItemSize(item), 0);
