import { FORMULA } from './markdownWords';

interface MarkdownNode {
  children?: MarkdownNode[];
}

type Parse = (text: string, file: unknown) => MarkdownNode;

/** What markdown would take from a formula. While it reads the text, letters that no text has stand in their places. */
const TAKEN = '\\|*_[]<&~';
const FIRST_STAND_IN = 0xfdd0;

const hide = (marks: string): string =>
  marks.replace(/[\\|*_[\]<&~]/g, (mark) => String.fromCharCode(FIRST_STAND_IN + TAKEN.indexOf(mark)));

const show = (text: string): string =>
  text.replace(/[\ufdd0-\ufdd8]/g, (letter) => TAKEN[letter.charCodeAt(0) - FIRST_STAND_IN]!);

function showAll(node: MarkdownNode): MarkdownNode {
  for (const [name, value] of Object.entries(node)) {
    if (typeof value === 'string') Object.assign(node, { [name]: show(value) });
  }
  node.children?.forEach(showAll);
  return node;
}

/** A remark plugin: formulas stand as they were written. Markdown would take stars and backslashes from them. */
export function remarkKeepFormulas(this: unknown): void {
  const processor = this as { parser?: Parse };
  const { parser: parse } = processor;
  if (!parse) return;
  // A single line between two cells of a table stays one.
  const hideFormula = (formula: string) => formula.replace(/\\.|[^|]/g, hide);
  processor.parser = (text, file) => showAll(parse(String(text).replace(FORMULA, hideFormula), file));
}
