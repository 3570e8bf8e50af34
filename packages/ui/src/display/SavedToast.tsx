import { Check, OctagonX, X } from 'lucide-react';
import { type Ref, useEffect, useLayoutEffect, useRef, useState } from 'react';
import { Button } from '../button/Button';
import { popupSurfaceClass } from '../popups/popupClasses';
import { mergeClasses } from '../styling/mergeClasses';

export interface SavedToastProps {
  message: string;
  hasFailed?: boolean | undefined;
  onView?: (() => void) | undefined;
  onUndo?: (() => void) | undefined;
  /** Called once: when the time is over, or after a button was pressed. */
  onClose: () => void;
  durationMs?: number;
  /** Has a button that closes it. */
  dismissible?: boolean;
  /** The next Tab leads to the way back, wherever the keyboard is. */
  isNextStop?: boolean;
  className?: string | undefined;
  qaId?: string;
}

/** Calls back when the time is over that it was not paused. */
function useTimeLeft(durationMs: number, isPaused: boolean, onEnd: () => void): void {
  const left = useRef(durationMs);
  const latest = useRef(onEnd);
  useEffect(() => void (latest.current = onEnd));
  useEffect(() => {
    if (isPaused) return undefined;
    const startedAt = performance.now();
    const timer = setTimeout(() => latest.current(), left.current);
    return () => {
      clearTimeout(timer);
      left.current = Math.max(0, left.current - (performance.now() - startedAt));
    };
  }, [isPaused]);
}

/** The way back is the keyboard's next stop, wherever the toast stands; from there the keyboard returns to its place. */
function useNextStop(isWanted: boolean) {
  const stop = useRef<HTMLButtonElement>(null);
  useLayoutEffect(() => {
    if (!isWanted) return undefined;
    let before: Element | null = null;
    let toast: Element | null = null;
    const key = (event: KeyboardEvent) => {
      const { key: name, shiftKey, ctrlKey, altKey, defaultPrevented } = event;
      // A text that does something with Tab keeps it.
      if (name !== 'Tab' || shiftKey || ctrlKey || altKey || defaultPrevented || !stop.current) return;
      removeEventListener('keydown', key);
      event.preventDefault();
      before = document.activeElement;
      toast = stop.current.parentElement;
      stop.current.focus();
    };
    addEventListener('keydown', key);
    return () => {
      removeEventListener('keydown', key);
      if (toast?.contains(document.activeElement) && before instanceof HTMLElement) before.focus();
    };
  }, [isWanted]);
  return stop;
}

/** Says what became of something saved, and offers the way back. It stays as long as someone is at it. */
export function SavedToast({
  message,
  hasFailed = false,
  onView,
  onUndo,
  onClose,
  durationMs = 5000,
  dismissible = false,
  isNextStop = false,
  className,
  qaId = 'saved-toast',
}: SavedToastProps) {
  const [isPointedAt, setPointedAt] = useState(false);
  const [hasKeyboard, setKeyboard] = useState(false);
  useTimeLeft(durationMs, isPointedAt || hasKeyboard, onClose);
  const undo = useNextStop(isNextStop && onUndo !== undefined);
  const action = (name: string, label: string, act: (() => void) | undefined, ref?: Ref<HTMLButtonElement>) =>
    act && (
      <Button
        ref={ref}
        variant="ghost"
        size="xs"
        className="rounded-full"
        data-qa-id={`${qaId}-${name}`}
        onClick={() => {
          act();
          onClose();
        }}
      >
        {label}
      </Button>
    );
  const Icon = hasFailed ? OctagonX : Check;
  return (
    <div
      role="status"
      data-slot="saved-toast"
      data-qa-id={qaId}
      // One that appears below a resting pointer has not been noticed yet.
      onPointerMove={({ movementX, movementY }) => (movementX !== 0 || movementY !== 0) && setPointedAt(true)}
      onPointerLeave={() => setPointedAt(false)}
      onFocus={({ target }) => setKeyboard(target.matches(':focus-visible'))}
      onBlur={() => setKeyboard(false)}
      className={mergeClasses(
        'pointer-events-auto flex min-h-8.5 w-fit items-center gap-1 rounded-full py-1 pr-1 pl-3 text-sm whitespace-nowrap',
        popupSurfaceClass,
        'rounded-full',
        !onView && !onUndo && !dismissible && 'pr-3.5',
        className,
      )}
    >
      <Icon aria-hidden className={mergeClasses('mr-1', hasFailed ? 'text-destructive' : 'text-success')} />
      <span className="mr-1 truncate">{message}</span>
      {action('view', 'View', onView)}
      {action('undo', 'Undo', onUndo, undo)}
      {dismissible && (
        <Button
          variant="ghost"
          size="icon-xs"
          className="rounded-full"
          aria-label="Close"
          data-qa-id={`${qaId}-close`}
          onClick={onClose}
        >
          <X />
        </Button>
      )}
    </div>
  );
}
