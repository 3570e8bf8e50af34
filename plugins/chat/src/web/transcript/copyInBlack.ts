import type { ClipboardEvent } from 'react';
import './copying.css';

/** Has the words of a dark window as black as those of a light one while they are copied. Nobody sees it. */
export function copyInBlack({ currentTarget }: ClipboardEvent<HTMLElement>): void {
  currentTarget.toggleAttribute('data-copying', true);
  // The browser copies when all have heard of it, and paints after this.
  requestAnimationFrame(() => currentTarget.removeAttribute('data-copying'));
}
