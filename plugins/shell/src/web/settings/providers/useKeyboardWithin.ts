import { type RefObject, useEffect } from 'react';

const CONTROLS = ':is(input, textarea, button):not(:disabled, [tabindex="-1"])';

/**
 * Keeps the keyboard in a form or a view: its first control takes it when the view appears, and when work is over during
 * which the control that had it was disabled.
 */
export function useKeyboardWithin(frame: RefObject<HTMLElement | null>, isBusy = false): void {
  useEffect(() => {
    const element = frame.current;
    if (!element || isBusy) return;
    const { activeElement } = document;
    const isElsewhere = activeElement?.matches('body, [data-slot=dialog-content]') ?? true;
    if (isElsewhere) element.querySelector<HTMLElement>(CONTROLS)?.focus({ preventScroll: true });
  }, [frame, isBusy]);
}
