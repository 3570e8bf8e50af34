import { getFiletypeFromFileName } from '@pierre/diffs';
import { CodeView, type CodeViewHandle, EditProvider } from '@pierre/diffs/react';
import type { PaneProps } from '@vorn/plugin-work-sessions/contracts';
import '@vorn/ui/code';
import { useCallback, useEffect, useMemo, useRef, useState } from 'react';
import type { FileDocumentController } from '../document/FileDocumentController';
import { createEditor, editorOf, ITEM } from './attachedEditor';
import { diskRevisionAt, noteDiskChange } from './diskChanges';
import { editsBetween } from './editsBetween';
import { forgetFormerTexts } from './forgetFormerTexts';
import { holdLines } from './holdLines';
import { useEditorKeyboard } from './useEditorKeyboard';
import { useEditorLook } from './useEditorLook';
import { useFind } from './useFind';
import { useKeptEdits } from './useKeptEdits';
import { useLongDrag } from './useLongDrag';
import { usePageKeys } from './usePageKeys';
import { useReadOnly } from './useReadOnly';
import { useShownPlace } from './useShownPlace';
import { useTypingHelp } from './useTypingHelp';
import { announceText } from './warmColors';

interface FileEditorViewProps {
  paneId: string;
  controller: FileDocumentController;
  /** Tells the language. */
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

/** The text of a file, to edit or to read. In another language it gets another editor, which goes on with its edits. */
export const FileEditorView = (props: FileEditorViewProps) => (
  <FileEditor key={getFiletypeFromFileName(props.name)} {...props} />
);

function FileEditor({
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
  const view = useRef<CodeViewHandle<undefined, undefined>>(null);
  const scroller = useRef<HTMLDivElement>(null);

  // The library takes another name for another file.
  const [openedName] = useState(name);
  const items = useMemo(() => {
    const file = { name: openedName, contents: controller.getState().draft, cacheKey: textKey };
    announceText(openedName, file.contents);
    return [{ id: ITEM, type: 'file' as const, file, edit: true, version: ++versions }];
  }, [controller, openedName, textKey]);
  const search = useFind(view, scroller, ITEM, editable);
  const options = useEditorLook(controller, name, { editable, search });
  const stateKey = useKeptEdits(paneId, controller, openedName);

  useEffect(() => {
    const loadedText = () => `${controller.getState().editorRevision}:${controller.getState().reloadVersion}`;
    let shown = loadedText();
    let { draftRevision } = controller.getState();
    // Before the new text is drawn: given it as a whole, the editor would put the caret at its end.
    return controller.subscribe(() => {
      const from = draftRevision;
      ({ draftRevision } = controller.getState());
      if (loadedText() === shown) return;
      shown = loadedText();
      const editor = editorOf(view);
      const before = editor?.getFile()?.contents;
      if (before === undefined) return;
      const { draft } = controller.getState();
      const edits = editsBetween(before, draft);
      const stay = holdLines(view.current?.getInstance(), edits);
      editor?.applyEdits(edits);
      const state = editor?.getEditState();
      if (state) forgetFormerTexts(state.document);
      if (state && edits.length > 0) noteDiskChange(state.document, from, draftRevision);
      stay();
      // The editor has told its new text with the line breaks of the old one.
      controller.setDraft(draft);
    });
  }, [controller]);

  useEffect(() => {
    controller.followCaret(() => {
      const [selection] = editorOf(view)?.getViewState().selections ?? [];
      return selection && { line: selection.end.line, character: selection.end.character };
    });
    return () => controller.followCaret(undefined);
  }, [controller]);

  const hasJustCome = useRef(false);
  useShownPlace(view, { paneId, controller, textKey, revealLine, revealColumn, revealRequest, hasJustCome });
  useEditorKeyboard(view, scroller, { controller, editable, keyboardRef, hasJustCome });
  useTypingHelp(view, scroller, { controller, editable, name: openedName });
  useLongDrag(view, scroller, controller);
  usePageKeys(view, scroller, controller);
  useReadOnly(view, scroller, editable);

  // The view draws its text anew for each other function that it gets.
  const onEdit = useCallback(
    ({ file }: { file: { contents: string } }) =>
      controller.setDraft(file.contents, diskRevisionAt(editorOf(view)?.getEditState()?.document)),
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
        className="isolate min-h-0 flex-1 overflow-y-auto"
        selectedLines={revealLine === undefined ? null : { id: ITEM, range: { start: revealLine, end: revealLine } }}
        getEditStateKey={stateKey}
        onItemEditChange={onEdit}
      />
    </EditProvider>
  );
}
