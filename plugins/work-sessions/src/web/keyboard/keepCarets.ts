/** Where nothing is selected at all, an editor that gets the keyboard next begins before its words, not at its caret. */
export function keepCarets(): void {
  const selection = getSelection();
  if (selection?.rangeCount === 0) selection.collapse(document.body);
}
