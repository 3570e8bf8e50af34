import type { RefObject } from 'react';

const GAP = 8;

/** How far a popup stands from its trigger: clear of the composer, so that the words in it stay in view. */
export const clearOfComposer =
  (trigger: RefObject<HTMLElement | null>) =>
  ({ side }: { side: string }): number => {
    const composer = trigger.current?.closest('[data-slot="aui_composer-shell"]')?.getBoundingClientRect();
    const button = trigger.current?.getBoundingClientRect();
    if (!button || !composer) return GAP;
    return (side === 'top' ? button.top - composer.top : composer.bottom - button.bottom) + GAP;
  };
