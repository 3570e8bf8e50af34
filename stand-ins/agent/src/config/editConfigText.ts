/*
 * Changes one value in JSON text that may hold comments, by working out small edits from the
 * parsed tree instead of writing the whole text anew. The parent object is looked up first; then a
 * value is replaced, a property is added behind the last one, or a property is removed together
 * with the comma it no longer needs. Node offsets hold only for the text they were parsed from, so
 * whatever follows an edit parses the new text again.
 */
import { applyEdits, createScanner, parseTree } from 'jsonc-parser';
import type { Edit, Node } from 'jsonc-parser';

const endOf = ({ offset, length }: Node) => offset + length;

/** Of several of the same name the last one counts. */
const propertyIn = (object: Node | undefined, key: string) =>
  object?.children?.findLast(({ children }) => children?.[0]?.value === key);

/**
 * Walks down from the root, where an empty place gives the root itself and a missing key gives
 * undefined. The children of a property are its key and its value, hence the index 1. The result
 * may be a value of another type, which the caller has to check.
 */
function objectAt(text: string, place: readonly string[]): Node | undefined {
  const root = parseTree(text, [], { allowTrailingComma: true });
  return place.reduce<Node | undefined>((object, key) => propertyIn(object, key)?.children?.[1], root);
}

/** The comma that follows a property, over white space and comments. */
function commaAfter(text: string, property: Node): Edit[] {
  // The scanner skips white space and comments, so a comma inside a comment is not taken for the
  // separator.
  const scanner = createScanner(text, true);
  scanner.setPosition(endOf(property));
  scanner.scan();
  const offset = scanner.getTokenOffset();
  return text[offset] === ',' ? [{ offset, length: 1, content: '' }] : [];
}

/** How far the line of a place is indented. */
const indentAt = (text: string, offset: number) =>
  /^[ \t]*/.exec(text.slice(text.lastIndexOf('\n', offset - 1) + 1))![0];
const insideOf = (text: string, object: Node) => text.slice(object.offset + 1, endOf(object) - 1);

/** How the file is laid out. */
const layoutOf = (text: string) => ({
  line: text.includes('\r\n') ? '\r\n' : '\n',
  step: /\n([ \t]+)"/.exec(text)?.[1] ?? '  ',
});

function written(text: string, value: unknown, indent: string, isOnOneLine: boolean): string {
  const { line, step } = layoutOf(text);
  // Line breaks within strings are escaped by `JSON.stringify`, so this only meets those of the
  // layout. Each is followed by the indent of the place and then by the value's own.
  return JSON.stringify(value, null, step).replace(/\n\s*/g, (start) =>
    isOnOneLine ? ' ' : `${line}${indent}${start.slice(1)}`,
  );
}

function addProperty(text: string, object: Node, key: string, value: unknown): Edit[] {
  const { line, step } = layoutOf(text);
  const inside = insideOf(text, object);
  const last = object.children?.at(-1);
  // An empty object does not count as one line: `{}` at the margin becomes three lines, with the
  // new property on the middle one.
  const isOnOneLine = last !== undefined && !inside.includes('\n');
  const outerIndent = indentAt(text, object.offset);
  const indent = last ? indentAt(text, last.offset) : outerIndent + step;
  const property = `${JSON.stringify(key)}: ${written(text, value, indent, isOnOneLine)}`;

  // This lies behind a comment that follows the last property, so the comment stays with what it
  // describes.
  const offset = object.offset + 1 + inside.trimEnd().length;
  const start = isOnOneLine ? ' ' : line + indent;
  if (!last) {
    return [{ offset, length: endOf(object) - 1 - offset, content: `${start}${property}${line}${outerIndent}` }];
  }
  // A missing comma goes directly behind the last value, before any comment. Where a trailing
  // comma was in use, the new property gets one as well.
  const hasComma = commaAfter(text, last).length > 0;
  return [
    ...(hasComma ? [] : [{ offset: endOf(last), length: 0, content: ',' }]),
    { offset, length: 0, content: `${start}${property}${hasComma ? ',' : ''}` },
  ];
}

/** What is said about it in a comment stays, too. */
function removeProperty(text: string, property: Node): string {
  const siblings = property.parent!.children!;
  const before = siblings[siblings.indexOf(property) - 1];
  const ownComma = commaAfter(text, property);
  // Without a comma of its own the property is the last, and the one before it must give up its
  // comma: `{"a": 1, "b": 2}` without `b` becomes `{"a": 1 }`.
  const commas = ownComma.length > 0 || !before ? ownComma : commaAfter(text, before);

  const blankBefore = /[ \t]*$/.exec(text.slice(0, property.offset))![0].length;
  const [blankAfter, lineEnd] = /^,?[ \t]*(\r?\n)?/.exec(text.slice(endOf(property)))!;
  const start = property.offset - blankBefore;
  // The line break goes only if nothing else stands on the line; otherwise a neighbour would be
  // pulled up.
  const isWholeLine = lineEnd !== undefined && text[start - 1] === '\n';
  const own = { offset: start, length: blankBefore + property.length + (isWholeLine ? blankAfter.length : 0) };
  // A comma within the removed range is gone already, and `applyEdits` throws on edits that
  // overlap.
  const others = commas.filter(({ offset }) => offset < own.offset || offset >= own.offset + own.length);
  return applyEdits(text, [{ ...own, content: '' }, ...others]);
}

/** Sets what stands at a place whose parent is there, or removes it. Everything else in the text stays as it is written. */
export function editConfigText(text: string, place: readonly string[], value: unknown): string {
  const parent = place.slice(0, -1);
  const key = place.at(-1)!;
  const object = objectAt(text, parent);
  if (object?.type !== 'object') throw new Error(`Nothing can be written at ${place.join(' → ')}.`);
  const property = propertyIn(object, key);
  if (value !== undefined) {
    const known = property?.children?.[1];
    if (!known) return applyEdits(text, addProperty(text, object, key, value));
    const isOnOneLine = !insideOf(text, object).includes('\n');
    const content = written(text, value, indentAt(text, known.offset), isOnOneLine);
    return applyEdits(text, [{ offset: known.offset, length: known.length, content }]);
  }
  if (!property) return text;
  const shorter = removeProperty(text, property);
  // Removing the last of several equal names would bring an earlier one into force, so this
  // repeats until none is left.
  const isTwice = propertyIn(objectAt(shorter, parent), key) !== undefined;
  return isTwice ? editConfigText(shorter, place, undefined) : withoutBlankObject(shorter, parent);
}

/** A section in which nothing is left goes, too, if it is the last one: it would come back to the same place. */
function withoutBlankObject(text: string, place: readonly string[]): string {
  const object = objectAt(text, place)!;
  // A comment counts as something left, so a section that holds one stays.
  if (insideOf(text, object).trim() !== '') return text;
  const [section, ...deeper] = place;
  const last = objectAt(text, [])!.children?.at(-1);
  // Both nodes come from the same text, so equal offsets mean the same object.
  if (section !== undefined && deeper.length === 0 && last?.children?.[1]?.offset === object.offset) {
    return removeProperty(text, last);
  }
  return applyEdits(text, [{ offset: object.offset, length: object.length, content: '{}' }]);
}
