/** The words that were selected in each session when it was left. What is written in keeps its caret itself. */
const selected = new WeakMap<Element, Range>();

const selectionIn = (session: Element): Selection | null => {
  const selection = getSelection();
  return selection?.anchorNode && session.contains(selection.anchorNode) ? selection : null;
};

export function rememberSelection(session: Element): void {
  const selection = selectionIn(session);
  const isText = selection?.isCollapsed === false && !selection.anchorNode?.parentElement?.isContentEditable;
  if (isText) selected.set(session, selection.getRangeAt(0));
}

/**
 * Takes the keyboard and the selection out of a session before it is hidden. With either in it the browser would lay all
 * of it out in every frame.
 */
export function leaveSession(session: Element): void {
  const { activeElement } = document;
  if (activeElement instanceof HTMLElement && session.contains(activeElement)) activeElement.blur();
  // Where nothing is selected at all, an editor that gets the keyboard next begins before its words.
  selectionIn(session)?.collapse(document.body);
}

/** Selects the words again. */
export function returnToSession(session: Element): void {
  const range = selected.get(session);
  selected.delete(session);
  if (!range) return;
  getSelection()?.removeAllRanges();
  getSelection()?.addRange(range);
}
