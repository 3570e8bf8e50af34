import { NOT_SAID } from '../../saved/anchors/replyText';

const SNIPPET_LENGTH = 40;
const BLOCK = 'p, li, pre, h1, h2, h3, h4, h5, h6, td, th';

const withoutSpace = (text: string) => text.replaceAll(/\s+/g, '');

/**
 * The texts that an element also has while it is not drawn, each with the number of characters before it. Space does not
 * count: it is drawn in many ways.
 */
function textsOf(root: Element): { node: Text; start: number }[] {
  const walker = document.createTreeWalker(root, NodeFilter.SHOW_ELEMENT | NodeFilter.SHOW_TEXT, (node) => {
    if (node instanceof Text) return NodeFilter.FILTER_ACCEPT;
    return (node as Element).matches(NOT_SAID) ? NodeFilter.FILTER_REJECT : NodeFilter.FILTER_SKIP;
  });
  const texts: { node: Text; start: number }[] = [];
  let start = 0;
  while (walker.nextNode()) {
    const node = walker.currentNode as Text;
    texts.push({ node, start });
    start += withoutSpace(node.data).length;
  }
  return texts;
}

export interface Line {
  snippet: string;
  /** How many characters of the message come before it. */
  start: number;
  top: number;
}

function topAt(node: Text, offset: number): number {
  const range = document.createRange();
  range.setStart(node, offset);
  range.setEnd(node, Math.min(offset + 1, node.length));
  return range.getBoundingClientRect().top;
}

export function lineAt(message: Element, x: number, y: number): Line | undefined {
  const { offsetNode, offset: caret } = document.caretPositionFromPoint(x, y) ?? {};
  const texts = textsOf(message);
  const isAfter = (node: Text) =>
    offsetNode ? (offsetNode.compareDocumentPosition(node) & Node.DOCUMENT_POSITION_FOLLOWING) > 0 : false;
  const index = texts.findIndex(({ node }) => node === offsetNode || isAfter(node));
  const found = texts[index];
  if (!found || caret === undefined) return undefined;
  const from = found.node === offsetNode ? caret : 0;
  const offset = from + found.node.data.slice(from).search(/\S|$/);
  // Words of two blocks do not always follow one another: a list is drawn without the marks between its items.
  const block = found.node.parentElement?.closest(BLOCK);
  const following = texts.slice(index + 1, index + 20).filter(({ node }) => block?.contains(node));
  const rest = [found.node.data.slice(offset, offset + 400), ...following.map(({ node }) => node.data)].join('');
  const snippet = withoutSpace(rest.split('\n', 1).join('')).slice(0, SNIPPET_LENGTH);
  const start = found.start + withoutSpace(found.node.data.slice(0, offset)).length;
  return snippet === '' ? undefined : { snippet, start, top: topAt(found.node, offset) };
}

/** Where the same words stand now. */
export function topOfLine(message: Element, { snippet, start }: Omit<Line, 'top'>): number | undefined {
  const texts = textsOf(message);
  const all = withoutSpace(texts.map(({ node }) => node.data).join(''));
  const before = all.lastIndexOf(snippet, start);
  const after = all.indexOf(snippet, start);
  const isBeforeNearer = after < 0 || (before >= 0 && start - before < after - start);
  const place = isBeforeNearer ? before : after;
  const text = texts.findLast((one) => one.start <= place);
  if (!text) return undefined;
  let left = place - text.start;
  const offset = text.node.data.split('').findIndex((letter) => !/\s/.test(letter) && left-- === 0);
  return offset < 0 ? undefined : topAt(text.node, offset);
}

/**
 * Draws a message in another way, and the line at the reader's eye stays where it is. What is drawn anew above or below
 * the view needs none of this: the browser holds what is in view.
 */
export function holdEye(viewport: HTMLElement, message: Element, draw: () => void): void {
  const { top, height } = viewport.getBoundingClientRect();
  const eye = top + height / 2;
  const before = message.getBoundingClientRect();
  // Who has gone to the beginning of the chat has that for a place.
  if (viewport.scrollTop < 1 || before.bottom <= top || before.top >= eye) return draw();

  const isAtEnd = viewport.scrollHeight - viewport.clientHeight - viewport.scrollTop < 1;
  const line = before.bottom > eye ? lineAt(message, before.left + 1, eye) : undefined;
  draw();
  if (isAtEnd) {
    // Who follows the answer has its end for a place.
    viewport.scrollTop = viewport.scrollHeight;
    return;
  }
  const lineTop = line && topOfLine(message, line);
  const share = Math.min(1, (eye - before.top) / before.height);
  const placeIn = (box: DOMRect) => box.top + share * box.height;
  const distance =
    line && lineTop !== undefined ? lineTop - line.top : placeIn(message.getBoundingClientRect()) - placeIn(before);
  if (Math.abs(distance) >= 1) viewport.scrollTop += distance;
}
