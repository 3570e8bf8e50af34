// The port between a notebook's page and the program that shows it. The program passes frames on to the daemon, answers
// the page's requests for dialogs and the like, and tells it of events.

/** From the page. */
export type PageMessage =
  | { type: 'frame'; frame: Uint8Array }
  | { type: 'request'; id: number; method: string; params?: unknown }
  | { type: 'notification'; method: string; params?: unknown };

/** From the program. */
export type HostServerMessage =
  | { type: 'frame'; frame: Uint8Array }
  | { type: 'response'; id: number; result: unknown }
  | { type: 'response'; id: number; error: string }
  | { type: 'event'; name: string; payload?: unknown };
