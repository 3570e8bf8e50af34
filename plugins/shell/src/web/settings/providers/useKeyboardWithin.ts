import { type RefObject, useEffect, useRef } from 'react';

const CONTROLS = ':is(input, textarea, button):not(:disabled, [tabindex="-1"])';

/**
 * Keeps the keyboard in a form or a view. Its first control takes it when the view appears. After work that disabled the
 * controls it goes to the one that is wrong, or back to where it was.
 */
export function useKeyboardWithin(frame: RefObject<HTMLElement | null>, isBusy = false): void {
  const last = useRef<HTMLElement>(null);
  useEffect(() => {
    const element = frame.current;
    if (!element) return undefined;
    const remember = ({ target }: FocusEvent) => {
      last.current = target as HTMLElement;
    };
    element.addEventListener('focusin', remember);
    return () => element.removeEventListener('focusin', remember);
  }, [frame]);
  useEffect(() => {
    const element = frame.current;
    if (!element || isBusy) return;
    if (document.activeElement && !document.activeElement.matches('body, [data-slot=dialog-content]')) return;
    const wrong = element.querySelector<HTMLElement>('[aria-invalid=true]');
    (wrong ?? last.current ?? element.querySelector<HTMLElement>(CONTROLS))?.focus({ preventScroll: true });
  }, [frame, isBusy]);
}
