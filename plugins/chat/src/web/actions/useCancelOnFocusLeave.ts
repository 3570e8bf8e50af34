import { type FocusEvent, useEffect, useRef } from 'react';

/** Ends an edit when the focus goes elsewhere in the window. What the editor opened counts as inside. */
export function useCancelOnFocusLeave(cancel: () => void) {
  const latest = useRef(cancel);
  latest.current = cancel;
  const isPointerInside = useRef(false);
  const check = useRef<ReturnType<typeof setTimeout>>(undefined);
  useEffect(() => () => clearTimeout(check.current), []);

  return {
    onPointerDownCapture: () => void (isPointerInside.current = true),
    onFocus() {
      clearTimeout(check.current);
      isPointerInside.current = false;
    },
    onBlur({ currentTarget }: FocusEvent<HTMLElement>) {
      clearTimeout(check.current);
      // The focus event of a popup or a dialog of the editor still comes, and takes this back.
      check.current = setTimeout(() => {
        if (isPointerInside.current) {
          isPointerInside.current = false;
          currentTarget.querySelector<HTMLElement>('textarea, [contenteditable]')?.focus({ preventScroll: true });
        } else if (document.hasFocus() && !currentTarget.contains(document.activeElement)) {
          latest.current();
        }
      }, 0);
    },
  };
}
