import { flushSync } from 'react-dom';

/**
 * Some messages of a transcript that follow one another. Far from the view they are not in the page, only their room is:
 * a chat may have thousands. Whoever looks for one of them has them put in.
 */
interface Chunk {
  ids: readonly string[];
  setInPage: (isInPage: boolean) => void;
}

export const CHUNK = '[data-slot="aui_message-chunk"]';

const chunks = new WeakMap<Element, Chunk>();

export function registerChunk(element: Element, chunk: Chunk): () => void {
  chunks.set(element, chunk);
  return () => chunks.delete(element);
}

/** Has the messages of these chunks in the page, at least as words. */
export function putInPage(elements: readonly Element[]): void {
  const missing = elements.filter((element) => !element.firstElementChild);
  if (missing.length > 0) flushSync(() => missing.forEach((element) => chunks.get(element)?.setInPage(true)));
}

/** Of a chunk that nobody looks at any more only its room stays. */
export const takeOutOfPage = (element: Element): void => chunks.get(element)?.setInPage(false);

const missingChunks = (root: Element) => [...root.querySelectorAll(`${CHUNK}:empty`)];

export const putMessageInPage = (root: Element, messageId: string): void =>
  putInPage(missingChunks(root).filter((element) => chunks.get(element)?.ids.includes(messageId)));

/** The chunks that are in the page because they are selected. */
const selected = new Set<Element>();

/** Who selects a long way, or all there is, also gets what lies between, as long as anything is selected. */
export function putSelectedInPage(root: Element): void {
  const selection = getSelection();
  if (!selection || selection.isCollapsed) {
    // Those near the view go once the reader has left them.
    for (const element of selected) if (!element.hasAttribute('data-near')) takeOutOfPage(element);
    selected.clear();
    return;
  }
  if (!selection.containsNode(root, true)) return;
  const missing = missingChunks(root).filter((element) => selection.containsNode(element, true));
  for (const element of missing) selected.add(element);
  putInPage(missing);
}
