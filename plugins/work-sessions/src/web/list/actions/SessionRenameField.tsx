/*
 * Shows a text input that keeps a draft of a session's title and hands the trimmed text to
 * onRename. Enter and blur both go through commit, Escape leaves without saving, and onDone tells
 * the parent that the field is finished. A failed save keeps the field and its text for another
 * try.
 */
import { mergeClasses, focusRing } from '@vorn/ui';
import { type KeyboardEvent, useRef, useState } from 'react';
import { toastOnError } from '../../toasts';

interface SessionRenameFieldProps {
  title: string;
  onRename: (title: string) => Promise<unknown>;
  /** `isRefocusing`: the keyboard was used, and goes back to the row. */
  onDone: (isRefocusing: boolean) => void;
}

/** Takes the title's place until the new one is saved. */
export function SessionRenameField({ title, onRename, onDone }: SessionRenameFieldProps) {
  const [text, setText] = useState(title);
  const field = useRef<HTMLInputElement>(null);
  // A ref and not state, so that a blur right after Enter already sees the save under way and does
  // not rename twice.
  const isSaving = useRef(false);

  const commit = async (isRefocusing: boolean) => {
    if (isSaving.current) return;
    const name = text.trim();
    // An emptied or unchanged title counts as a cancel.
    if (name === '' || name === title) return onDone(isRefocusing);
    isSaving.current = true;
    try {
      await onRename(name);
      onDone(isRefocusing);
    } catch (error) {
      isSaving.current = false;
      toastOnError('Could not rename session', 'The session was not renamed.')(error);
      if (isRefocusing) field.current?.focus();
    }
  };
  const onKeyDown = (event: KeyboardEvent) => {
    event.stopPropagation();
    // Enter that confirms an input method's composition must not save the title.
    if (event.nativeEvent.isComposing) return;
    if (event.key === 'Enter') void commit(true);
    if (event.key === 'Escape' && !isSaving.current) onDone(true);
  };

  return (
    <input
      ref={field}
      autoFocus
      aria-label="Rename session"
      value={text}
      onChange={(event) => setText(event.target.value)}
      onFocus={(event) => event.target.select()}
      onBlur={() => void commit(false)}
      onKeyDown={onKeyDown}
      className={mergeClasses(
        'h-control-sm w-full min-w-0 rounded-sm border border-border bg-background pr-2 pl-7.75 text-sm',
        focusRing,
      )}
    />
  );
}
