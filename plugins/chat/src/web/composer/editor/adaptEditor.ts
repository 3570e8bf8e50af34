import { hearsKeys } from '@vorn/ui';
import {
  $addUpdateTag,
  $getRoot,
  $getSelection,
  $hasUpdateTag,
  $setSelection,
  CAN_REDO_COMMAND,
  CAN_UNDO_COMMAND,
  COMMAND_PRIORITY_LOW,
  IS_APPLE,
  isExactShortcutMatch,
  KEY_BACKSPACE_COMMAND,
  KEY_DOWN_COMMAND,
  type LexicalEditor,
  mergeRegister,
  RootNode,
  SELECT_ALL_COMMAND,
  SKIP_DOM_SELECTION_TAG,
} from 'lexical';
import { foldLines } from './foldLines';

/** Makes the editor behave as a text field does. Answers what ends that. */
export const adaptEditor = (editor: LexicalEditor): (() => void) =>
  mergeRegister(
    ...[
      focusOnlyWhenFree,
      leaveKeyboardElsewhere,
      keepElementWhileHidden,
      keepCaret,
      followCaret,
      keepTextAfterKeys,
      tellHistory,
      foldLines,
    ].map((adapt) => adapt(editor)),
  );

/** Listens in each element that the editor gets, for as long as it has it. */
export function listenInEditor(
  editor: LexicalEditor,
  listen: (root: HTMLElement, signal: AbortSignal) => void,
): () => void {
  return editor.registerRootListener((root) => {
    if (!root) return undefined;
    const stop = new AbortController();
    listen(root, stop.signal);
    return () => stop.abort();
  });
}

/** Whether nobody has the keyboard. Behind a dialog it is not free: the dialog takes it back in a moment. */
function isKeyboardFree(editor: LexicalEditor): boolean {
  const { activeElement, body } = document;
  const root = editor.getRootElement();
  return (activeElement === null || activeElement === body) && (!root || hearsKeys(root));
}

/** The kit focuses the composer whenever a turn begins, also one in another pane than the person types in. */
function focusOnlyWhenFree(editor: LexicalEditor): () => void {
  const focus = editor.focus.bind(editor);
  editor.focus = (...options) => {
    if (isKeyboardFree(editor)) focus(...options);
  };
  return () => {
    editor.focus = focus;
  };
}

/**
 * The editor selects its words anew when they are drawn anew, which brings the keyboard to it. That also happens while
 * somebody types in a dialog, as when the agent tells of its commands.
 */
const leaveKeyboardElsewhere = (editor: LexicalEditor): (() => void) =>
  editor.registerNodeTransform(RootNode, () => {
    const isHere = editor.getRootElement()?.contains(document.activeElement);
    if (isHere || $hasUpdateTag('focus') || isKeyboardFree(editor)) return;
    $addUpdateTag(SKIP_DOM_SELECTION_TAG);
  });

/**
 * While a session is hidden its editor has no element for React, and would throw away what it drew and where the caret
 * was, to make all of it anew when the session shows again. It gives up its element only when that has gone.
 */
function keepElementWhileHidden(editor: LexicalEditor): () => void {
  const setRootElement = editor.setRootElement.bind(editor);
  editor.setRootElement = (element) => {
    if (element) return setRootElement(element);
    queueMicrotask(() => {
      if (!editor.getRootElement()?.isConnected) setRootElement(null);
    });
  };
  return () => {
    editor.setRootElement = setRootElement;
  };
}

/**
 * Of a hidden session that goes only insertion effects hear. An editor that kept its element would keep the whole
 * session with it, for as long as the window is open.
 */
export function leaveElement(editor: LexicalEditor): void {
  queueMicrotask(() => {
    if (!editor.getRootElement()?.isConnected) editor.setRootElement(null);
  });
}

/** A text field goes on where its caret was. In an editor the browser would begin before the first word. */
function keepCaret(editor: LexicalEditor): () => void {
  let isPointed = false;
  const onPointer = ({ type }: Event) => void (isPointed = type === 'pointerdown');
  const onDrop = () => {
    isPointed = true;
    // Else the keyboard would stay where the words come from. They stay there, too.
    editor.getRootElement()?.focus({ preventScroll: true });
    setTimeout(() => (isPointed = false));
  };
  const onFocus = () => {
    if (isPointed) return;
    // Within an update it may be read from the page, where the caret stands before the first word.
    const selection = editor.read($getSelection);
    editor.update(() => $setSelection(selection?.clone() ?? $getRoot().selectEnd()), { discrete: true });
  };
  // Before it can be written in it may have the keyboard already, but it sets no caret.
  const onEditable = (isEditable: boolean) => {
    if (isEditable && document.activeElement === editor.getRootElement()) onFocus();
  };
  const stopListening = editor.registerEditableListener(onEditable);
  const leaveRoot = listenInEditor(editor, (root, signal) => {
    root.addEventListener('focus', onFocus, { signal });
    root.addEventListener('pointerdown', onPointer, { signal });
    root.addEventListener('drop', onDrop, { signal, capture: true });
    window.addEventListener('pointerup', onPointer, { signal });
  });
  return mergeRegister(stopListening, leaveRoot);
}

/** The browser tells of a moved caret later than a busy page gets the next keys, which then hit what was selected before. */
function followCaret(editor: LexicalEditor): () => void {
  const caret = () => {
    const selection = getSelection();
    return [selection?.anchorNode, selection?.anchorOffset, selection?.focusNode, selection?.focusOffset];
  };
  let known = caret();
  const onMoved = () => void (known = caret());
  const onUse = () => {
    if (editor.isComposing() || caret().every((part, index) => part === known[index])) return;
    document.dispatchEvent(new Event('selectionchange'));
  };
  return listenInEditor(editor, (root, signal) => {
    document.addEventListener('selectionchange', onMoved, { signal });
    for (const use of ['keydown', 'copy', 'cut', 'paste']) root.addEventListener(use, onUse, { signal, capture: true });
  });
}

/**
 * After a Ctrl+A or Backspace that it has handled itself the editor drops the next text that comes without a key: on
 * Apple's system that would be a correction. Elsewhere somebody has dictated it, or chosen an emoji.
 */
function keepTextAfterKeys(editor: LexicalEditor): () => void {
  const onKey = (event: KeyboardEvent): boolean => {
    if (IS_APPLE) return false;
    if (isExactShortcutMatch(event, 'a', { ctrlKey: true })) {
      event.preventDefault();
      editor.dispatchCommand(SELECT_ALL_COMMAND, event);
      return true;
    }
    if (!isExactShortcutMatch(event, 'Backspace', { shiftKey: 'any' })) return false;
    editor.dispatchCommand(KEY_BACKSPACE_COMMAND, event);
    return true;
  };
  return editor.registerCommand(KEY_DOWN_COMMAND, onKey, COMMAND_PRIORITY_LOW);
}

/** For the menu of a right click: the browser knows nothing of the editor's history. */
function tellHistory(editor: LexicalEditor): () => void {
  const possible = new Set<string>();
  const tell = () => {
    const root = editor.getRootElement();
    if (root) root.dataset['editHistory'] = [...possible].join(' ');
  };
  const follow = (step: string) => (isPossible: boolean) => {
    if (isPossible) possible.add(step);
    else possible.delete(step);
    tell();
    return false;
  };
  return mergeRegister(
    editor.registerCommand(CAN_UNDO_COMMAND, follow('undo'), COMMAND_PRIORITY_LOW),
    editor.registerCommand(CAN_REDO_COMMAND, follow('redo'), COMMAND_PRIORITY_LOW),
    editor.registerRootListener(tell),
  );
}
