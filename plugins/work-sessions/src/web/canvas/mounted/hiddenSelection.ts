import { keepCarets } from '../../keyboard/keepCarets';

/** The words that were selected in each session when it was left. What is written in keeps its caret itself. */
const selected = new WeakMap<Element, Range>();

const selectionIn = (session: Element): Selection | null => {
  const selection = getSelection();
  return selection?.anchorNode && session.contains(selection.anchorNode) ? selection : null;
};

export function rememberSelection(session: Element): void {
  // To ask the selection itself whether it is collapsed would lay out the page.
  const range = selectionIn(session)?.getRangeAt(0);
  if (range?.collapsed === false && !range.startContainer.parentElement?.isContentEditable)
    selected.set(session, range);
}

/**
 * Takes the keyboard and the selection out of a session before it is hidden. With either in it the browser would lay all
 * of it out in every frame.
 */
export function leaveSession(session: Element): void {
  const { activeElement } = document;
  if (activeElement instanceof HTMLElement && session.contains(activeElement)) activeElement.blur();
  if (!selectionIn(session)) return;
  // To select something else at once would lay out the page, in the middle of its change.
  getSelection()?.removeAllRanges();
  requestAnimationFrame(keepCarets);
}

/** Selects the words again. */
export function returnToSession(session: Element): void {
  const range = selected.get(session);
  selected.delete(session);
  if (!range) return;
  getSelection()?.removeAllRanges();
  getSelection()?.addRange(range);
}
