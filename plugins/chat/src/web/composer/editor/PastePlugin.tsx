import { useAui } from '@assistant-ui/react';
import { $createDirectiveNodeWithFormatter, $isDirectiveNode } from '@assistant-ui/react-lexical';
import { useLexicalComposerContext } from '@lexical/react/LexicalComposerContext';
import {
  $addUpdateTag,
  $getSelection,
  $isRangeSelection,
  BEFORE_INPUT_COMMAND,
  COMMAND_PRIORITY_HIGH,
  COMMAND_PRIORITY_LOW,
  CONTROLLED_TEXT_INSERTION_COMMAND,
  DRAGSTART_COMMAND,
  DROP_COMMAND,
  mergeRegister,
  PASTE_COMMAND,
  PASTE_TAG,
  type PasteCommandType,
} from 'lexical';
import { useEffect } from 'react';
import { nameMentions } from '../mentions/mentionTokens';
import { useComposerDirectives } from '../triggers/ComposerDirectives';
import type { DirectiveFormatter } from '../triggers/directives';
import { listenInEditor } from './adaptEditor';
import { $insertManyLines } from './foldLines';

const filesOf = (event: object): File[] => {
  const data = 'clipboardData' in event ? event.clipboardData : 'dataTransfer' in event ? event.dataTransfer : null;
  return data instanceof DataTransfer ? [...data.files] : [];
};

/** Spreadsheets and the like also bring what is copied as a picture. */
function isPictureOfWords(files: readonly File[], event: object): boolean {
  if (files.length !== 1 || !files[0]?.type.startsWith('image/') || !('clipboardData' in event)) return false;
  const html = (event.clipboardData as DataTransfer).getData('text/html');
  return new DOMParser().parseFromString(html, 'text/html').body.innerText.trim() !== '';
}

/** The words with their mentions as these are in drafts. Other programs get them by their names. */
const WORDS_TYPE = 'application/x-vorn-words';

function nameCopiedMentions({ clipboardData }: ClipboardEvent): void {
  const words = clipboardData?.getData('text/plain') ?? '';
  const named = nameMentions(words);
  if (named === words) return;
  clipboardData?.setData(WORDS_TYPE, words);
  clipboardData?.setData('text/plain', named);
  // It has no blank behind a mention.
  clipboardData?.clearData('text/html');
}

/** The browser would put an empty line behind each line, and leave of a mention its name alone: that stays where it is. */
function dragLines(event: DragEvent): boolean {
  const selection = $getSelection();
  const hasMention = selection?.getNodes().some($isDirectiveNode) ?? false;
  if (hasMention) event.preventDefault();
  else event.dataTransfer?.setData('text/plain', selection?.getTextContent() ?? '');
  return hasMention;
}

/** What is dropped is taken back by itself, as what is pasted. */
function beginStep(): boolean {
  $addUpdateTag(PASTE_TAG);
  return false;
}

/**
 * Each line becomes a paragraph, as in a draft that comes back. Left to itself the editor puts all lines into one, which
 * the browser then measures and checks for spelling anew at every key. What was mentioned where the words were copied is
 * a mention here, too.
 */
function insertLines(text: string, formatter: DirectiveFormatter): boolean {
  const selection = $getSelection();
  const texts = text.split(/\r?\n/);
  const lines = texts.map((line) => formatter.parse(line));
  const isPlain = !lines.some((segments) => segments.some(({ kind }) => kind === 'mention'));
  if ((isPlain && lines.length === 1) || !$isRangeSelection(selection)) return false;
  if (isPlain && $insertManyLines(selection, texts)) return true;
  lines.forEach((segments, index) => {
    if (index > 0) selection.insertParagraph();
    for (const segment of segments) {
      if (segment.kind === 'text') selection.insertText(segment.text);
      else selection.insertNodes([$createDirectiveNodeWithFormatter(segment, formatter)]);
    }
  });
  return true;
}

const textOf = (data: DataTransfer | null): string => data?.getData(WORDS_TYPE) || data?.getData('text/plain') || '';

/** Files become attachments, lines paragraphs, and what they mention chips, whether they are pasted or dropped. */
export function PastePlugin() {
  const [editor] = useLexicalComposerContext();
  const aui = useAui();
  const { formatter } = useComposerDirectives();
  useEffect(() => {
    const attachFiles = (event: PasteCommandType): boolean => {
      const files = filesOf(event);
      if (files.length === 0 || isPictureOfWords(files, event) || !aui.thread().getState().capabilities.attachments)
        return false;
      event.preventDefault();
      const composer = aui.composer();
      // A file that is refused says so itself.
      for (const file of files) composer.addAttachment(file).catch(() => {});
      return true;
    };
    const pasteText = (event: PasteCommandType): boolean => {
      if (!('clipboardData' in event) || !insertLines(textOf(event.clipboardData), formatter)) return false;
      event.preventDefault();
      $addUpdateTag(PASTE_TAG);
      return true;
    };
    const insertText = (given: InputEvent | string): boolean =>
      insertLines(typeof given === 'string' ? given : (given.data ?? textOf(given.dataTransfer)), formatter);
    /** The browser writes these lines itself, and the editor would take only the first for its own. */
    const insertDictated = (event: InputEvent): boolean => {
      const { inputType, data } = event;
      if (inputType !== 'insertText' || !data?.includes('\n') || !insertText(data)) return false;
      event.preventDefault();
      return true;
    };
    return mergeRegister(
      editor.registerCommand(BEFORE_INPUT_COMMAND, insertDictated, COMMAND_PRIORITY_LOW),
      editor.registerCommand(PASTE_COMMAND, attachFiles, COMMAND_PRIORITY_HIGH),
      editor.registerCommand(PASTE_COMMAND, pasteText, COMMAND_PRIORITY_LOW),
      editor.registerCommand(DROP_COMMAND, beginStep, COMMAND_PRIORITY_LOW),
      editor.registerCommand(DRAGSTART_COMMAND, dragLines, COMMAND_PRIORITY_LOW),
      editor.registerCommand(CONTROLLED_TEXT_INSERTION_COMMAND, insertText, COMMAND_PRIORITY_LOW),
      listenInEditor(editor, (root, signal) => {
        // The editor has written its words by then.
        for (const type of ['copy', 'cut'] as const) root.addEventListener(type, nameCopiedMentions, { signal });
      }),
    );
  }, [editor, aui, formatter]);
  return null;
}
