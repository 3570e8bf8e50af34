import {
  $addUpdateTag,
  $createParagraphNode,
  $createTextNode,
  $getRoot,
  $getSelection,
  $hasUpdateTag,
  $isParagraphNode,
  $isRangeSelection,
  $isTextNode,
  HISTORY_MERGE_TAG,
  type LexicalEditor,
  type LexicalNode,
  mergeRegister,
  type ParagraphNode,
  type RangeSelection,
  SKIP_DOM_SELECTION_TAG,
  TextNode,
} from 'lexical';

/** So many paragraphs more than before are felt at every key: the browser goes through all of them. */
const MANY = 400;
const LINES_IN_FOLD = 50;
const FOLDING = 'vorn-fold-lines';

/**
 * In a long draft many lines share a paragraph, one text with line ends in it. Whoever changes one of them gets them as
 * they are in a short draft, a paragraph each.
 */
export function foldLines(editor: LexicalEditor): () => void {
  let known = 0;
  let timer: ReturnType<typeof setTimeout> | undefined;
  const fold = () => {
    timer = undefined;
    if (editor.isComposing()) return;
    editor.update($fold, { discrete: true, tag: [FOLDING, HISTORY_MERGE_TAG, SKIP_DOM_SELECTION_TAG] });
  };
  return mergeRegister(
    editor.registerNodeTransform(TextNode, (node) => {
      if (!$hasUpdateTag(FOLDING) && !editor.isComposing() && node.getTextContent().includes('\n')) $unfold(node);
    }),
    editor.registerUpdateListener(({ editorState, tags }) => {
      const size = editorState.read(() => $getRoot().getChildrenSize());
      known = tags.has(FOLDING) ? size : Math.min(known, size);
      if (size > known + MANY) timer ??= setTimeout(fold);
    }),
    () => clearTimeout(timer),
  );
}

/** Paragraphs that share out the lines. A text that ends with a line end shows one line less than it has. */
function $foldedParagraphs(lines: readonly string[]): ParagraphNode[] {
  const end = lines.findLastIndex((line) => line !== '') + 1;
  const texts = [lines.slice(0, end).join('\n'), ...lines.slice(end)];
  return (lines.length > 0 ? texts : []).map((text) =>
    text === '' ? $createParagraphNode() : $createParagraphNode().append($createTextNode(text)),
  );
}

/** Puts many lines in at once. With a paragraph for each the window would stand still until they are folded. */
export function $insertManyLines(selection: RangeSelection, lines: readonly string[]): boolean {
  if (lines.length <= MANY) return false;
  $addUpdateTag(FOLDING);
  selection.insertText(lines[0] ?? '');
  selection.insertParagraph();
  const last = selection.anchor.getNode().getTopLevelElementOrThrow();
  for (let start = 1; start < lines.length - 1; start += LINES_IN_FOLD) {
    const end = Math.min(start + LINES_IN_FOLD, lines.length - 1);
    for (const paragraph of $foldedParagraphs(lines.slice(start, end))) last.insertBefore(paragraph);
  }
  selection.insertText(lines.at(-1) ?? '');
  return true;
}

/** The text of a paragraph that holds nothing else. */
function plainTextOf(node: LexicalNode): string | undefined {
  if (!$isParagraphNode(node) || node.getChildrenSize() > 1) return undefined;
  const child = node.getFirstChild();
  if (child === null) return '';
  return $isTextNode(child) && child.isSimpleText() && child.getFormat() === 0 ? child.getTextContent() : undefined;
}

function $fold(): void {
  const root = $getRoot();
  const selection = $getSelection();
  const selected = new Set(selection?.getStartEndPoints()?.map((point) => point.getNode().getTopLevelElement()));
  const paragraphs: ParagraphNode[] = [];
  let lines: string[] = [];
  const endFold = () => {
    paragraphs.push(...$foldedParagraphs(lines));
    lines = [];
  };
  for (const node of root.getChildren()) {
    const text = selected.has(node as ParagraphNode) ? undefined : plainTextOf(node);
    if (text !== undefined) lines.push(...text.split('\n'));
    if (text === undefined || lines.length >= LINES_IN_FOLD) endFold();
    if (text === undefined) paragraphs.push(node as ParagraphNode);
  }
  endFold();
  root.splice(0, root.getChildrenSize(), paragraphs);
}

function $unfold(node: TextNode): void {
  const selection = $getSelection();
  const points = $isRangeSelection(selection) ? [selection.anchor, selection.focus] : [];
  const carets = points.filter(({ key }) => key === node.getKey()).map((point) => ({ point, offset: point.offset }));
  const [first = '', ...others] = node.getTextContent().split('\n');
  const following = node.getNextSiblings();
  let last = node.getTopLevelElementOrThrow();
  let start = first.length + 1;
  node.setTextContent(first);
  for (const line of others) {
    const paragraph = $createParagraphNode();
    const text = line === '' ? undefined : $createTextNode(line);
    if (text) paragraph.append(text);
    last.insertAfter(paragraph);
    last = paragraph;
    for (const { point, offset } of carets) {
      if (offset < start || offset > start + line.length) continue;
      if (text) point.set(text.getKey(), offset - start, 'text');
      else point.set(paragraph.getKey(), 0, 'element');
    }
    start += line.length + 1;
  }
  if ($isParagraphNode(last)) last.append(...following);
}
