import { useAui } from '@assistant-ui/react';
import { $createDirectiveNodeWithFormatter } from '@assistant-ui/react-lexical';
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
import { useComposerDirectives } from '../triggers/ComposerDirectives';
import type { DirectiveFormatter } from '../triggers/directives';

const filesOf = (event: object): File[] => {
  const data = 'clipboardData' in event ? event.clipboardData : 'dataTransfer' in event ? event.dataTransfer : null;
  return data instanceof DataTransfer ? [...data.files] : [];
};

/**
 * Each pasted line becomes a paragraph, as in a draft that comes back. Left to itself the editor puts all lines into one,
 * which the browser then measures and checks for spelling anew at every key. What was mentioned where the words were
 * copied is a mention here, too.
 */
function pasteText(event: PasteCommandType, formatter: DirectiveFormatter): boolean {
  const selection = $getSelection();
  const text = 'clipboardData' in event ? (event.clipboardData?.getData('text/plain') ?? '') : '';
  const lines = text.split(/\r?\n/).map((line) => formatter.parse(line));
  const isPlain = lines.length === 1 && !lines[0]?.some(({ kind }) => kind === 'mention');
  if (isPlain || !$isRangeSelection(selection)) return false;
  event.preventDefault();
  $addUpdateTag(PASTE_TAG);
  lines.forEach((segments, index) => {
    if (index > 0) selection.insertParagraph();
    for (const segment of segments) {
      if (segment.kind === 'text') selection.insertText(segment.text);
      else selection.insertNodes([$createDirectiveNodeWithFormatter(segment, formatter)]);
    }
  });
  return true;
}

/** Pasted files become attachments, pasted lines paragraphs, and what they mention chips. */
export function PastePlugin() {
  const [editor] = useLexicalComposerContext();
  const aui = useAui();
  const { formatter } = useComposerDirectives();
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
      editor.registerCommand(PASTE_COMMAND, (event) => pasteText(event, formatter), COMMAND_PRIORITY_LOW),
    );
  }, [editor, aui, formatter]);
  return null;
}
