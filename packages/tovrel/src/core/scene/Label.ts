/*
 * Defines a node that marks one point with a text or an element, along with the settings for
 * placing it. The constructor takes the content first, then demands a text if there is none, and
 * last copies the parsed placement onto the label. Later changes of the element go through the
 * `content` setter, which checks them in the same way.
 */
import { describeValue, throwTovrelError, warnOnce, type Hints } from '../checks';
import type { Box3 } from '../math';
import {
  LABEL_HINTS,
  parseLabelPlacement,
  PLACEMENT_KEYS,
  placementOf,
  placementToJSON,
  type LabelPlacement,
} from './labelPlacement';
import { Node } from './Node';
import { NODE_OPTIONS, type NodeOptions } from './nodeOptions';

export interface LabelOptions extends NodeOptions, Partial<LabelPlacement> {
  text?: string | number;
  /** An element of your own in place of the text. */
  content?: Element | null;
}

function isElement(value: unknown): value is Element {
  // The first test keeps this from throwing a ReferenceError where there is no DOM, such as on a
  // server; there nothing counts as an element.
  return typeof Element !== 'undefined' && value instanceof Element;
}

/** A point that the view shows as a text or an element. */
export class Label extends Node implements LabelPlacement {
  static override readonly name: string = 'Label';
  static override readonly type: string = 'label';
  static override readonly OPTIONS: readonly string[] = [...NODE_OPTIONS, 'text', 'content', ...PLACEMENT_KEYS];
  static override readonly HINTS: Hints = LABEL_HINTS;

  readonly isLabel = true;
  text = '';
  /**
   * These `declare` fields create nothing at run time. Their values come from the Object.assign()
   * at the end of the constructor.
   */
  declare place: LabelPlacement['place'];
  declare offset: LabelPlacement['offset'];
  declare className: string;
  declare priority: number;
  declare overlap: LabelPlacement['overlap'];
  declare occlude: boolean;
  declare leader: boolean;
  declare edge: LabelPlacement['edge'];
  declare minScale: number;
  #content: Element | null = null;

  constructor(options: LabelOptions) {
    super(options);
    const { text, content }: LabelOptions = options ?? {};
    if (content != null) this.content = content;
    if (text !== undefined && typeof text !== 'string' && typeof text !== 'number') {
      throwTovrelError('Label', `'text' is a string or a number, got ${describeValue(text)}`);
    }
    // Just `undefined` counts as missing: an empty string passes, and the number 0 becomes '0'.
    if (text === undefined && !this.#content) {
      const required = "'text' is required - or 'content', an element of your own";
      throwTovrelError('Label', `${required} - got ${describeValue(text)}`);
    }
    this.text = String(text ?? '');
    Object.assign(this, parseLabelPlacement('Label', options));
  }

  get content(): Element | null {
    return this.#content;
  }
  set content(value: Element | null) {
    if (value !== null && !isElement(value)) {
      const expected =
        "'content' is an element - one KaTeX has rendered into, say - or null; for plain text use 'text'";
      throwTovrelError('Label', `${expected}. Got ${describeValue(value)}`);
    }
    this.#content = value;
  }

  override expandBounds(box: Box3): Box3 {
    // Adds the point alone, so the size of the text or element on the screen plays no part in the
    // bounds.
    return box.expandByPoint(this.worldPosition);
  }

  override cloneOptions(): LabelOptions {
    // A DOM element can stand in one place at a time, so the copy needs its own. cloneNode(true)
    // takes the subtree along, but not listeners added with addEventListener().
    const content = this.#content && (this.#content.cloneNode(true) as Element);
    return { ...super.cloneOptions(), text: this.text, content, ...placementOf(this) };
  }
  protected override jsonOptions(): Record<string, unknown> {
    // With a text there is no warning, because the JSON then still has something to show.
    if (this.#content && this.text === '') {
      const missing = "Label: toJSON() can't keep 'content' (an element)";
      warnOnce(this, `${missing} - give the label 'text' too, which the JSON keeps in its place`);
    }
    return { text: this.text, ...placementToJSON(this) };
  }
}
