import { ownCopy } from '@vorn/ui';

interface MarkdownNode {
  type: string;
  spread?: boolean;
  value?: string;
  children: MarkdownNode[];
}

type Parse = (text: string, file: unknown) => MarkdownNode;

/** What these do reaches over blank lines: links defined elsewhere, and HTML that ends only where it says so. */
const WHOLE_TEXT_ONLY = /^((?:[ \t>*+-]|\d+[.)])*\[[^\]]+\]:| {0,3}<(!|\?|pre|script|style|textarea))/im;
const FENCE = /^\s*(`{3,}|~{3,})/;
/** A line of a list, a quote or an indented block. After a blank one it may go on with what began before. */
const NESTED = /^(\s|>|([-+*]|\d+[.)])(\s|$))/;

/** Parts a text into pieces that mean the same apart as they do together. */
export function splitIntoBlocks(text: string): string[] {
  if (WHOLE_TEXT_ONLY.test(text)) return [text];
  const blocks: string[] = [];
  let fence: string | undefined;
  let begin = 0;
  let position = 0;
  let isAfterBlank = false;
  let hasNested = false;
  for (const line of text.split('\n')) {
    const goesOn = hasNested ? NESTED.test(line) : /^\s/.test(line);
    if (isAfterBlank && !fence && line !== '' && !goesOn) {
      blocks.push(text.slice(begin, position));
      begin = position;
      hasNested = false;
    }
    hasNested ||= NESTED.test(line);
    const mark = FENCE.exec(line)?.[1];
    if (!fence) fence = mark;
    else if (mark?.startsWith(fence) && line.trim() === mark) fence = undefined;
    isAfterBlank = line.trim() === '';
    position += line.length + 1;
  }
  return [...blocks, text.slice(begin)];
}

/** So many blocks of a long text are drawn together. */
const SECTION_SIZE = 20;
/** Headings and lines across keep more distance from others than paragraphs do. */
const SET_APART = /^(#{1,6}\s|([-*_] *){3,}(\n|$))/;

interface TextSection {
  source: string;
  /** Where it ends in the text. */
  end: number;
}

/** What is added at the end leaves the sections before as they are. */
function splitIntoSections(text: string): TextSection[] {
  const sections: TextSection[] = [];
  let [begin, end, size] = [0, 0, 0];
  let isAfterLine = false;
  const close = () => sections.push({ source: text.slice(begin, end), end });
  for (const block of splitIntoBlocks(text)) {
    const isApart = SET_APART.test(block);
    if (size >= SECTION_SIZE && !isApart && !isAfterLine) {
      close();
      [begin, size] = [end, 0];
    }
    isAfterLine = isApart;
    end += block.length;
    size++;
  }
  close();
  return sections;
}

/** Parts a long text that grows into sections that are drawn apart. One that stays the same stays the same object. */
export function createSectionReader(): (text: string) => readonly TextSection[] {
  let known: TextSection[] = [];
  return (text) => {
    known = splitIntoSections(text).map(({ source, end }, index) => {
      const before = known[index];
      return before?.end === end && before.source === source ? before : { source: ownCopy(source), end };
    });
    return known;
  };
}

const ITEM = /^(?:[-*+]|\d{1,9}[.)])(?= +\S)/;
const THEMATIC_BREAK = /^([-*])( *\1){2,} *$/;

/** The items of a block that is a list and nothing else; what is not certain stays together. */
function splitIntoItems(block: string): string[] {
  const kindOf = (line: string) => (THEMATIC_BREAK.test(line) ? undefined : ITEM.exec(line)?.[0].at(-1));
  const kind = kindOf(block.slice(0, block.indexOf('\n')));
  // An item may define what the others name.
  if (kind === undefined || block.includes(']:')) return [block];
  const items: string[] = [];
  for (const line of block.split(/(?<=\n)/)) {
    if (kindOf(line.trimEnd()) === kind) items.push(line);
    else items.push((items.pop() ?? '') + line);
  }
  return items;
}

interface KnownPiece {
  text: string;
  nodes: MarkdownNode[];
}

const MOST_KNOWN = 2000;
const known = new Map<string, KnownPiece>();

function readPiece(piece: string, read: (text: string) => MarkdownNode[]): KnownPiece {
  const text = ownCopy(piece);
  return { text, nodes: read(text) };
}

function readOnce(text: string, read: (text: string) => MarkdownNode[]): MarkdownNode[] {
  const piece = known.get(text) ?? readPiece(text, read);
  known.delete(text);
  known.set(piece.text, piece);
  const [oldest] = known.keys();
  if (known.size > MOST_KNOWN && oldest !== undefined) known.delete(oldest);
  return piece.nodes;
}

/** The first two lines of a table. */
const TABLE_HEAD = /^.*\|.*\n(?=.*-)[ \t|:-]+\n/;

/** Of a table that grows only the last row is read again: each stands below the table's head. Undefined for others. */
function readTable(block: string, read: (text: string) => MarkdownNode[]): MarkdownNode[] | undefined {
  const [head] = TABLE_HEAD.exec(block) ?? [];
  const text = block.trimEnd();
  if (head === undefined || text.length <= head.length || /\n[ \t]*\n/.test(text)) return undefined;
  const rows = text.slice(head.length).split('\n');
  const last = rows.pop() ?? '';
  const tables = [...rows.map((row) => readOnce(head + row, read)), read(head + last)];
  const [first] = tables[0] ?? [];
  const isRow = ([table, ...others]: MarkdownNode[]) =>
    table?.type === 'table' && table.children.length === 2 && others.length === 0;
  if (!first || !tables.every(isRow)) return undefined;
  return [
    { ...first, children: [...first.children.slice(0, 1), ...tables.flatMap(([table]) => table?.children[1] ?? [])] },
  ];
}

/** Of a list that grows only the last item is read again. */
function readList(block: string, read: (text: string) => MarkdownNode[]): MarkdownNode[] | undefined {
  const items = splitIntoItems(block);
  const last = items.pop() ?? '';
  if (items.length === 0) return undefined;
  // Whether the lines between two items set them apart shows only where another one follows.
  const next = `${/^\d/.test(last) ? '1' : ''}${ITEM.exec(last)?.[0].at(-1)} next`;
  const lists = [...items.map((item) => readOnce(item + next, read)), read(last)];
  const [first] = lists[0] ?? [];
  if (!first || lists.some(([list, ...others]) => list?.type !== 'list' || others.length > 0)) return undefined;
  const children = lists.flatMap(
    ([list], index) => list?.children.slice(0, index < items.length ? -1 : undefined) ?? [],
  );
  return [{ ...first, spread: lists.some(([list]) => list?.spread), children }];
}

const readBlock = (block: string, read: (text: string) => MarkdownNode[]): MarkdownNode[] =>
  readTable(block, read) ?? readList(block, read) ?? read(block);

/** A line within so many quotes and lists is no text of a person, but of a model that goes round in circles. */
const TOO_DEEP = /^(?:[ \t]*(?:>|(?:[-+*]|\d{1,9}[.)])(?=[ \t]))){100}/m;
/** The same for brackets, each of which may begin a link. */
const MOST_OPEN_BRACKETS = 500;

function isTooDeep(text: string): boolean {
  let open = 0;
  for (const [bracket] of text.matchAll(/[[\]]/g)) {
    open = Math.max(0, open + (bracket === '[' ? 1 : -1));
    if (open > MOST_OPEN_BRACKETS) return true;
  }
  return TOO_DEEP.test(text);
}

const wordsOnly = (value: string): MarkdownNode[] => [
  { type: 'paragraph', children: [{ type: 'text', value, children: [] }] },
];

interface SettledBlocksOptions {
  /** Other plugins change the tree. They get a copy, which takes longer. */
  isChanged?: boolean;
}

/** A remark plugin: of a text that grows only the last block is read again. Positions count from a block's beginning. */
export function remarkSettledBlocks(this: unknown, { isChanged = false }: SettledBlocksOptions = {}): void {
  const processor = this as { parser?: Parse };
  const { parser: parse } = processor;
  if (!parse) return;
  processor.parser = (text, file) => {
    // Reading it would take seconds, at each of its words.
    const read = (part: string) =>
      isTooDeep(part) && !FENCE.test(part) ? wordsOnly(part) : parse(part, file).children;
    const blocks = splitIntoBlocks(String(text));
    const last = readBlock(ownCopy(blocks.pop() ?? ''), read);
    const settled = blocks.flatMap((block) => readOnce(block, (whole) => readBlock(whole, read)));
    const children = [...settled, ...last];
    return { type: 'root', children: isChanged ? structuredClone(children) : children };
  };
}
