import { isTextKey } from '../composer/textKey';

/** Who types sees what has appeared only after they have paused. */
const PAUSE_MS = 1000;

let lastTypedAt = -Infinity;

window.addEventListener('keyup', (event) => isTextKey(event) && (lastTypedAt = performance.now()), true);
// Who reaches for the pointer has seen what is there.
window.addEventListener('pointerdown', () => (lastTypedAt = -Infinity), true);

/** Whether the person is writing, wherever that may be. */
export const isTyping = (): boolean => performance.now() - lastTypedAt < PAUSE_MS;

/** The field for the person's own words, where the question that shows has one. */
export const findFreeAnswer = (request: Element | null) =>
  request?.querySelector<HTMLElement>(
    '[data-slot="questionnaire-item"]:not([hidden]) [data-slot="questionnaire-input"]',
  );
