/*
 * Lets keys step through the things in a scene and writes what they reach into a hidden live
 * region for screen readers. Each key that matters collects the items afresh, finds the focused
 * one among them and calls focus or press with a hit made from the item. Since no list is kept,
 * the scene may change between two keys. The constructor alters attributes of the canvas and adds
 * two elements after it, and dispose takes both back.
 */
import type { Hit, Scene, TooltipContent } from '../../core/scene';
import { injectStyle } from '../injectStyle';
import { notesOf } from '../notesOf';
import { collectItems, hitOf, isSameItem, type KeyboardItem } from './collectItems';
import { describeHit } from './describeHit';

export interface KeyboardOptions {
  /** What a screen reader says of a thing. */
  label?: (hit: Hit) => string | null | undefined;
}
export interface KeyboardCallbacks {
  focus: (hit: Hit | null) => void;
  press: (hit: Hit) => void;
  tooltip: (hit: Hit) => TooltipContent;
  /** Whether the view itself answers for whatever is hovered or clicked. */
  viewWide: () => boolean;
}

const PAGE = 10;
const STYLE = `
:where(.tovrel-sr-only) {
  position: absolute; width: 1px; height: 1px; margin: -1px; border: 0;
  overflow: hidden; clip-path: inset(50%); white-space: nowrap;
}
`;
const ATTRIBUTES = ['tabindex', 'role', 'aria-roledescription', 'aria-label', 'aria-describedby'] as const;
/**
 * Shared by all keyboards of the page, as each needs an id of its own for its instructions. It
 * never goes down, so no id comes back.
 */
let keyboardCount = 0;

function hiddenText(): HTMLElement {
  const element = document.createElement('div');
  element.className = 'tovrel-sr-only';
  return element;
}
const countText = (count: number, one: string) => (count === 1 ? one : `${count} items`);

/** Where a movement key leads, from a place in the list or from -1. Null for other keys. */
function placeAfter(key: string, place: number, last: number): number | null {
  // Movement stops at the ends and does not wrap. With last = 20, ArrowDown goes from -1 to 0 and
  // PageDown from 15 to 20.
  if (key === 'ArrowRight' || key === 'ArrowDown') return Math.min(last, place + 1);
  // Going backwards from nowhere enters at the end. Without the case for -1 it would land on the
  // first item.
  if (key === 'ArrowLeft' || key === 'ArrowUp') return place === -1 ? last : Math.max(0, place - 1);
  if (key === 'PageDown') return Math.min(last, Math.max(0, place) + PAGE);
  if (key === 'PageUp') return Math.max(0, place - PAGE);
  if (key === 'Home') return 0;
  return key === 'End' ? last : null;
}

/** Makes a view something that keys can walk through, and tells a screen reader what they have come to. */
export class Keyboard {
  /**
   * Comes from an earlier list, so it has to be compared by isSameItem and not by identity.
   */
  #focused: KeyboardItem | null = null;
  #description: string | null = null;
  readonly #announcement = hiddenText();
  readonly #instructions = hiddenText();
  /**
   * Null marks an attribute that was absent, which dispose must remove rather than set.
   */
  readonly #before: ReadonlyMap<string, string | null>;
  readonly #listeners = new AbortController();

  constructor(
    readonly canvas: HTMLCanvasElement,
    readonly scene: Scene,
    readonly callbacks: KeyboardCallbacks,
    readonly options: KeyboardOptions,
  ) {
    injectStyle('tovrel-sr-style', STYLE);
    keyboardCount += 1;
    this.#announcement.ariaLive = 'polite';
    this.#announcement.ariaAtomic = 'true';
    this.#instructions.id = `tovrel-keys-${keyboardCount}`;
    canvas.after(this.#announcement, this.#instructions);
    // Has to be read before the lines below and #refresh overwrite these attributes.
    this.#before = new Map(ATTRIBUTES.map((name) => [name, canvas.getAttribute(name)]));
    // A canvas takes no keyboard focus without a tabindex. One that the page has set is kept.
    if (!canvas.hasAttribute('tabindex')) canvas.tabIndex = 0;
    // This role makes screen readers pass the arrow keys on instead of using them for their own
    // reading.
    canvas.setAttribute('role', 'application');
    canvas.setAttribute('aria-roledescription', '3D view');
    canvas.setAttribute('aria-describedby', this.#instructions.id);
    const { signal } = this.#listeners;
    canvas.addEventListener('keydown', (event) => this.#onKey(event), { signal });
    canvas.addEventListener('blur', () => this.clear(), { signal });
    // Changes to the scene do not update the label by themselves, so the count is renewed when the
    // focus arrives.
    canvas.addEventListener('focus', () => this.#refresh(), { signal });
    this.#refresh();
  }

  setDescription(text: string | null): void {
    this.#description = text;
    this.#refresh();
  }

  #items(): KeyboardItem[] {
    return collectItems(this.scene, this.callbacks.viewWide());
  }
  #refresh(): void {
    const { length: count } = this.#items();
    const plain = count === 0 ? '3D view' : `3D view of ${countText(count, 'one item')}`;
    const { scene } = this;
    const told = notesOf(
      scene.findAll((node) => node !== scene && node.visible),
      'summary',
    ).join('. ');
    // A set description wins even when it is empty, while empty notes give way to the plain count.
    this.canvas.setAttribute('aria-label', this.#description ?? (told || plain));
    const keys = `Use the arrow keys to move between ${countText(count, 'the one item')}`;
    this.#instructions.textContent =
      count === 0 ? 'Nothing here can be selected.' : `${keys}, Enter to select, Escape to leave.`;
  }

  #onKey(event: KeyboardEvent): void {
    if (event.altKey || event.ctrlKey || event.metaKey) return;
    const focused = this.#focused;
    if (event.key === 'Escape') {
      // With nothing focused, Escape is left to the page.
      if (!focused) return;
      event.preventDefault();
      this.clear();
      // clear() leaves the text alone, so it has to be emptied here.
      this.#announcement.textContent = '';
      return;
    }
    const isPress = event.key === 'Enter' || event.key === ' ';
    // Used purely as a test for movement keys: with 0 and 0 it returns 0 for them and null for
    // others. Other keys thus never cost a walk through the scene.
    if (!isPress && placeAfter(event.key, 0, 0) === null) return;
    const items = this.#items();
    // Also -1 when the focused item is no longer in the list. A press then does nothing, and a
    // movement starts from outside.
    const place = focused ? items.findIndex((item) => isSameItem(item, focused)) : -1;
    if (isPress) {
      if (place === -1) return;
      event.preventDefault();
      this.callbacks.press(hitOf(items[place]!));
      return;
    }
    event.preventDefault();
    if (items.length === 0) {
      this.#announcement.textContent = 'Nothing here can be selected.';
      return;
    }
    // The list is not empty here and the key is known to move, so the place is a valid index.
    this.#focus(items, placeAfter(event.key, place, items.length - 1)!);
  }

  #focus(items: readonly KeyboardItem[], place: number): void {
    this.#focused = items[place]!;
    const hit = hitOf(this.#focused);
    this.callbacks.focus(hit);
    // Null or undefined from the option falls back to describeHit, but an empty string is taken as
    // it is.
    const label = this.options.label?.(hit) ?? describeHit(hit, this.callbacks.tooltip(hit));
    this.#announcement.textContent = `${label}. ${place + 1} of ${items.length}`;
  }

  /** The pointer takes over, or the focus goes elsewhere. */
  clear(): void {
    // Without this, every blur would report a loss of focus even if no item had been reached.
    if (!this.#focused) return;
    this.#focused = null;
    this.callbacks.focus(null);
  }

  dispose(): void {
    // One signal removes all three listeners. The focus callback is not called from here, so an
    // owner that needs it must call clear() first.
    this.#listeners.abort();
    for (const [name, value] of this.#before) {
      if (value === null) this.canvas.removeAttribute(name);
      else this.canvas.setAttribute(name, value);
    }
    this.#announcement.remove();
    this.#instructions.remove();
  }
}
