import { EditStateManager, Editor, type EditorFactory } from '@pierre/diffs/edit';
import { CodeView, type CodeViewHandle, EditProvider } from '@pierre/diffs/react';
import type { StateOf } from '@vorn/kernel';
import { useDomainObject, useDomainState } from '@vorn/kernel/react';
import { themeObject } from '@vorn/plugin-shell/contracts';
import { PaneMemory, type PaneProps, panesObject } from '@vorn/plugin-work-sessions/contracts';
import '@vorn/ui/code';
import { defaultAppearance, effectiveTheme } from '@vorn/ui/themes';
import { useCallback, useEffect, useEffectEvent, useLayoutEffect, useMemo, useRef, useSyncExternalStore } from 'react';
import type { FileDocumentController } from '../document/FileDocumentController';
import { LONGEST_WHOLE_LINE, PIECE_LOOK } from './cutLongLines';
import { editsBetween } from './editsBetween';
import { holdLines } from './holdLines';
import { newLineAfterBracket } from './indentNewLine';
import { useFind } from './useFind';

const ITEM = 'file';

const LOOK = `
  :host {
    --diffs-font-size: 0.75rem;
    --diffs-line-height: 1.125rem;
    --diffs-font-family: var(--font-mono);
    --diffs-fg-number-override: var(--text-muted);
    --diffs-bg: transparent;
    --diffs-bg-search-match-override: var(--found-fill);
    --diffs-fg-search-match-override: var(--text-marked);
    --diffs-bg-search-match-current-override: var(--info);
    --diffs-fg-search-match-current-override: var(--background);
    color: var(--foreground);
    background-color: transparent;
    font-variant-ligatures: none;
  }
  pre, code, [data-gutter] { background-color: transparent; }
  [data-overflow=scroll] [data-gutter] { background-color: var(--background); }
  code { padding-block: 4px; }
  [data-overflow=wrap] code { overflow: clip; }
  :host([data-search-panel-overlay]) { --diffs-bg: var(--popover); }
  /* The editor draws the selection itself, below its words. */
  [data-selection-range] { background: linear-gradient(var(--selected-fill) 0 0) var(--background) !important; }
  ::selection { color: var(--text-marked); }
  [data-editor-active-line] { --diffs-computed-editor-active-line-bg: var(--state-hover); }
  [data-column-number][data-editor-active-line] { color: var(--foreground); }
  ${PIECE_LOOK}
`;

const LAYOUT = { paddingTop: 0, paddingBottom: 0, gap: 0 };

/** What is drawn, or a text that comes back moves when its lines are measured. */
const METRICS = { lineHeight: 18, diffHeaderHeight: 0, spacing: 0, paddingTop: 4, paddingBottom: 4 };

function hasEndlessLine(text: string): boolean {
  for (let start = 0, end = 0; end >= 0; start = end + 1) {
    end = text.indexOf('\n', start);
    if ((end < 0 ? text.length : end) - start > LONGEST_WHOLE_LINE) return true;
  }
  return false;
}

/** Those that can take the keyboard. Before, an editor that comes back has neither its caret nor a place for it. */
const attached = new WeakSet<object>();

const createEditor: EditorFactory<undefined, undefined> = (type, options, key) =>
  new Editor(type, { ...options, ownsVerticalViewport: true, onAttach: (editor) => attached.add(editor) }, key);

const plain = effectiveTheme(defaultAppearance, 'light');

export const useEditorTheme = (): { mode: 'light' | 'dark'; codeTheme: string } =>
  useDomainState(
    themeObject,
    ({ mode, codeTheme }) => ({ mode, codeTheme }),
    (one, other) => one.mode === other.mode && one.codeTheme === other.codeTheme,
  ) ?? { mode: 'light', codeTheme: plain.codeTheme };

/** What an earlier view of the pane has left of a text comes back with it, but only where it is still that text. */
function editStateKey(paneId: string, contents: string): string {
  const kept = EditStateManager.get('file', paneId);
  if (kept && kept.document?.getText() !== contents) EditStateManager.clear('file', paneId);
  return paneId;
}

type View = NonNullable<ReturnType<CodeViewHandle<undefined, undefined>['getInstance']>>;

/** The line that stood at the top of a pane, and what it was last asked to reveal. */
const places = new PaneMemory<{ top: ReturnType<View['getScrollAnchor']>; revealed: string | undefined }>(100);

/** The panes whose editors may have left something. */
const edited = new Set<string>();

/** Of the last hundred editors the library keeps the whole text, with all that could be undone. */
function forgetClosedPanes({ byWorkSession }: StateOf<typeof panesObject>): void {
  const open = new Set(Object.values(byWorkSession).flatMap(({ panes }) => panes.map(({ id }) => id)));
  for (const paneId of edited) {
    if (open.has(paneId)) continue;
    EditStateManager.clear('file', paneId);
    edited.delete(paneId);
  }
}

interface FileEditorViewProps {
  paneId: string;
  controller: FileDocumentController;
  /** Tells the language. Another one gives the editor a new text, without what could be undone. */
  name: string;
  editable: boolean;
  /** Names the text that the editor has to show. While it stays, the editor's own text holds. */
  textKey: string;
  revealLine: number | undefined;
  revealColumn: number | undefined;
  /** Another one asks for the same place again. */
  revealRequest: string | undefined;
  keyboardRef: PaneProps['keyboardRef'];
}

let versions = 0;

/** The text of a file, to edit or to read. */
export function FileEditorView({
  paneId,
  controller,
  name,
  editable,
  textKey,
  revealLine,
  revealColumn,
  revealRequest,
  keyboardRef,
}: FileEditorViewProps) {
  const { mode, codeTheme } = useEditorTheme();
  const view = useRef<CodeViewHandle<undefined, undefined>>(null);
  const scroller = useRef<HTMLDivElement>(null);

  const items = useMemo(() => {
    const file = { name, contents: controller.getState().draft, cacheKey: textKey };
    return [{ id: ITEM, type: 'file' as const, file, edit: editable, version: ++versions }];
  }, [controller, name, editable, textKey]);
  const wraps = !useSyncExternalStore(
    useCallback((onChange) => controller.subscribe(onChange), [controller]),
    () => hasEndlessLine(controller.getState().draft),
  );
  const options = useMemo(
    () => ({
      disableFileHeader: true,
      overflow: wraps ? ('wrap' as const) : ('scroll' as const),
      preferredHighlighter: 'shiki-js' as const,
      theme: codeTheme as never,
      themeType: mode,
      unsafeCSS: LOOK,
      layout: LAYOUT,
      itemMetrics: METRICS,
    }),
    [mode, codeTheme, wraps],
  );

  const panes = useDomainObject(panesObject);
  useEffect(() => {
    if (panes) forgetClosedPanes(panes.getState());
    edited.add(paneId);
  }, [panes, paneId]);

  useEffect(() => {
    const loadedText = () => `${controller.getState().editorRevision}:${controller.getState().reloadVersion}`;
    let shown = loadedText();
    // Before the new text is drawn: given it as a whole, the editor would put the caret at its end.
    return controller.subscribe(() => {
      if (loadedText() === shown) return;
      shown = loadedText();
      const editor = view.current?.getEditor(ITEM);
      const before = editor?.getFile()?.contents;
      if (before === undefined) return;
      const { draft } = controller.getState();
      const edits = editsBetween(before, draft);
      const stay = holdLines(view.current?.getInstance(), edits);
      editor?.applyEdits(edits);
      stay();
      // The editor has told its new text with the line breaks of the old one.
      controller.setDraft(draft);
    });
  }, [controller]);

  useEffect(() => {
    controller.followCaret(() => {
      const [selection] = view.current?.getEditor(ITEM)?.getViewState().selections ?? [];
      return selection && { line: selection.end.line, character: selection.end.character };
    });
    return () => controller.followCaret(undefined);
  }, [controller]);

  /** The editor attaches some frames after the view is there, on a busy machine many. Whoever asks waits as long as it lives. */
  const withEditor = useEffectEvent(
    (onEditor: (editor: NonNullable<ReturnType<CodeViewHandle<undefined, undefined>['getEditor']>>) => void) => {
      const look = () => {
        const editor = view.current?.getEditor(ITEM);
        if (editor && attached.has(editor)) onEditor(editor);
        else frame = requestAnimationFrame(look);
      };
      let frame = requestAnimationFrame(look);
      return () => cancelAnimationFrame(frame);
    },
  );

  const reveal = JSON.stringify([textKey, revealLine, revealColumn, revealRequest]);
  const lastRevealed = useRef<string>(undefined);
  useLayoutEffect(
    () => () => {
      const instance = view.current?.getInstance();
      if (!instance) return;
      places.keep(paneId, { top: instance.getScrollAnchor(instance.getScrollTop()), revealed: lastRevealed.current });
    },
    [paneId],
  );

  useEffect(() => {
    const { top, revealed } = places.recall(paneId) ?? {};
    // Who comes back is where they read. The height of the lines above is known only once they are drawn.
    if (revealed === reveal) {
      lastRevealed.current = reveal;
      const comeBack = () => top && view.current?.getInstance()?.scrollToAnchor(top);
      if (editable) return withEditor(comeBack);
      const frame = requestAnimationFrame(comeBack);
      return () => cancelAnimationFrame(frame);
    }
    if (revealLine === undefined) {
      lastRevealed.current = reveal;
      return undefined;
    }
    const show = () => {
      view.current?.scrollTo({ type: 'line', id: ITEM, lineNumber: revealLine, align: 'center' });
      lastRevealed.current = reveal;
    };
    if (editable) {
      return withEditor((editor) => {
        show();
        editor.focus({ lineNumber: revealLine, character: (revealColumn ?? 1) - 1, preventScroll: true });
      });
    }
    const frame = requestAnimationFrame(show);
    return () => cancelAnimationFrame(frame);
  }, [paneId, editable, reveal, revealLine, revealColumn]);

  useEffect(() => {
    if (!editable) return undefined;
    let holding = 0;
    const stop = withEditor((editor) => {
      const { caret } = controller.getState();
      const hasPlace = Boolean(editor.getViewState().selections?.length);
      // Who has read on and comes back is where they read; the caret comes into view with the first letter.
      const asLeft = { preventScroll: true };
      let start = hasPlace ? asLeft : { lineNumber: (caret?.line ?? 0) + 1, character: caret?.character ?? 0 };
      keyboardRef({
        focus() {
          editor.focus(start);
          start = asLeft;
          // A view that has just come back is soon drawn anew, and forgets the keyboard when its caret is out of view.
          let frames = 30;
          const hold = () => {
            if (document.activeElement?.contains(scroller.current)) editor.focus(asLeft);
            if (--frames > 0) holding = requestAnimationFrame(hold);
          };
          cancelAnimationFrame(holding);
          holding = requestAnimationFrame(hold);
        },
      });
    });
    return () => {
      stop();
      cancelAnimationFrame(holding);
      keyboardRef(null);
    };
  }, [controller, editable, keyboardRef]);

  useEffect(() => {
    const element = scroller.current;
    if (!editable || !element) return undefined;
    // Who clicks below the last line wants to write on there.
    const writeOn = (event: MouseEvent) => {
      if (event.target !== element || event.offsetX >= element.clientWidth) return;
      // The keyboard stays in the text, also for who only looks at the menu there.
      event.preventDefault();
      if (event.button !== 0) return;
      const lines = controller.getState().draft.split(/\r\n|\r|\n/);
      view.current?.getEditor(ITEM)?.focus({ lineNumber: lines.length, character: lines.at(-1)?.length ?? 0 });
    };
    // On a busy machine the next letter is there before the editor has heard where the click put the caret.
    let isCaretKnown = true;
    const tellCaret = () => {
      if (!isCaretKnown) document.dispatchEvent(new Event('selectionchange'));
    };
    /** For the menu that opens now: the browser knows nothing of this editor's history. */
    const tellHistory = () => {
      const editor = view.current?.getEditor(ITEM);
      element.dataset['editHistory'] = `${editor?.canUndo ? 'undo' : ''} ${editor?.canRedo ? 'redo' : ''}`;
    };
    // Tab indents. After Escape it leads out, or the keyboard could not leave.
    let isLeaving = false;
    const leave = (event: KeyboardEvent) => {
      if (event.key === 'Tab' && isLeaving) event.stopPropagation();
      if (event.key !== 'Shift') isLeaving = event.key === 'Escape';
    };
    const indent = (event: InputEvent) => {
      const [text] = event.composedPath();
      const editor = view.current?.getEditor(ITEM);
      const [caret, ...others] = editor?.getViewState().selections ?? [];
      if (event.inputType !== 'insertParagraph' || !text || !editor || !caret || others.length > 0) return;
      const { line, character } = caret.start;
      const { draft } = controller.getState();
      const added = newLineAfterBracket(draft, draft.split(/\r\n|\r|\n/)[line] ?? '', character);
      if (!added || caret.end.line !== line || caret.end.character !== character) return;
      event.preventDefault();
      event.stopPropagation();
      const data = added.before + added.after;
      const options = { bubbles: true, cancelable: true, composed: true };
      text.dispatchEvent(new InputEvent('beforeinput', { inputType: 'insertText', data, ...options }));
      const place = { line: line + 1, character: added.before.length - 1 };
      if (added.after) editor.setSelections([{ start: place, end: place, direction: 'none' }]);
    };
    element.dataset['editsText'] = '';
    const stop = new AbortController();
    const { signal } = stop;
    element.addEventListener('keydown', leave, { capture: true, signal });
    element.addEventListener('beforeinput', indent, { capture: true, signal });
    element.addEventListener('contextmenu', tellHistory, { signal });
    element.addEventListener('mousedown', writeOn, { signal });
    element.addEventListener('pointerdown', () => void (isCaretKnown = isLeaving = false), { signal });
    document.addEventListener('selectionchange', () => void (isCaretKnown = true), { signal });
    element.addEventListener('keydown', tellCaret, { capture: true, signal });
    return () => {
      delete element.dataset['editsText'];
      stop.abort();
    };
  }, [controller, editable]);

  useFind(view, scroller, ITEM);

  // The view draws its text anew for each other function that it gets.
  const stateKey = useCallback(() => editStateKey(paneId, controller.getState().draft), [paneId, controller]);
  const onEdit = useCallback(
    ({ file }: { file: { contents: string } }) => controller.setDraft(file.contents),
    [controller],
  );

  return (
    <EditProvider createEditor={createEditor}>
      <CodeView
        ref={view}
        containerRef={scroller}
        items={items}
        options={options}
        disableWorkerPool
        className="min-h-0 flex-1 overflow-y-auto"
        selectedLines={revealLine === undefined ? null : { id: ITEM, range: { start: revealLine, end: revealLine } }}
        getEditStateKey={stateKey}
        onItemEditChange={onEdit}
      />
    </EditProvider>
  );
}
