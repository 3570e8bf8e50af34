import { useEffect } from 'react';

const TEXT_FIELDS = 'main :is(input, textarea, [contenteditable=true])';

/**
 * When what covered the page is gone and nothing else has the keyboard, what is typed goes where the person writes their
 * tasks.
 */
export function useFocusOnPageAfterwards(): void {
  useEffect(
    () => () => {
      requestAnimationFrame(() => {
        if (document.activeElement === document.body) document.querySelector<HTMLElement>(TEXT_FIELDS)?.focus();
      });
    },
    [],
  );
}
