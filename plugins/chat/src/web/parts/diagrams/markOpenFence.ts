interface MarkdownNode {
  type: string;
  value?: string;
  children?: MarkdownNode[];
  position?: { start: { line: number }; end: { line: number; column: number } };
  data?: Record<string, unknown>;
}

/** Whether the closing line of a block of code is there. Without one the block reaches to the end of the text. */
export function isFenceClosed({ value = '', position }: MarkdownNode): boolean {
  if (!position) return true;
  const { start, end } = position;
  const lines = value === '' ? 0 : value.split('\n').length;
  return end.line - start.line === lines + 1 && end.column > 1;
}

/** A remark plugin: a block of code that is still being written says so. Only the last one of a text can be. */
export function remarkMarkOpenFence() {
  return (tree: MarkdownNode): void => {
    let last = tree;
    for (let next = tree.children?.at(-1); next; next = next.children?.at(-1)) last = next;
    if (last.type !== 'code' || isFenceClosed(last)) return;
    last.data = { ...last.data, hProperties: { dataOpen: 'true' } };
  };
}
