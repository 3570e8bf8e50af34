import { type FocusEvent, useEffect, useRef } from 'react';

/** Ends an edit when the focus goes elsewhere in the window. What the editor opened counts as inside. */
export function useCancelOnFocusLeave(cancel: () => void) {
  const latest = useRef(cancel);
  latest.current = cancel;
  const isPointerInside = useRef(false);
  const check = useRef<ReturnType<typeof setTimeout>>(undefined);
  useEffect(() => () => clearTimeout(check.current), []);

  return {
    onPointerDownCapture() {
      isPointerInside.current = true;
      // By then the press has moved the focus, if it does. What moves it later is something else.
      setTimeout(() => (isPointerInside.current = false));
    },
    onFocus: () => clearTimeout(check.current),
    onBlur({ currentTarget }: FocusEvent<HTMLElement>) {
      clearTimeout(check.current);
      const isPressedInside = isPointerInside.current;
      // The focus event of a popup or a dialog of the editor still comes, and takes this back.
      check.current = setTimeout(() => {
        if (isPressedInside) {
          currentTarget.querySelector<HTMLElement>('textarea, [contenteditable]')?.focus({ preventScroll: true });
        } else if (document.hasFocus() && !currentTarget.contains(document.activeElement)) {
          latest.current();
        }
      }, 0);
    },
  };
}
