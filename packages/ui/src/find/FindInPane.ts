import {
  findIgnoreSelector,
  findInBlocks,
  hasMissingContent,
  isDistant,
  makeWay,
  pickActiveMatch,
  readSelectionSeed,
  scrollRangeIntoView,
} from './textSearch';

interface FindState {
  open: boolean;
  query: string;
  caseSensitive: boolean;
  matches: readonly StaticRange[];
  /** The current match; -1 when there is none. */
  activeIndex: number;
}

/** A search begins when the content rests this long, and at the latest this long after the first change. */
const restMilliseconds = 100;
const longestWaitMilliseconds = 300;
/**
 * What comes into view may be drawn anew, and with another size. As long as that happens within this time after the last
 * scrolling the current match is brought back, unless the person goes elsewhere.
 */
const settlingMilliseconds = 3000;
/** What is laid out only now, above the match, would push it out of view. So it is held where it is for this long. */
const holdingMilliseconds = 1000;

/** So long a search goes on before it lets others have their turn. */
const sliceMilliseconds = 8;
const othersTurn = () => new Promise((resolve) => setTimeout(resolve));

const otherMatchesHighlight = 'vorn-find';
const currentMatchHighlight = 'vorn-find-active';

const noMatches: readonly StaticRange[] = [];

/** At most one find bar of a window is open. */
const openFind: { current: FindInPane | null } = { current: null };

function clearHighlights(): void {
  if (!('highlights' in CSS)) return;
  CSS.highlights.delete(otherMatchesHighlight);
  CSS.highlights.delete(currentMatchHighlight);
}

function paintHighlights({ matches, activeIndex }: FindState): void {
  if (!('highlights' in CSS)) return;
  if (matches.length === 0) return clearHighlights();
  const current = matches[activeIndex];
  const others = new Highlight();
  for (const match of matches) {
    if (match !== current && !isDistant(match.startContainer.parentElement)) others.add(match);
  }
  CSS.highlights.set(otherMatchesHighlight, others);
  if (current) CSS.highlights.set(currentMatchHighlight, new Highlight(current));
  else CSS.highlights.delete(currentMatchHighlight);
}

const startOf = (element: Element) =>
  new StaticRange({ startContainer: element, startOffset: 0, endContainer: element, endOffset: 0 });

/** Which match of a message it is. Messages keep their ids when they are drawn anew. */
interface MessagePlace {
  id: string;
  number: number;
}

const messageIdOf = ({ startContainer }: StaticRange) =>
  startContainer.parentElement?.closest('[data-message-id]')?.getAttribute('data-message-id');

function placeOf(matches: readonly StaticRange[], index: number): MessagePlace | undefined {
  const id = matches[index] && messageIdOf(matches[index]);
  if (id == null) return undefined;
  let first = index;
  while (first > 0 && messageIdOf(matches[first - 1]!) === id) first--;
  return { id, number: index - first };
}

const isInPage = ({ startContainer }: StaticRange) => startContainer.isConnected;

/**
 * The place of a match whose text was drawn anew, while others may have come before it and after it: it is as far as
 * before from the nearest one that has stayed.
 */
function recognise(matches: readonly StaticRange[], before: readonly StaticRange[], index: number): number {
  const earlier = before.slice(0, index).findLastIndex(isInPage);
  const stayed = earlier < 0 ? before.findIndex(isInPage) : earlier;
  const moved = stayed < 0 ? 0 : pickActiveMatch(matches, before[stayed]!) - stayed;
  return Math.min(Math.max(index + moved, 0), matches.length - 1);
}

const isFindsOwn = ({ target }: MutationRecord) =>
  (target instanceof Element ? target : target.parentElement)?.closest(findIgnoreSelector) != null;

/**
 * The search of one find bar: what is looked for, where it was found and which match is the current one. While the bar
 * is open the search follows the content.
 */
export class FindInPane {
  #state: FindState = { open: false, query: '', caseSensitive: false, matches: noMatches, activeIndex: -1 };
  #listeners = new Set<() => void>();
  #findRoot: () => Element | null = () => null;
  #findBar: () => HTMLElement | null = () => null;
  /**
   * Where the next search goes on. It does not move with the document: when streamed text is written anew, a live range
   * falls back to the start of its text node.
   */
  #anchor: StaticRange | null = null;
  #place: MessagePlace | undefined;
  #scrollPending = false;
  #scrolledAt = -Infinity;
  #stopFollowing = () => {};

  get state(): FindState {
    return this.#state;
  }

  subscribe = (listener: () => void): (() => void) => {
    this.#listeners.add(listener);
    return () => this.#listeners.delete(listener);
  };

  /** Says where to search. It is asked again for every search, because content may come later. */
  searchIn(findRoot: () => Element | null, findBar: () => HTMLElement | null = () => null): void {
    this.#findRoot = findRoot;
    this.#findBar = findBar;
    this.#follow();
  }

  openBar(): void {
    if (openFind.current !== this) openFind.current?.closeBar();
    openFind.current = this;
    const seed = readSelectionSeed(this.#findRoot());
    if (seed) {
      this.#anchor = new StaticRange(seed.range);
      this.#scrollPending = true;
    }
    this.#update({ open: true, ...(seed && { query: seed.text }) });
    this.#follow();
  }

  closeBar(): void {
    if (openFind.current === this) openFind.current = null;
    const wasOpen = this.#state.open;
    this.#anchor = null;
    this.#scrollPending = false;
    this.#update({ open: false, matches: noMatches, activeIndex: -1 });
    this.#follow();
    if (wasOpen) clearHighlights();
  }

  setQuery(query: string): void {
    this.#changeCriteria({ query });
  }

  toggleCaseSensitive(): void {
    this.#changeCriteria({ caseSensitive: !this.#state.caseSensitive });
  }

  next(): void {
    this.#goTo(this.#state.activeIndex + 1);
  }

  prev(): void {
    this.#goTo(this.#state.activeIndex - 1);
  }

  #update(change: Partial<FindState>): void {
    this.#state = { ...this.#state, ...change };
    for (const listener of this.#listeners) listener();
  }

  #changeCriteria(change: Partial<Pick<FindState, 'query' | 'caseSensitive'>>): void {
    this.#scrollPending = true;
    this.#update(change);
    this.#follow();
  }

  #goTo(index: number): void {
    const { matches } = this.#state;
    if (matches.length === 0) return;
    const activeIndex = (index + matches.length) % matches.length;
    const match = matches[activeIndex] as StaticRange;
    this.#anchor = match;
    this.#place = placeOf(matches, activeIndex);
    this.#update({ activeIndex });
    paintHighlights(this.#state);
    this.#scrollTo(match);
  }

  #scrollTo(match: StaticRange): void {
    const scrolledAt = performance.now();
    this.#scrolledAt = scrolledAt;
    // Whoever folds the text opens it, as for the browser's own search.
    match.startContainer.parentElement?.dispatchEvent(new Event('beforematch', { bubbles: true }));
    const hold = () => {
      // The person has gone elsewhere, or to another match.
      if (this.#scrolledAt !== scrolledAt || !this.#state.open) return;
      scrollRangeIntoView(match);
      const bar = this.#findBar();
      if (bar) makeWay(bar, match);
      if (performance.now() - scrolledAt < holdingMilliseconds) requestAnimationFrame(hold);
    };
    hold();
  }

  /** Finds all matches; nothing when the search is no longer wanted. */
  async #findMatches(isWanted: () => boolean): Promise<readonly StaticRange[] | undefined> {
    const { query, caseSensitive } = this.#state;
    const root = this.#findRoot();
    const found: StaticRange[][] = [];
    let since = performance.now();
    for (const matches of root ? findInBlocks(root, query, { caseSensitive }) : []) {
      if (matches.length > 0) found.push(matches);
      if (performance.now() - since < sliceMilliseconds) continue;
      await othersTurn();
      if (!isWanted()) return undefined;
      since = performance.now();
    }
    // To show them takes a good part of a frame itself.
    await othersTurn();
    return isWanted() ? found.flat() : undefined;
  }

  #findMessage = (id: string) => this.#findRoot()?.querySelector(`[data-message-id="${CSS.escape(id)}"]`);

  #show(matches: readonly StaticRange[]): void {
    const { matches: before, activeIndex: indexBefore } = this.#state;
    const isToCome = matches.length === 0 && hasMissingContent(this.#findRoot());
    if (matches.length === 0 && before.length === 0) {
      this.#anchor = null;
      this.#scrollPending &&= isToCome;
      return;
    }
    const isDrawnAnew = this.#anchor !== null && !this.#anchor.startContainer.isConnected;
    const message = isDrawnAnew && this.#place && this.#findMessage(this.#place.id);
    const isSameSearch = !this.#scrollPending;
    let activeIndex = pickActiveMatch(matches, message ? startOf(message) : this.#anchor);
    if (isDrawnAnew && isSameSearch) {
      activeIndex = message
        ? Math.min(activeIndex + this.#place!.number, matches.length - 1)
        : recognise(matches, before, indexBefore);
    }
    const current = matches[activeIndex];
    this.#anchor = current ?? null;
    this.#place = placeOf(matches, activeIndex);
    this.#update({ matches, activeIndex });
    paintHighlights(this.#state);
    const isSettling = isDrawnAnew && performance.now() - this.#scrolledAt < settlingMilliseconds;
    if (current && (isSettling || this.#scrollPending)) this.#scrollTo(current);
    this.#scrollPending &&= isToCome;
  }

  /** Searches with the present criteria, soon and whenever the content changes, until the next call. */
  #follow(): void {
    this.#stopFollowing();
    this.#stopFollowing = () => {};
    if (!this.#state.open) return;

    let isWanted = true;
    let timer: ReturnType<typeof setTimeout> | undefined;
    let waitingSince: number | null = null;
    let hasBegun = false;
    let isSearching = false;
    const search = async () => {
      hasBegun = true;
      waitingSince = null;
      isSearching = true;
      const matches = await this.#findMatches(() => isWanted);
      isSearching = false;
      if (!matches) return;
      // With a text that was drawn anew meanwhile, nobody could tell the current match. The next search comes anyway.
      if (matches.every(isInPage)) this.#show(matches);
      if (waitingSince !== null) request();
    };
    const request = () => {
      waitingSince ??= performance.now();
      // The content has changed again before all of it was searched. That comes next.
      if (isSearching) return;
      const longest = longestWaitMilliseconds - (performance.now() - waitingSince);
      clearTimeout(timer);
      timer = setTimeout(() => void search(), Math.max(0, Math.min(restMilliseconds, longest)));
    };
    const observer = new MutationObserver((records) => {
      // The first search is about to begin, and finds what has changed. However much content comes, it is not put off.
      if (hasBegun && !records.every(isFindsOwn)) request();
    });
    const root = this.#findRoot();
    if (root) observer.observe(root, { subtree: true, childList: true, characterData: true });
    const leave = () => void (this.#scrolledAt = -Infinity);
    for (const type of ['wheel', 'pointerdown']) addEventListener(type, leave, { passive: true, capture: true });
    request();

    this.#stopFollowing = () => {
      for (const type of ['wheel', 'pointerdown']) removeEventListener(type, leave, { capture: true });
      isWanted = false;
      clearTimeout(timer);
      observer.disconnect();
    };
  }
}
