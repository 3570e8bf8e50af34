import { type KeyboardEvent, type RefObject, useEffect, useRef, useState } from 'react';
import { focusRing } from '../styling/sharedClasses';
import { mergeClasses } from '../styling/mergeClasses';

interface RenameFieldProps {
  /** The present name. */
  name: string;
  'aria-label': string;
  maxLength?: number;
  /** Called with a name that is new. The field stays open until it is saved. */
  onRename: (name: string) => unknown;
  /** The name could not be saved; the field stays open for another try. */
  onError?: (error: unknown) => void;
  onDone: () => void;
  /** What is there again once the field has gone. Whoever used the keyboard goes on from there. */
  keyboardAfter: RefObject<HTMLElement | null>;
  className?: string;
}

/** Takes a name's place until the new one is saved. */
export function RenameField({
  name,
  maxLength,
  onRename,
  onError,
  onDone,
  keyboardAfter,
  className,
  ...label
}: RenameFieldProps) {
  const [text, setText] = useState(name);
  const field = useRef<HTMLInputElement>(null);
  /** Saving or closed: a field that goes also loses the keyboard, which would save once more. */
  const isAtWork = useRef(false);
  const isRefocusing = useRef(false);
  useEffect(
    () => () => {
      if (isRefocusing.current) keyboardAfter.current?.focus();
    },
    [keyboardAfter],
  );

  const close = (byKeyboard: boolean) => {
    isAtWork.current = true;
    isRefocusing.current = byKeyboard;
    onDone();
  };
  const commit = async (byKeyboard: boolean) => {
    if (isAtWork.current) return;
    const next = text.trim();
    if (next === '' || next === name) return close(byKeyboard);
    isAtWork.current = true;
    try {
      await onRename(next);
      close(byKeyboard);
    } catch (error) {
      isAtWork.current = false;
      onError?.(error);
      if (byKeyboard) field.current?.focus();
    }
  };
  const onKeyDown = (event: KeyboardEvent) => {
    event.stopPropagation();
    if (event.nativeEvent.isComposing) return;
    if (event.key === 'Enter') {
      // Else it also presses what has the keyboard next.
      event.preventDefault();
      void commit(true);
    }
    if (event.key === 'Escape' && !isAtWork.current) close(true);
  };

  return (
    <input
      ref={field}
      autoFocus
      {...label}
      value={text}
      maxLength={maxLength}
      onChange={(event) => setText(event.target.value)}
      onFocus={(event) => event.target.select()}
      onBlur={() => void commit(false)}
      onKeyDown={onKeyDown}
      className={mergeClasses(
        'h-control-sm w-full min-w-0 rounded-sm border border-border bg-background px-2 text-sm',
        focusRing,
        className,
      )}
    />
  );
}
