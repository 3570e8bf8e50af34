/** Someone has given this up on purpose, or something newer has taken its place. */
export class CancelledError extends Error {
  constructor(what: 'startup' | 'model load') {
    super(`Local inference ${what} was cancelled.`);
  }
}
