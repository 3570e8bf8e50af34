/*
 * Carries out keys and pastes that are handed over as message objects, and moves the keyboard
 * focus to the chosen cell. Inputs pass through one queue that a single loop works off, because
 * one of them may have to wait for a cell's editor and later ones must not overtake it.
 */
import { deleteCharBackward } from '@codemirror/commands';
import { runScopeHandlers } from '@codemirror/view';
import { withPlainLineEnds } from '@vorn/notebook-client/protocol';
import type { MouseEvent } from 'react';
import {
  NOTEBOOK_PASTE_MESSAGE,
  type NotebookPasteMessage,
  type NotebookTypeMessage,
} from '../contracts/frameHandshake';
import { createCommandKeys } from './cells/commandKeys';
import type { NotebookEditor } from './cells/NotebookEditor';

type EarlyInput = NotebookTypeMessage | NotebookPasteMessage;

const waiting: EarlyInput[] = [];
const commandOf = createCommandKeys();
let isTyping = false;

/** Does what a key or a paste would do in the page, which may have no keyboard yet. */
export function typeKey(editor: NotebookEditor, input: EarlyInput): void {
  waiting.push(input);
  // While the loop runs, adding to the queue is enough, since it goes on until nothing is left. A
  // second loop would mix up the order.
  if (!isTyping) void typeWaiting(editor);
}

async function typeWaiting(editor: NotebookEditor): Promise<void> {
  isTyping = true;
  for (let next = waiting.shift(); next; next = waiting.shift()) {
    if (next.type === NOTEBOOK_PASTE_MESSAGE) {
      // A paste outside of editing has no text to go into and is dropped.
      const view = editor.getSelection().isEditing ? await selectedText(editor) : undefined;
      view?.dispatch(view.state.replaceSelection(withPlainLineEnds(next.text)), { scrollIntoView: true });
      continue;
    }
    const event = new KeyboardEvent('keydown', next);
    if (!editor.getSelection().isEditing) {
      if (!editor.takeKeyForGoneText()) commandOf(event)?.(editor);
    } else {
      const view = await selectedText(editor);
      // The editor's own key bindings come first, so only a key that none of them handled is typed
      // as text below.
      if (!view || runScopeHandlers(view, event, 'editor')) continue;
      // A printable key has a `key` of one character, such as `a`, while names such as `Enter` are
      // longer. The browser inserts nothing for an event made by a script, so the character is put
      // in here.
      if (next.key.length === 1 && !(next.ctrlKey || next.metaKey || next.altKey))
        view.dispatch(view.state.replaceSelection(next.key), { scrollIntoView: true });
      else if (next.key === 'Backspace') deleteCharBackward(view);
    }
  }
  isTyping = false;
}

/** The editor of the chosen cell. A new cell gets its own a moment later. */
async function selectedText(editor: NotebookEditor) {
  // The selection is read anew in each round, so the wait also ends when editing stops or no cell
  // is chosen; the answer may then be undefined.
  while (true) {
    const { cellId, isEditing } = editor.getSelection();
    const view = editor.texts.get(cellId ?? '');
    if (view || cellId === undefined || !isEditing) return view;
    await new Promise((resolve) => setTimeout(resolve, 16));
  }
}

export function focusSelectedCell(editor: NotebookEditor): void {
  const { cellId = '', isEditing } = editor.getSelection();
  if (isEditing) editor.texts.get(cellId)?.focus();
  else document.querySelector<HTMLElement>(`[data-cell="${CSS.escape(cellId)}"]`)?.focus({ preventScroll: true });
}

/** Whoever clicks on a button goes on with the chosen cell. The button would take a space for one more click. */
export const goOnInCell =
  (editor: NotebookEditor) =>
  ({ detail: clicks, target, currentTarget }: MouseEvent): void => {
    const button = (target as Element).closest('button');
    const opensSomething = button?.matches('[aria-haspopup], [aria-expanded]');
    // A click made with the keyboard has a `detail` of 0 and does not move the focus.
    if (clicks > 0 && currentTarget.contains(button) && button && !opensSomething) focusSelectedCell(editor);
  };
