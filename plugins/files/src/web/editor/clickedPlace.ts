interface TextPlace {
  lineNumber: number;
  character: number;
}

/** The end of the text, for who clicks below its last line: they want to write on there. */
export function placeBelowText({ target, currentTarget, offsetX }: MouseEvent, text: string): TextPlace | undefined {
  if (target !== currentTarget || offsetX >= (currentTarget as Element).clientWidth) return undefined;
  const lines = text.split(/\r\n|\r|\n/);
  return { lineNumber: lines.length, character: lines.at(-1)?.length ?? 0 };
}

/** The letter under the pointer, while the text has no editor that could tell. */
export function placeInText({
  clientX,
  clientY,
  target,
}: Pick<MouseEvent, 'clientX' | 'clientY' | 'target'>): TextPlace | undefined {
  const { shadowRoot } = target as Element;
  const caret = document.caretPositionFromPoint(clientX, clientY, { shadowRoots: shadowRoot ? [shadowRoot] : [] });
  const within = caret?.offsetNode;
  const line = (within instanceof Element ? within : within?.parentElement)?.closest<HTMLElement>('[data-line]');
  if (!caret || !line) return undefined;
  const before = new Range();
  before.setStart(line, 0);
  before.setEnd(caret.offsetNode, caret.offset);
  return { lineNumber: Number(line.dataset['line']), character: before.toString().length };
}
