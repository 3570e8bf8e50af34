import { useEffect, useState } from 'react';

const TEXT_FIELDS = 'main :is(input, textarea, [contenteditable=true])';

/** What was clicked to come here; who came by key goes on where they were. */
function findClicked(): Element | null {
  const { activeElement } = document;
  return activeElement?.matches(':focus-visible') ? null : activeElement;
}

/**
 * When what covered the page is gone and nothing else has the keyboard, what is typed goes where the person writes their
 * tasks.
 */
export function useFocusOnPageAfterwards(): void {
  const [clicked] = useState(findClicked);
  useEffect(
    () => () => {
      requestAnimationFrame(() => {
        const { activeElement } = document;
        const isFree = activeElement === document.body || activeElement === clicked;
        if (isFree) document.querySelector<HTMLElement>(TEXT_FIELDS)?.focus();
      });
    },
    [clicked],
  );
}
