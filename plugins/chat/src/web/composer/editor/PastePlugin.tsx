import { useAui } from '@assistant-ui/react';
import { useLexicalComposerContext } from '@lexical/react/LexicalComposerContext';
import {
  $addUpdateTag,
  $getSelection,
  $isRangeSelection,
  COMMAND_PRIORITY_HIGH,
  COMMAND_PRIORITY_LOW,
  mergeRegister,
  PASTE_COMMAND,
  PASTE_TAG,
  type PasteCommandType,
} from 'lexical';
import { useEffect } from 'react';

const filesOf = (event: object): File[] => {
  const data = 'clipboardData' in event ? event.clipboardData : 'dataTransfer' in event ? event.dataTransfer : null;
  return data instanceof DataTransfer ? [...data.files] : [];
};

/**
 * Each pasted line becomes a paragraph, as in a draft that comes back. Left to itself the editor puts all lines into one,
 * which the browser then measures and checks for spelling anew at every key.
 */
function pasteLines(event: PasteCommandType): boolean {
  const selection = $getSelection();
  const text = 'clipboardData' in event ? (event.clipboardData?.getData('text/plain') ?? '') : '';
  const lines = text.split(/\r?\n/);
  if (lines.length === 1 || !$isRangeSelection(selection)) return false;
  event.preventDefault();
  $addUpdateTag(PASTE_TAG);
  lines.forEach((line, index) => {
    if (index > 0) selection.insertParagraph();
    if (line !== '') selection.insertText(line);
  });
  return true;
}

/** Pasted files become attachments, and pasted lines paragraphs. */
export function PastePlugin() {
  const [editor] = useLexicalComposerContext();
  const aui = useAui();
  useEffect(() => {
    const attachFiles = (event: PasteCommandType): boolean => {
      const files = filesOf(event);
      if (files.length === 0 || !aui.thread().getState().capabilities.attachments) return false;
      event.preventDefault();
      const composer = aui.composer();
      // A file that is refused says so itself.
      for (const file of files) composer.addAttachment(file).catch(() => {});
      return true;
    };
    return mergeRegister(
      editor.registerCommand(PASTE_COMMAND, attachFiles, COMMAND_PRIORITY_HIGH),
      editor.registerCommand(PASTE_COMMAND, pasteLines, COMMAND_PRIORITY_LOW),
    );
  }, [editor, aui]);
  return null;
}
