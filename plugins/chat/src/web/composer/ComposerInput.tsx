import { useAui, useAuiEvent } from '@assistant-ui/react';
import { LexicalComposerInput } from '@assistant-ui/react-lexical';
import { useLexicalComposerContext } from '@lexical/react/LexicalComposerContext';
import { useContributions } from '@vorn/kernel/react';
import { composerMentionPoint } from '@vorn/plugin-chat/contracts';
import { mergeClasses } from '@vorn/ui';
import {
  $addUpdateTag,
  $getRoot,
  $getSelection,
  $isRangeSelection,
  $setSelection,
  COMMAND_PRIORITY_HIGH,
  COMMAND_PRIORITY_LOW,
  KEY_ENTER_COMMAND,
  type LexicalEditor,
  PASTE_COMMAND,
  PASTE_TAG,
} from 'lexical';
import { useEffect, useMemo, useRef } from 'react';
import './composer.css';
import { mentionPlaceholder } from './mentions/mentionPlaceholder';
import { createMentionFormatter } from './mentions/mentionTokens';
import { isSubmitKey, sendKeyMode, useSendChord } from './sendKey';

/** An Enter this soon after the one that sent is what is left of a double press. */
const DOUBLE_PRESS_MS = 500;

/** Sends with the person's own send key, also while the agent works: the prompt then waits in the queue. */
function SendPlugin({ onSubmit }: Pick<ComposerInputProps, 'onSubmit'>) {
  const [editor] = useLexicalComposerContext();
  const aui = useAui();
  const mode = sendKeyMode(useSendChord());
  const submit = useRef(onSubmit);
  submit.current = onSubmit;
  const sentAt = useRef(-Infinity);
  useAuiEvent('composer.send', () => {
    sentAt.current = performance.now();
  });
  useEffect(
    () =>
      editor.registerCommand(
        KEY_ENTER_COMMAND,
        (event) => {
          if (!event || !isSubmitKey(event, mode)) return false;
          event.preventDefault();
          if (submit.current) {
            submit.current();
            return true;
          }
          const composer = aui.composer();
          const { isEmpty, canSend, queue } = composer.getState();
          const [first] = queue;
          if (canSend) composer.send();
          // Sending the waiting prompt at once ends the running turn, so it must be meant.
          else if (isEmpty && first && !event.repeat && event.timeStamp - sentAt.current > DOUBLE_PRESS_MS) {
            composer.queueItem({ id: first.id }).move({ lane: 'steer', insertAfter: null });
          }
          return true;
        },
        COMMAND_PRIORITY_LOW,
      ),
    [editor, aui, mode],
  );
  return null;
}

const filesOf = (event: object): File[] => {
  const data = 'clipboardData' in event ? event.clipboardData : 'dataTransfer' in event ? event.dataTransfer : null;
  return data instanceof DataTransfer ? [...data.files] : [];
};

/** Pasted files become attachments. */
function PasteFilesPlugin() {
  const [editor] = useLexicalComposerContext();
  const aui = useAui();
  useEffect(
    () =>
      editor.registerCommand(
        PASTE_COMMAND,
        (event) => {
          const files = filesOf(event);
          if (files.length === 0 || !aui.thread().getState().capabilities.attachments) return false;
          event.preventDefault();
          // A file that is refused says so itself.
          for (const file of files)
            void aui
              .composer()
              .addAttachment(file)
              .catch(() => {});
          return true;
        },
        COMMAND_PRIORITY_HIGH,
      ),
    [editor, aui],
  );
  return null;
}

/**
 * Each pasted line becomes a paragraph, as in a draft that comes back. Left to itself the editor puts all lines into one,
 * which the browser then measures and checks for spelling anew at every key.
 */
function PasteLinesPlugin() {
  const [editor] = useLexicalComposerContext();
  useEffect(
    () =>
      editor.registerCommand(
        PASTE_COMMAND,
        (event) => {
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
        },
        COMMAND_PRIORITY_LOW,
      ),
    [editor],
  );
  return null;
}

/** The kit focuses the composer whenever a turn begins, also one in another pane than the person types in. */
function focusOnlyWhenFree(editor: LexicalEditor): () => void {
  const focus = editor.focus.bind(editor);
  editor.focus = (...options) => {
    if (document.activeElement === document.body) focus(...options);
  };
  return () => {
    editor.focus = focus;
  };
}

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

/** A text field goes on where its caret was. In an editor the browser would begin before the first word. */
function keepCaret(editor: LexicalEditor): () => void {
  let isPointed = false;
  const onPointer = ({ type }: Event) => void (isPointed = type === 'pointerdown');
  const onFocus = () => {
    if (isPointed) return;
    const restore = () => $setSelection($getSelection()?.clone() ?? $getRoot().selectEnd());
    editor.update(restore, { discrete: true });
  };
  return editor.registerRootListener((root) => {
    if (!root) return undefined;
    const stop = new AbortController();
    const { signal } = stop;
    root.addEventListener('focus', onFocus, { signal });
    root.addEventListener('pointerdown', onPointer, { signal });
    window.addEventListener('pointerup', onPointer, { signal });
    return () => stop.abort();
  });
}

/** Names the field, and keeps it from taking the keyboard away from somewhere else. */
function FieldPlugin({ label, qaId }: { label: string; qaId: string }) {
  const [editor] = useLexicalComposerContext();
  useEffect(
    () =>
      editor.registerRootListener((root) => {
        root?.setAttribute('aria-label', label);
        root?.setAttribute('data-qa-id', qaId);
      }),
    [editor, label, qaId],
  );
  useEffect(() => focusOnlyWhenFree(editor), [editor]);
  useEffect(() => keepElementWhileHidden(editor), [editor]);
  useEffect(() => keepCaret(editor), [editor]);
  return null;
}

interface ComposerInputProps {
  className?: string;
  label?: string;
  qaId?: string;
  autoFocus?: boolean;
  /** What has just been sent from here stays before one's eyes until the page gives way to its chat. */
  sent?: string;
  /** What the send key does, when it does not send. */
  onSubmit?: () => void;
}

/** The text field in which prompts are written. */
export function ComposerInput({
  className,
  label = 'Message input',
  qaId = 'vorn-composer-input',
  autoFocus = false,
  sent = '',
  onSubmit,
}: ComposerInputProps) {
  const sources = useContributions(composerMentionPoint);
  const placeholder = sent || mentionPlaceholder(sources);
  const formatter = useMemo(() => createMentionFormatter(sources), [sources]);
  return (
    <LexicalComposerInput
      submitMode="none"
      autoFocus={autoFocus}
      placeholder={placeholder}
      formatter={formatter}
      className={mergeClasses('composer-input', sent && 'composer-input-sent', className)}
    >
      <SendPlugin onSubmit={onSubmit} />
      <PasteFilesPlugin />
      <PasteLinesPlugin />
      <FieldPlugin label={label} qaId={qaId} />
    </LexicalComposerInput>
  );
}
