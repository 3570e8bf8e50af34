import { readFile } from 'node:fs/promises';
import { ifMissing, isRecord } from '@vorn/kernel';
import {
  applyEdits,
  createScanner,
  findNodeAtLocation,
  modify,
  parse,
  type ParseError,
  parseTree,
  printParseErrorCode,
} from 'jsonc-parser';

type Fields = Record<string, unknown>;

interface AgentConfigText {
  /** Null while the file does not exist. */
  text: string | null;
  values: Fields;
}

/** The text of a file, or null when there is none. */
export const readTextFile = (file: string): Promise<string | null> => readFile(file, 'utf8').catch(ifMissing(null));

function kindOf(value: unknown): string {
  if (value === undefined) return 'empty';
  if (value === null) return 'null';
  return Array.isArray(value) ? 'array' : typeof value;
}

/** Reads JSON with comments. Answers a reason where the text is not a configuration that can be edited. */
export function parseAgentConfig(text: string | null): AgentConfigText | { reason: string } {
  if (text === null || text.trim() === '') return { text, values: {} };
  const errors: ParseError[] = [];
  const values: unknown = parse(text, errors, { allowTrailingComma: true, allowEmptyContent: true });
  if (errors.length > 0) {
    const first = errors.slice(0, 3).map(({ error, offset }) => `${printParseErrorCode(error)}@${offset}`);
    return { reason: `JSONC parse error(s): ${first.join(', ')}` };
  }
  return isRecord(values) ? { text, values } : { reason: `top-level is not a JSON object (got ${kindOf(values)})` };
}

export function entryValueAt({ values }: AgentConfigText, section: string, name: string): unknown {
  const entries = Object.hasOwn(values, section) ? values[section] : undefined;
  return isRecord(entries) && Object.hasOwn(entries, name) ? entries[name] : undefined;
}

interface Range {
  offset: number;
  length: number;
}

/** The comma that follows a place, over white space and comments. */
function commaAfter(text: string, offset: number): Range[] {
  const scanner = createScanner(text, true);
  scanner.setPosition(offset);
  scanner.scan();
  const found = scanner.getTokenOffset();
  return text[found] === ',' ? [{ offset: found, length: 1 }] : [];
}

/** The range with the whole lines that would be blank without it. */
function withBlankLines(text: string, { offset, length }: Range): Range {
  const before = /[ \t]*$/.exec(text.slice(0, offset))?.[0].length ?? 0;
  const after = /^,?[ \t]*(\r?\n)?/.exec(text.slice(offset + length))?.[0] ?? '';
  const isWholeLine = after.endsWith('\n') && /(^|\n)$/.test(text.slice(0, offset - before));
  if (isWholeLine) return { offset: offset - before, length: before + length + after.length };
  return { offset, length: length + (after.startsWith(',') ? 1 : 0) };
}

/** The library's own removal also takes comments away, and lays out the neighbours anew. */
function removeEntry(text: string, section: string, name: string): string {
  const root = parseTree(text, [], { allowTrailingComma: true });
  const property = root && findNodeAtLocation(root, [section, name])?.parent;
  if (!property) return text;
  const siblings = property.parent?.children ?? [];
  const before = siblings[siblings.indexOf(property) - 1];
  const end = property.offset + property.length;
  const own = withBlankLines(text, property);
  const commas = commaAfter(text, end).filter(({ offset }) => offset >= own.offset + own.length);
  const isLast = siblings.at(-1) === property;
  const ranges = [own, ...commas, ...(isLast && before ? commaAfter(text, before.offset + before.length) : [])];
  return applyEdits(
    text,
    ranges.map((range) => ({ ...range, content: '' })),
  );
}

/** The file's text with the entry set, or removed when the value is absent. Everything else in it stays. */
export function editAgentConfig(text: string | null, section: string, name: string, value: unknown): string {
  const before = text?.trim() ? text : '{}\n';
  const after =
    value === undefined
      ? removeEntry(before, section, name)
      : applyEdits(
          before,
          modify(before, [section, name], value, {
            formattingOptions: { insertSpaces: true, tabSize: 2, eol: '\n' },
            // In front: an entry added behind another would lay out that one anew.
            getInsertionIndex: () => 0,
          }),
        );
  return after.endsWith('\n') ? after : `${after}\n`;
}
