const POPUPS = [
  'dialog',
  'alert-dialog',
  'sheet',
  'dropdown-menu',
  'dropdown-menu-sub',
  'context-menu',
  'popover',
  'select',
  'combobox',
]
  .map((kind) => `[data-slot="${kind}-content"]`)
  // The sidebar of a narrow window.
  .concat('[data-slot="sidebar"][data-mobile]')
  .join();

/** The menu or dialog that has the keyboard. */
export const focusedPopup = (): Element | null | undefined => document.activeElement?.closest(POPUPS);

export const isClosing = (popup: Element | null | undefined): boolean => popup?.matches('[data-closed]') === true;

/** Popups stand beside the interface. To look for them inside would take milliseconds, with the long chats of sessions. */
function popupsBeside(place: Element | null | undefined): Element[] {
  const parts = Array.from(document.body.children).filter((part) => !part.contains(place ?? null));
  return parts.flatMap((part) => Array.from(part.querySelectorAll(POPUPS)));
}

export const isPopupBeside = (place: Element | null | undefined): boolean => popupsBeside(place).length > 0;

/** One that closes no longer listens to whoever has clicked elsewhere. */
export const isOpenPopupBeside = (place: Element | null | undefined): boolean =>
  popupsBeside(place).some((popup) => !isClosing(popup));
