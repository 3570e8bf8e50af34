import { TextDocument } from '@pierre/diffs/edit';

/** How many letters the steps to undo may hold. */
const MOST_HELD = 40_000_000;

/** Steps that hold no other text than their own. */
const copies = new WeakSet<object>();

function copyOf<Step extends object>(step: Step): Step {
  if (copies.has(step)) return step;
  const copy = structuredClone(step);
  copies.add(copy);
  return copy;
}

const members = Object.entries(Object.getOwnPropertyDescriptors(TextDocument.prototype));

/**
 * An editor's document keeps every text that ever stood in it, and each step to undo all of them up to its own. After this
 * it has its present text, and the last steps have what they change.
 */
export function forgetFormerTexts(document: TextDocument): void {
  const { uri, languageId, version, eol, history } = document;
  const present = new TextDocument(uri, document.getText(), languageId, version, undefined, eol);
  let held = 0;
  const steps = history.undoStack.toReversed().filter(({ forwardEdits, inverseEdits }) => {
    for (const { text } of [...forwardEdits, ...inverseEdits]) held += text.length;
    return held <= MOST_HELD;
  });
  // A part of a text holds the whole one, a copy does not.
  present.history.undoStack.push(...steps.map(copyOf).toReversed());
  present.history.redoStack.push(...history.redoStack);
  TextDocument.prototype.clearHistory.call(document);
  // The editor and its colours know the document itself, so that hands everything over.
  for (const [name, { get, value }] of members) {
    Object.defineProperty(document, name, {
      configurable: true,
      ...(get ? { get: get.bind(present) } : { value: value.bind(present) }),
    });
  }
}
