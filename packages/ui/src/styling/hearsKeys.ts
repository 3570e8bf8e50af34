/**
 * Whether a key that is pressed outside of all fields may be meant for what is here. What is hidden, inert or behind a
 * dialog hears none: nobody sees what the key would do.
 */
export const hearsKeys = (element: Element): boolean =>
  element.checkVisibility({ visibilityProperty: true }) && !element.closest('[inert], [data-modal-behind]');
