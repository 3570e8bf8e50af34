import { sinceLetter } from '@vorn/ui/typing';

/** Who types sees what has appeared only after they have paused. */
const PAUSE_MS = 1000;

let pointedAt = -Infinity;

// Who reaches for the pointer has seen what is there.
window.addEventListener('pointerdown', () => (pointedAt = performance.now()), true);

/** Whether the person is writing, wherever that may be. A letter that is just being heard does not count. */
export const isTyping = (heard?: KeyboardEvent): boolean =>
  sinceLetter(heard) < Math.min(PAUSE_MS, performance.now() - pointedAt);

/** The field for the person's own words, where the question that shows has one. */
export const findFreeAnswer = (request: Element | null) =>
  request?.querySelector<HTMLElement>(
    '[data-slot="questionnaire-item"]:not([hidden]) [data-slot="questionnaire-input"]',
  );
