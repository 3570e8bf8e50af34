import type { ThemeMode } from '../../themes';
import { focusDimOpacity } from './focusDimOpacity';
import { blockExtent, blockIndexAt, blockIndexOfNode, type ReadingBlock, readingBlocks } from '../text/readingBlocks';
import type { MoveCause } from './visitCounter';

/** For so long after the reader has scrolled itself, it does not choose a paragraph. */
const GUARD_MS = 450;

interface ParagraphFocusOptions {
  scroller: HTMLElement;
  column: HTMLElement;
  startAt: (blocks: readonly ReadingBlock[]) => number;
  onChange: (index: number, block: ReadingBlock, cause: MoveCause | undefined) => void;
}

export interface Dimming {
  /** 0 to 100. */
  strength: number;
  scheme: ThemeMode;
}

const textOf = (block: ReadingBlock | undefined) => block?.map(({ textContent }) => textContent).join('\n');

const isSameBlock = (one: ReadingBlock | undefined, other: ReadingBlock | undefined) =>
  one?.length === other?.length && one?.every((element, index) => element === other?.[index]) === true;

/**
 * Keeps one paragraph of a column in focus. Whatever is drawn, written or taken away around it, that paragraph stays
 * where it is on the screen.
 */
export class ParagraphFocus {
  readonly #options: ParagraphFocusOptions;
  readonly #mutations = new MutationObserver(() => this.#expectChange());
  readonly #sizes = new ResizeObserver(() => this.#settle());
  #blocks: readonly ReadingBlock[] = [];
  #index = -1;
  /** The words in focus. */
  #text: string | undefined;
  #dimming: Dimming = { strength: 0, scheme: 'light' };
  #isChanged = false;
  #frame = 0;
  #scrollFrame = 0;
  /** From the beginning of what scrolls to the focused paragraph. Scrolling does not change it. */
  #offset = 0;
  /** Where the view was last, and how high. */
  #scrollTop = 0;
  #height: number;
  /** Where this class has scrolled to itself. */
  #ownScrollTop = -1;
  /** Where it glides to. On a busy machine that takes longer than it is guarded. */
  #glideTo: number | undefined;
  #guardedUntil = 0;

  constructor(options: ParagraphFocusOptions) {
    this.#options = options;
    const { column, scroller } = options;
    this.#height = scroller.clientHeight;
    this.#mutations.observe(column, { childList: true, characterData: true, subtree: true });
    this.#sizes.observe(column);
    this.#sizes.observe(scroller);
    scroller.addEventListener('scroll', this.#onScroll, { passive: true });
    scroller.addEventListener('scrollend', this.#onScrollEnd);
    scroller.addEventListener('wheel', this.#onWheel, { passive: true });
    this.#collect();
  }

  get blockCount(): number {
    return this.#blocks.length;
  }

  /** Of the paragraph in focus; -1 as long as the column has no text. */
  get index(): number {
    return this.#index;
  }

  stop(): void {
    this.#mutations.disconnect();
    this.#sizes.disconnect();
    const { scroller } = this.#options;
    scroller.removeEventListener('scroll', this.#onScroll);
    scroller.removeEventListener('scrollend', this.#onScrollEnd);
    scroller.removeEventListener('wheel', this.#onWheel);
    cancelAnimationFrame(this.#frame);
    cancelAnimationFrame(this.#scrollFrame);
  }

  dim(dimming: Dimming): void {
    this.#dimming = dimming;
    this.#showDistances();
  }

  /** One paragraph up or down, and to the middle of the view. */
  step(direction: 1 | -1): void {
    this.#settle();
    const next = Math.max(0, this.#index) + direction;
    if (!this.#blocks[next]) return;
    this.#focus(next, 'keys');
    this.#center('smooth');
  }

  focusNode(node: Node | null): void {
    this.#focus(blockIndexOfNode(this.#blocks, node), 'pointer');
  }

  #focus(index: number, cause?: MoveCause): void {
    const block = this.#blocks[index];
    if (!block || index === this.#index) return;
    this.#index = index;
    this.#text = textOf(block);
    this.#showDistances();
    this.#offset = this.#offsetOfFocused();
    this.#options.onChange(index, block, cause);
  }

  #expectChange(): void {
    this.#isChanged = true;
    this.#frame ||= requestAnimationFrame(() => this.#settle());
  }

  /** After a change of the text or of its size, and before it is painted. */
  #settle(): void {
    cancelAnimationFrame(this.#frame);
    this.#frame = 0;
    if (this.#isChanged) this.#collect();
    this.#keepPlace();
  }

  #collect(): void {
    this.#isChanged = false;
    const before = this.#blocks;
    const blocks = readingBlocks(this.#options.column);
    if (blocks.length === before.length && blocks.every((block, index) => isSameBlock(block, before[index]))) return;
    this.#blocks = blocks;
    if (blocks.length === 0) return;
    if (this.#index < 0) {
      const start = this.#options.startAt(blocks);
      this.#focus(blocks[start] ? start : 0);
      this.#center('instant');
      return;
    }
    const [element = null] = before[this.#index] ?? [];
    const moved = this.#withSameText(blockIndexOfNode(blocks, element));
    if (moved >= 0) {
      this.#index = moved;
      this.#text = textOf(blocks[moved]);
      this.#showDistances();
      return;
    }
    // Another paragraph takes the place of one that is gone.
    const offset = this.#offset;
    const nearest = Math.min(this.#index, blocks.length - 1);
    this.#index = -1;
    this.#focus(nearest);
    this.#offset = offset;
  }

  /** A text that is drawn anew may have put other words into the same element, and the words into another. */
  #withSameText(index: number): number {
    if (textOf(this.#blocks[index]) === this.#text) return index;
    const same = this.#blocks.findIndex((block) => textOf(block) === this.#text);
    return same >= 0 ? same : index;
  }

  #offsetOfFocused(): number {
    const { scroller } = this.#options;
    const block = this.#blocks[this.#index];
    return block ? blockExtent(block).top - scroller.getBoundingClientRect().top + scroller.scrollTop : 0;
  }

  #keepPlace(): void {
    const { scroller } = this.#options;
    const offset = this.#offsetOfFocused();
    const distance = offset - this.#offset;
    this.#offset = offset;
    const { scrollTop, scrollHeight, clientHeight } = scroller;
    // The browser has scrolled up itself when so much is gone that the view would lie beyond the end.
    const isCutOff = scrollTop < this.#scrollTop && scrollTop >= scrollHeight - clientHeight - 1;
    // In a window of another height the paragraph keeps its distance from the middle.
    const grown = clientHeight - this.#height;
    this.#height = clientHeight;
    const wanted = (isCutOff ? this.#scrollTop : scrollTop) + distance - grown / 2;
    if (Math.abs(wanted - scrollTop) < 1) return;
    const isInterrupted = this.#glideTo !== undefined;
    this.#scrollBy(wanted - scrollTop, 'instant');
    if (isInterrupted) this.#center('smooth');
  }

  #center(behavior: 'smooth' | 'instant'): void {
    const block = this.#blocks[this.#index];
    if (!block) return;
    const { top, bottom } = blockExtent(block);
    const view = this.#options.scroller.getBoundingClientRect();
    this.#guardedUntil = performance.now() + GUARD_MS;
    const isCalm = behavior === 'instant' || matchMedia('(prefers-reduced-motion: reduce)').matches;
    this.#scrollBy((top + bottom - view.top - view.bottom) / 2, isCalm ? 'instant' : 'smooth');
  }

  #scrollBy(distance: number, behavior: 'smooth' | 'instant'): void {
    const { scroller } = this.#options;
    const { scrollTop, scrollHeight, clientHeight } = scroller;
    const end = Math.max(0, Math.min(scrollTop + distance, scrollHeight - clientHeight));
    this.#glideTo = behavior === 'smooth' && Math.abs(end - scrollTop) >= 1 ? end : undefined;
    scroller.scrollBy({ top: distance, behavior });
    if (behavior === 'instant') this.#scrollTop = this.#ownScrollTop = scroller.scrollTop;
  }

  readonly #onScroll = (): void => {
    const { scroller } = this.#options;
    if (!this.#isChanged) this.#scrollTop = scroller.scrollTop;
    const isGuarded = this.#glideTo !== undefined || performance.now() < this.#guardedUntil;
    if (isGuarded || scroller.scrollTop === this.#ownScrollTop || this.#scrollFrame) return;
    this.#scrollFrame = requestAnimationFrame(() => {
      this.#scrollFrame = 0;
      this.#settle();
      const { top, bottom } = scroller.getBoundingClientRect();
      this.#focus(blockIndexAt(this.#blocks, (top + bottom) / 2), 'scroll');
    });
  };

  readonly #onScrollEnd = (): void => {
    if (this.#glideTo === undefined) return;
    const hasArrived = Math.abs(this.#options.scroller.scrollTop - this.#glideTo) < 2;
    // It may be the end of a glide before this one.
    if (!hasArrived && performance.now() < this.#guardedUntil) return;
    this.#glideTo = undefined;
    if (!hasArrived) this.#onScroll();
  };

  /** The person scrolls on from where it is. */
  readonly #onWheel = (): void => {
    this.#glideTo = undefined;
  };

  #showDistances(): void {
    const { strength, scheme } = this.#dimming;
    // For what stands between the paragraphs and is none.
    this.#options.column.style.setProperty('--focus-aside-opacity', String(focusDimOpacity(2, strength, scheme)));
    this.#blocks.forEach((block, index) => {
      const distance = this.#index < 0 ? 0 : Math.abs(index - this.#index);
      const opacity = focusDimOpacity(distance, strength, scheme);
      for (const element of block) {
        setIfNew(element.dataset, 'focusDistance', String(distance));
        setIfNew(element.style, 'opacity', opacity === 1 ? '' : String(opacity));
      }
    });
  }
}

function setIfNew<Name extends string>(target: { [key in Name]?: string }, name: Name, value: string): void {
  if (target[name] !== value) target[name] = value as (typeof target)[Name];
}
