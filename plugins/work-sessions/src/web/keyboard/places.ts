import type { KeyboardPlace } from '@vorn/plugin-work-sessions/contracts';

/** The New Session page's place for the keyboard, among those of the panes. */
export const NEW_SESSION = 'new-session';

/** Where each pane wants the keyboard. */
export const places = new Map<string, KeyboardPlace>();

/** The pane that the person has before them. */
export const inFront: { paneId?: string | undefined } = {};

/** The pane around an element, if it takes the keyboard. */
export function paneAround(element: Element): string | undefined {
  const paneId = element.closest<HTMLElement>('[data-pane-slot]')?.dataset['paneSlot'];
  return paneId !== undefined && places.has(paneId) ? paneId : undefined;
}
