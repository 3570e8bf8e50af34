import { unstable_useTriggerPopoverAriaProps as useTriggerAria, useAuiState } from '@assistant-ui/react';
import { LexicalComposerInput } from '@assistant-ui/react-lexical';
import { useLexicalComposerContext } from '@lexical/react/LexicalComposerContext';
import { mergeClasses } from '@vorn/ui';
import { $getRoot } from 'lexical';
import { type CSSProperties, type MouseEvent, type Ref, useEffect, useInsertionEffect, useState } from 'react';
import './composer.css';
import { adaptEditor, leaveElement, listenInEditor } from './editor/adaptEditor';
import { CommandPlugin } from './editor/CommandPlugin';
import { EnterPlugin, type EnterPluginProps } from './editor/EnterPlugin';
import { EscapePlugin } from './editor/EscapePlugin';
import { PastePlugin } from './editor/PastePlugin';
import { DirectiveChip, useComposerDirectives } from './triggers/ComposerDirectives';
import { useOpenTriggers } from './triggers/openTriggers';

/** Names the field, and has it behave as one. */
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
  useEffect(() => adaptEditor(editor), [editor]);
  useInsertionEffect(() => () => leaveElement(editor), [editor]);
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
    const leaveRoot = listenInEditor(editor, (root, signal) =>
      root.addEventListener('beforeinput', () => triggers.isWriting.set(true), { signal }),
    );
    return () => {
      leaveRoot();
      triggers.isWriting.set(false);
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

interface ComposerInputProps extends EnterPluginProps {
  ref?: Ref<HTMLDivElement>;
  className?: string;
  style?: CSSProperties;
  label?: string;
  qaId?: string;
  autoFocus?: boolean;
  /** What has just been sent from here stays before one's eyes until the page gives way to its chat. */
  sent?: string;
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
      <EscapePlugin />
      <PastePlugin />
      <CommandPlugin />
      <FieldPlugin label={label} qaId={qaId} />
      <WritingPlugin />
      <EditablePlugin isMissing={isMissing} />
      {autoFocus && <AutoFocusPlugin />}
    </LexicalComposerInput>
  );
}
