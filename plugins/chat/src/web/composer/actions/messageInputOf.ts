import { focusedPlace } from '@vorn/ui';

const INPUT = '[contenteditable="true"]';

const isOtherField = (element: Element | null): boolean =>
  element?.matches(`input, textarea, ${INPUT}`) === true && !element.closest('[role="dialog"], [role="menu"]');

/**
 * Where the keyboard goes when a popup of the composer closes: whoever has chosen something goes on writing, and whoever
 * has gone to another field stays there.
 */
export function messageInputOf(trigger: HTMLElement | null): HTMLElement | boolean {
  if (isOtherField(focusedPlace())) return false;
  return trigger?.closest('form')?.querySelector<HTMLElement>(INPUT) ?? true;
}
