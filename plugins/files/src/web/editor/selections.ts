/*
 * Translates between a selection's ordered ends and the places where it began and where its caret
 * is.
 */
import type { EditorSelection, Position } from '@pierre/diffs/edit';

export const caretOf = ({ start, end, direction }: EditorSelection): Position => (direction === -1 ? start : end);

/** Where the selection began. */
export const anchorOf = ({ start, end, direction }: EditorSelection): Position => (direction === -1 ? end : start);

const isBefore = (one: Position, other: Position): boolean =>
  one.line < other.line || (one.line === other.line && one.character < other.character);

/**
 * With the caret before the anchor the ends swap and -1 records it; equal places give 1.
 */
export const selectionFrom = (anchor: Position, caret: Position): EditorSelection =>
  isBefore(caret, anchor) ? { start: caret, end: anchor, direction: -1 } : { start: anchor, end: caret, direction: 1 };
