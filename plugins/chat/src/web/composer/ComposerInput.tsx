import {
  unstable_useTriggerPopoverAriaProps as useTriggerAria,
  useAui,
  useAuiEvent,
  useAuiState,
} from '@assistant-ui/react';
import { LexicalComposerInput } from '@assistant-ui/react-lexical';
import { useLexicalComposerContext } from '@lexical/react/LexicalComposerContext';
import { mergeClasses } from '@vorn/ui';
import {
  $addUpdateTag,
  $getRoot,
  $getSelection,
  $isRangeSelection,
  $setSelection,
  CAN_REDO_COMMAND,
  CAN_UNDO_COMMAND,
  COMMAND_PRIORITY_CRITICAL,
  COMMAND_PRIORITY_HIGH,
  COMMAND_PRIORITY_LOW,
  INSERT_LINE_BREAK_COMMAND,
  KEY_ARROW_DOWN_COMMAND,
  KEY_ARROW_UP_COMMAND,
  KEY_ENTER_COMMAND,
  KEY_TAB_COMMAND,
  type LexicalEditor,
  mergeRegister,
  PASTE_COMMAND,
  PASTE_TAG,
} from 'lexical';
import { type CSSProperties, type MouseEvent, type Ref, useEffect, useInsertionEffect, useRef, useState } from 'react';
import './composer.css';
import { isSubmitKey, sendKeyMode, useSendChord } from './sendKey';
import { DirectiveChip, useComposerDirectives } from './triggers/ComposerDirectives';
import { useOpenTriggers } from './triggers/openTriggers';

/** An Enter this soon after the one that sent is what is left of a double press. */
const DOUBLE_PRESS_MS = 500;

/**
 * What Enter does, in this order: the first waiting prompt goes out, a command runs, an open popover chooses, the prompt
 * is sent, a line begins. A popover with nothing in it lets the keys pass.
 */
function EnterPlugin({ onEnter, onSubmit }: Pick<ComposerInputProps, 'onEnter' | 'onSubmit'>) {
  const [editor] = useLexicalComposerContext();
  const aui = useAui();
  const triggers = useOpenTriggers();
  const mode = sendKeyMode(useSendChord());
  const latest = useRef({ onEnter, onSubmit });
  latest.current = { onEnter, onSubmit };
  const sentAt = useRef(-Infinity);
  useAuiEvent('composer.send', () => {
    sentAt.current = performance.now();
  });
  useEffect(() => {
    /** Sending the waiting prompt at once ends the running turn, so it must be meant. */
    const steerFirst = (event: KeyboardEvent): boolean => {
      const composer = aui.composer();
      const { isEmpty, queue } = composer.getState();
      const [first] = queue;
      if (!isEmpty || !first || latest.current.onSubmit) return false;
      const isMeant = !event.repeat && event.timeStamp - sentAt.current > DOUBLE_PRESS_MS;
      if (isMeant) composer.queueItem({ id: first.id }).move({ lane: 'steer', insertAfter: null });
      return true;
    };
    const send = () => {
      const composer = aui.composer();
      if (latest.current.onSubmit) latest.current.onSubmit();
      else if (composer.getState().canSend) composer.send();
    };
    const beforePopover = (event: KeyboardEvent | null): boolean => {
      if (!event || event.shiftKey || event.isComposing) return false;
      const isSubmit = isSubmitKey(event, mode);
      if (isSubmit && (steerFirst(event) || latest.current.onEnter?.())) {
        event.preventDefault();
        return true;
      }
      if (!triggers.isEmpty) return false;
      event.preventDefault();
      if (isSubmit) send();
      else editor.dispatchCommand(INSERT_LINE_BREAK_COMMAND, false);
      return true;
    };
    const afterPopover = (event: KeyboardEvent | null): boolean => {
      if (!event || !isSubmitKey(event, mode)) return false;
      event.preventDefault();
      send();
      return true;
    };
    const passEmptyPopover = () => triggers.isEmpty;
    return mergeRegister(
      editor.registerCommand(KEY_ENTER_COMMAND, beforePopover, COMMAND_PRIORITY_CRITICAL),
      editor.registerCommand(KEY_ENTER_COMMAND, afterPopover, COMMAND_PRIORITY_LOW),
      ...[KEY_TAB_COMMAND, KEY_ARROW_UP_COMMAND, KEY_ARROW_DOWN_COMMAND].map((command) =>
        editor.registerCommand(command, passEmptyPopover, COMMAND_PRIORITY_CRITICAL),
      ),
    );
  }, [editor, aui, triggers, mode]);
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

/**
 * Of a hidden session that goes only insertion effects hear. An editor that kept its element would keep the whole
 * session with it, for as long as the window is open.
 */
function leaveElement(editor: LexicalEditor): void {
  queueMicrotask(() => {
    if (!editor.getRootElement()?.isConnected) editor.setRootElement(null);
  });
}

/** A text field goes on where its caret was. In an editor the browser would begin before the first word. */
function keepCaret(editor: LexicalEditor): () => void {
  let isPointed = false;
  const onPointer = ({ type }: Event) => void (isPointed = type === 'pointerdown');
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
  const leaveRoot = editor.registerRootListener((root) => {
    if (!root) return undefined;
    const stop = new AbortController();
    const { signal } = stop;
    root.addEventListener('focus', onFocus, { signal });
    root.addEventListener('pointerdown', onPointer, { signal });
    window.addEventListener('pointerup', onPointer, { signal });
    return () => stop.abort();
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
  return editor.registerRootListener((root) => {
    if (!root) return undefined;
    const stop = new AbortController();
    const { signal } = stop;
    document.addEventListener('selectionchange', onMoved, { signal });
    for (const use of ['keydown', 'copy', 'cut', 'paste']) root.addEventListener(use, onUse, { signal, capture: true });
    return () => stop.abort();
  });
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
  const aria = useTriggerAria();
  const { 'aria-controls': controls, 'aria-activedescendant': highlighted } = aria;
  useEffect(() => {
    const root = editor.getRootElement();
    for (const [name, value] of Object.entries({ 'aria-controls': controls, 'aria-activedescendant': highlighted })) {
      if (value) root?.setAttribute(name, value);
      else root?.removeAttribute(name);
    }
  }, [editor, controls, highlighted]);
  useEffect(() => focusOnlyWhenFree(editor), [editor]);
  useEffect(() => keepElementWhileHidden(editor), [editor]);
  useInsertionEffect(() => () => leaveElement(editor), [editor]);
  useEffect(() => keepCaret(editor), [editor]);
  useEffect(() => followCaret(editor), [editor]);
  useEffect(() => tellHistory(editor), [editor]);
  return null;
}

/** For this long a chat that loads looks as if it were there already. */
const LOADING_NOTICE_MS = 400;

/** Takes no words before the thread can keep them. Answers whether that has lasted so long that it must be told. */
function useIsLoading(): [isMissing: boolean, isTold: boolean] {
  const isMissing = useAuiState(({ thread }) => thread.extras === undefined);
  const [isLate, setLate] = useState(false);
  useEffect(() => {
    if (!isMissing) return undefined;
    const timer = setTimeout(() => setLate(true), LOADING_NOTICE_MS);
    return () => {
      clearTimeout(timer);
      setLate(false);
    };
  }, [isMissing]);
  return [isMissing, isMissing && isLate];
}

/** Takes the keyboard once, at the end of the words, when the field is on the page. */
function AutoFocusPlugin() {
  const [editor] = useLexicalComposerContext();
  useEffect(() => {
    const frame = requestAnimationFrame(() => {
      editor.update(() => void $getRoot().selectEnd(), { discrete: true });
      editor.getRootElement()?.focus({ preventScroll: true });
    });
    return () => cancelAnimationFrame(frame);
  }, [editor]);
  return null;
}

/** Lets the popovers open from the first key on, until the field is hidden. */
function WritingPlugin() {
  const [editor] = useLexicalComposerContext();
  const triggers = useOpenTriggers();
  useEffect(() => {
    const onWrite = () => triggers.setWriting(true);
    const leaveRoot = editor.registerRootListener((root) => {
      root?.addEventListener('beforeinput', onWrite);
      return () => root?.removeEventListener('beforeinput', onWrite);
    });
    return () => {
      leaveRoot();
      triggers.setWriting(false);
    };
  }, [editor, triggers]);
  return null;
}

function EditablePlugin({ isMissing }: { isMissing: boolean }) {
  const [editor] = useLexicalComposerContext();
  const isDisabled = useAuiState(({ thread }) => thread.isDisabled);
  useEffect(() => editor.setEditable(!isMissing && !isDisabled), [editor, isMissing, isDisabled]);
  return null;
}

/** A press beside the words goes to their end. */
function focusWords(event: MouseEvent<HTMLDivElement>): void {
  if (event.button !== 0 || event.target !== event.currentTarget) return;
  event.preventDefault();
  const words = event.currentTarget.querySelector<HTMLElement>('[contenteditable]');
  if (!words) return;
  words.focus({ preventScroll: true });
  const selection = getSelection();
  selection?.selectAllChildren(words);
  selection?.collapseToEnd();
}

interface ComposerInputProps {
  ref?: Ref<HTMLDivElement>;
  className?: string;
  style?: CSSProperties;
  label?: string;
  qaId?: string;
  autoFocus?: boolean;
  /** What has just been sent from here stays before one's eyes until the page gives way to its chat. */
  sent?: string;
  /** Hears the send key before an open popover does. Answers whether that was all. */
  onEnter?: () => boolean;
  /** What the send key does, when it does not send. */
  onSubmit?: () => void;
}

/** The text field in which prompts are written. It stands inside `ComposerDirectives`. */
export function ComposerInput({
  ref,
  className,
  style,
  label = 'Message input',
  qaId = 'vorn-composer-input',
  autoFocus = false,
  sent = '',
  onEnter,
  onSubmit,
}: ComposerInputProps) {
  const { formatter, placeholder } = useComposerDirectives();
  const [isMissing, isLoading] = useIsLoading();
  return (
    <LexicalComposerInput
      ref={ref ?? null}
      submitMode="none"
      placeholder={isLoading ? 'Loading chat…' : sent || placeholder}
      aria-busy={isLoading || undefined}
      formatter={formatter}
      directiveChip={DirectiveChip}
      onMouseDown={focusWords}
      className={mergeClasses('composer-input', sent && 'composer-input-sent', className)}
      {...(style && { style })}
    >
      <EnterPlugin onEnter={onEnter} onSubmit={onSubmit} />
      <PasteFilesPlugin />
      <PasteLinesPlugin />
      <FieldPlugin label={label} qaId={qaId} />
      <WritingPlugin />
      <EditablePlugin isMissing={isMissing} />
      {autoFocus && <AutoFocusPlugin />}
    </LexicalComposerInput>
  );
}
