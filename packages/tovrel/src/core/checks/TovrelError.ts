/** A mistake in how the library was used: thrown at once, with a sentence that says what to write instead. */
export class TovrelError extends Error {
  override readonly name = 'TovrelError';
}

/** `owner` is what was misused: a class, an option group or a call. */
export function throwTovrelError(owner: string, text: string): never {
  throw new TovrelError(`${owner}: ${text}`);
}
