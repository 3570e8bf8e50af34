import type { RefObject } from 'react';

const GAP = 8;

/** How far a popup stands from its trigger. One that opens upwards leaves the words in the composer in view. */
export const clearOfComposer =
  (trigger: RefObject<HTMLElement | null>) =>
  ({ side }: { side: string }): number => {
    const composer = trigger.current?.closest('[data-slot="aui_composer-shell"]');
    if (!trigger.current || !composer || side !== 'top') return GAP;
    return trigger.current.getBoundingClientRect().top - composer.getBoundingClientRect().top + GAP;
  };
