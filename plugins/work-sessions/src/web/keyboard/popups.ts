/** What opens over the place where the person was, and leads back there. */
const MENUS_AND_DIALOGS = [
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
  .join();
/** Those, and the sidebar of a narrow window. */
const POPUPS = `${MENUS_AND_DIALOGS}, [data-slot="sidebar"][data-mobile]`;

/** The menu or dialog that has the keyboard. */
export const focusedPopup = (): Element | null | undefined => document.activeElement?.closest(POPUPS);

export const isInMenuOrDialog = (place: unknown): boolean =>
  place instanceof Element && place.closest(MENUS_AND_DIALOGS) !== null;

/** What the pointer holds down. On a busy machine letters come before the click that they follow. */
let pressed: Node | null = null;
const notePress = ({ type, target }: Event) => {
  pressed = type === 'pointerdown' && target instanceof Node ? target : null;
};
for (const type of ['pointerdown', 'pointerup', 'pointercancel']) {
  globalThis.window?.addEventListener(type, notePress, { capture: true });
}

/** Whether the popup goes, as a menu does once something in it has been pressed. */
export const isClosing = (popup: Element | null | undefined): boolean =>
  popup?.matches('[data-closed]') === true || (popup?.matches('[role="menu"]') === true && popup.contains(pressed));

/**
 * Popups stand beside the interface. To look for them inside would take milliseconds, with the long chats of sessions. A
 * list of choices stays in the page once it was open, hidden.
 */
function popupsBeside(place: Element | null | undefined): Element[] {
  const parts = Array.from(document.body.children).filter((part) => !part.contains(place ?? null));
  return parts
    .flatMap((part) => Array.from(part.querySelectorAll(POPUPS)))
    .filter((popup) => !popup.closest('[hidden]'));
}

export const isPopupBeside = (place: Element | null | undefined): boolean => popupsBeside(place).length > 0;

/** One that closes no longer listens to whoever has clicked elsewhere. */
export const isOpenPopupBeside = (place: Element | null | undefined): boolean =>
  popupsBeside(place).some((popup) => !isClosing(popup));
