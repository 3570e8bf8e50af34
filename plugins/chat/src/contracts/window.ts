import { defineDomainObject, emptyRecord } from '@vorn/kernel';

export const FOCUS_AVAILABLE_CONTEXT_KEY = 'vorn.chat/focusAvailable';

/** Gives the window's connection to the agent server its lifetime; it has nothing to read or call. */
export const chatWindowObject = defineDomainObject({
  id: 'vorn.chat/window',
  home: 'renderer',
  description: "This window's shared Vorn server connection, live event stream, and chat query cache.",
  state: emptyRecord,
});
