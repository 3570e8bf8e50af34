import type { KeyboardPlace } from '@vorn/plugin-work-sessions/contracts';

/** The New Session page's place for the keyboard, among those of the panes. */
export const NEW_SESSION = 'new-session';

/** Where each pane wants the keyboard. */
export const places = new Map<string, KeyboardPlace>();

/** The pane that the person has before them. */
export const inFront: { paneId?: string | undefined } = {};
