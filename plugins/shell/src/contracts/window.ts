import { defineDomainObject, emptyRecord } from '@vorn/kernel';

/** The context key that is true while a take-over covers this window. */
export const TAKEOVER_SHOWN_CONTEXT_KEY = 'vorn.shell/takeoverShown';

/** Lets people switch between the stable and preview update tracks. */
export const UPDATE_TRACK_SWITCHER_FLAG = 'update-track-switcher';

/**
 * Marks an outermost element of the main area's view, while it is shown and draws its own canvas of panes: the frame then
 * drops the card around the main area. Its value is the number of columns side by side, up to three: for each the frame
 * keeps room beside a panel.
 */
export const shellCanvasAttribute = 'data-shell-canvas';

/**
 * Marks the page with which the window begins. The next start shows a picture of it until the page itself is there, with
 * all that it marks as `data-awaited` while that loads.
 */
export const startPageAttribute = 'data-start-page';

/** Marks an element that people write and answer in. Toasts stand above it instead of covering its buttons. */
export const toastFloorAttribute = 'data-toast-floor';

/** Gives the window's shell services their lifetime; it has nothing to read or call. */
export const shellWindowObject = defineDomainObject({
  id: 'vorn.shell/window',
  home: 'renderer',
  description: "This window's shell runtime (menu, navigation, deep links, and server status notices).",
  state: emptyRecord,
});
