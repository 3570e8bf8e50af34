import { getFiletypeFromFileName } from '@pierre/diffs';
import { pressedKey } from '@vorn/kernel/keys';
import { type RefObject, useEffect } from 'react';
import type { FileDocumentController } from '../document/FileDocumentController';
import { attachedEditor, editorOf, isForText, type ViewRef } from './attachedEditor';
import { placeBelowText } from './clickedPlace';
import { watchHome } from './homeKey';
import { indentOfClosing, indentUnitOf, linesOf, newLineAfterOpening } from './indentNewLine';

/**
 * What the editor does not do by itself: writing on below the last line, lines that begin indented, Home as a way to their
 * first letter, Tab as a way out.
 */
export function useTypingHelp(
  view: ViewRef,
  scroller: RefObject<HTMLElement | null>,
  { controller, editable, name }: { controller: FileDocumentController; editable: boolean; name: string },
): void {
  useEffect(() => {
    const element = scroller.current;
    if (!editable || !element) return undefined;
    const writeOn = (event: MouseEvent) => {
      const editor = attachedEditor(view);
      const end = placeBelowText(event, controller.getState().draft);
      if (!editor || !end) return;
      // The keyboard stays in the text, also for who only looks at the menu there.
      event.preventDefault();
      if (event.button === 0) editor.focus(end);
    };
    // On a busy machine the next letter is there before the editor has heard where the click put the caret.
    let isCaretKnown = true;
    const tellCaret = () => {
      if (!isCaretKnown) document.dispatchEvent(new Event('selectionchange'));
    };
    /** For the menu that opens now: the browser knows nothing of this editor's history. */
    const tellHistory = () => {
      const editor = editorOf(view);
      element.setAttribute('data-edit-history', `${editor?.canUndo ? 'undo' : ''} ${editor?.canRedo ? 'redo' : ''}`);
    };
    /** The editor also goes by a key's place, which the layout may have given to another letter: Ctrl+W would undo. */
    const nameByLayout = (event: KeyboardEvent) => {
      Object.defineProperty(event, 'code', { value: pressedKey(event) });
      // Where the sign that comments lines stands above a digit, Shift is part of it.
      if (event.key === '/') Object.defineProperty(event, 'shiftKey', { value: false });
    };
    // Tab indents. After Escape it leads out, or the keyboard could not leave.
    let isLeaving = false;
    const leave = (event: KeyboardEvent) => {
      if (event.key === 'Tab' && isLeaving) event.stopPropagation();
      if (event.key !== 'Shift') isLeaving = event.key === 'Escape';
    };
    /** Replaces what is selected, as if it were typed. */
    const write = (text: EventTarget, data: string) => {
      const options = { bubbles: true, cancelable: true, composed: true };
      text.dispatchEvent(new InputEvent('beforeinput', { inputType: 'insertText', data, ...options }));
    };
    const language = getFiletypeFromFileName(name);
    const indentUnit = () => indentUnitOf(controller.getState().draft, language);
    /** The editor indents by so many spaces, takes as many back, and draws a tab as wide. */
    const tellIndent = () => {
      const unit = indentUnit();
      element.style.setProperty('--diffs-tab-size', `${unit === '\t' ? 2 : unit.length}`);
    };
    /** A text that was empty at first has got its indentation since. */
    const followIndent = (event: KeyboardEvent) => {
      if (event.key === 'Tab' || event.key === 'Backspace') tellIndent();
    };
    /** The editor puts in spaces where a line does not begin with a tab yet. */
    const insertTab = (event: KeyboardEvent) => {
      const [text] = event.composedPath();
      const isChord = event.shiftKey || event.ctrlKey || event.altKey || event.metaKey;
      if (event.key !== 'Tab' || isChord || isLeaving || event.isComposing || !isForText(event) || !text) return;
      const editor = editorOf(view);
      if (!editor || indentUnit() !== '\t') return;
      event.preventDefault();
      event.stopPropagation();
      const selections = editor.getViewState().selections ?? [];
      if (selections.every(({ start, end }) => start.line === end.line)) return write(text, '\t');
      const lines = linesOf(controller.getState().draft);
      const edits = selections.flatMap(({ start, end }) =>
        lines.slice(start.line, end.character === 0 ? end.line : end.line + 1).flatMap((words, index) => {
          const place = { line: start.line + index, character: 0 };
          return words.trim() === '' ? [] : { range: { start: place, end: place }, newText: '\t' };
        }),
      );
      editor.applyEdits(edits);
    };
    const indent = (event: InputEvent) => {
      const [text] = event.composedPath();
      const editor = editorOf(view);
      const [caret, ...others] = editor?.getViewState().selections ?? [];
      if (event.inputType !== 'insertParagraph' || !text || !editor || !caret || others.length > 0) return;
      const { line, character } = caret.start;
      const words = linesOf(controller.getState().draft)[line] ?? '';
      // An empty line keeps no indentation: many projects refuse it.
      const isLeftEmpty = character === words.length && /^[ \t]+$/.test(words);
      const added = isLeftEmpty
        ? { before: `\n${words}`, after: '' }
        : newLineAfterOpening(indentUnit(), words, character, language);
      if (!added || caret.end.line !== line || caret.end.character !== character) return;
      event.preventDefault();
      event.stopPropagation();
      if (isLeftEmpty) editor.setSelections([{ start: { line, character: 0 }, end: caret.end, direction: 'forward' }]);
      write(text, added.before + added.after);
      const place = { line: line + 1, character: added.before.length - 1 };
      if (added.after) editor.setSelections([{ start: place, end: place, direction: 'none' }]);
    };
    /** A closing bracket that begins a line is indented less than what stands between it and the opening one. */
    const takeBack = (event: InputEvent) => {
      const { inputType, data } = event;
      if (inputType !== 'insertText' || !data || !/^[}\])]$/.test(data) || !isForText(event)) return;
      const editor = editorOf(view);
      const [caret, ...others] = editor?.getViewState().selections ?? [];
      if (!editor || !caret || others.length > 0) return;
      const { line, character } = caret.start;
      const lines = linesOf(controller.getState().draft);
      const indentation = indentOfClosing(lines.slice(0, line), lines[line]?.slice(0, character) ?? '', data);
      if (indentation === undefined) return;
      event.preventDefault();
      event.stopPropagation();
      editor.applyEdits([{ range: { start: { line, character: 0 }, end: caret.end }, newText: indentation + data }]);
    };
    /**
     * One Korean syllable follows another at once, and a click ends the last one. Drawn a frame later, the text would take
     * away the syllable that is in the making by then, and put the caret back.
     */
    const drawNow = () => view.current?.getInstance()?.render(true);
    element.setAttribute('data-edits-text', '');
    tellIndent();
    const stop = new AbortController();
    const { signal } = stop;
    element.addEventListener('keydown', nameByLayout, { capture: true, signal });
    element.addEventListener('keydown', followIndent, { capture: true, signal });
    element.addEventListener('keydown', insertTab, { capture: true, signal });
    element.addEventListener('keydown', leave, { capture: true, signal });
    element.addEventListener('beforeinput', indent, { capture: true, signal });
    element.addEventListener('beforeinput', takeBack, { capture: true, signal });
    element.addEventListener('compositionstart', drawNow, { capture: true, signal });
    element.addEventListener('compositionend', drawNow, { signal });
    element.addEventListener('contextmenu', tellHistory, { signal });
    element.addEventListener('mousedown', writeOn, { signal });
    element.addEventListener('pointerdown', () => void (isCaretKnown = isLeaving = false), { signal });
    document.addEventListener('selectionchange', () => void (isCaretKnown = true), { signal });
    element.addEventListener('keydown', tellCaret, { capture: true, signal });
    // The middle button pastes where it is pressed, within selected words, too.
    element.addEventListener('paste', tellCaret, { capture: true, signal });
    watchHome(element, view, controller, signal);
    return () => {
      element.removeAttribute('data-edits-text');
      stop.abort();
    };
  }, [view, scroller, controller, editable, name]);
}
