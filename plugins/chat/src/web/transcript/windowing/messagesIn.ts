import { CHUNK, putInPage } from '../../common/chunksInPage';

/** From one height of the window to another. */
export interface Range {
  top: number;
  bottom: number;
}

export const isOutside = ({ top, bottom }: Range, range: Range): boolean => bottom < range.top || top > range.bottom;

export const distanceTo = (view: Range, { top, bottom }: Range): number =>
  Math.max(0, view.top - bottom, top - view.bottom);

/** The person types or selects something there, or has clicked there: what they select next may begin at that place. */
export const isInUse = (element: Element): boolean =>
  element.contains(document.activeElement) || getSelection()?.containsNode(element, true) === true;

/** The elements that reach into a range. They follow one another down the page, so few are asked where they are. */
export function elementsIn(elements: ArrayLike<Element>, range: Range): Element[] {
  let [first, end] = [0, elements.length];
  while (first < end) {
    const middle = (first + end) >> 1;
    if ((elements[middle]?.getBoundingClientRect().bottom ?? 0) <= range.top) first = middle + 1;
    else end = middle;
  }
  const found: Element[] = [];
  for (let index = first; index < elements.length; index++) {
    const element = elements[index];
    if (!element || element.getBoundingClientRect().top >= range.bottom) break;
    found.push(element);
  }
  return found;
}

/** The messages of a chat that reach into a range, drawn or not. Those far away are not asked: that would lay them out. */
export function messagesIn(viewport: Element, range: Range): Element[] {
  const chunks = elementsIn(viewport.querySelectorAll(CHUNK), range);
  putInPage(chunks);
  return chunks.flatMap((chunk) => elementsIn(chunk.children, range));
}

export const messageIdOf = (element: Element | null | undefined): string | undefined =>
  element?.querySelector<HTMLElement>('[data-message-id]')?.dataset.messageId;

/** The message before another one in the transcript. */
export function messageBefore(element: Element): Element | null {
  const chunkBefore = element.parentElement?.previousElementSibling;
  if (element.previousElementSibling || !chunkBefore) return element.previousElementSibling;
  putInPage([chunkBefore]);
  return chunkBefore.lastElementChild;
}
