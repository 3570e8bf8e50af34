const POPUPS = ['dialog', 'alert-dialog', 'sheet', 'dropdown-menu', 'context-menu', 'popover', 'select', 'combobox']
  .map((kind) => `[data-slot="${kind}-content"]`)
  .join();

/** The menu or dialog that has the keyboard. */
export const focusedPopup = (): Element | null | undefined => document.activeElement?.closest(POPUPS);

export const isClosing = (popup: Element | null | undefined): boolean => popup?.matches('[data-closed]') === true;

/** Popups stand beside the interface. To look for them inside would take milliseconds, with the long chats of sessions. */
export const isPopupBeside = (place: Element | null | undefined): boolean =>
  Array.from(document.body.children).some((part) => !part.contains(place ?? null) && part.querySelector(POPUPS));
