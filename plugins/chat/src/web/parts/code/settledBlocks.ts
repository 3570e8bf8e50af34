interface MarkdownTree {
  type: string;
  children: unknown[];
}

type Parse = (text: string, file: unknown) => MarkdownTree;

/** What these do reaches over blank lines: links defined elsewhere, and HTML that ends only where it says so. */
const WHOLE_TEXT_ONLY = /^ {0,3}(\[[^\]]+\]:|<(!|\?|pre|script|style|textarea))/im;
const FENCE = /^\s*(`{3,}|~{3,})/;
/** A line after a blank one that goes on with a list, a quote or an indented block. */
const CONTINUES = /^(\s|[-+*>]|\d+[.)])/;

/** Parts a text into pieces that mean the same apart as they do together. */
export function splitIntoBlocks(text: string): string[] {
  if (WHOLE_TEXT_ONLY.test(text)) return [text];
  const blocks: string[] = [];
  let fence: string | undefined;
  let begin = 0;
  let position = 0;
  let isAfterBlank = false;
  for (const line of text.split('\n')) {
    if (isAfterBlank && !fence && line !== '' && !CONTINUES.test(line)) {
      blocks.push(text.slice(begin, position));
      begin = position;
    }
    const mark = FENCE.exec(line)?.[1];
    if (!fence) fence = mark;
    else if (mark?.startsWith(fence) && line.trim() === mark) fence = undefined;
    isAfterBlank = line.trim() === '';
    position += line.length + 1;
  }
  return [...blocks, text.slice(begin)];
}

const MOST_KNOWN = 2000;
const known = new Map<string, unknown[]>();

function parseSettled(parse: Parse, block: string, file: unknown): unknown[] {
  const nodes = known.get(block) ?? parse(block, file).children;
  known.delete(block);
  known.set(block, nodes);
  const [oldest] = known.keys();
  if (known.size > MOST_KNOWN && oldest !== undefined) known.delete(oldest);
  return nodes;
}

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
    const blocks = splitIntoBlocks(String(text));
    const last = parse(blocks.pop() ?? '', file);
    const settled = blocks.flatMap((block) => parseSettled(parse, block, file));
    return { ...last, children: [...(isChanged ? structuredClone(settled) : settled), ...last.children] };
  };
}
