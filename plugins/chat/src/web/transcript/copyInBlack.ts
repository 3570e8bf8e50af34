import type { ClipboardEvent } from 'react';
import './copying.css';

/** Has the words of a dark window as black as those of a light one while they are copied. Nobody sees it. */
export function copyInBlack({ currentTarget }: ClipboardEvent<HTMLElement>): void {
  currentTarget.dataset.copying = 'now';
  // The browser copies when all have heard of it, and paints after this.
  requestAnimationFrame(() => {
    currentTarget.dataset.copying = 'over';
    // Links have their colour back by then, and do not change to it slowly.
    requestAnimationFrame(() => delete currentTarget.dataset.copying);
  });
}
