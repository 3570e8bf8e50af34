/** A failed launch whose sentence may be shown to the person as it is. */
export class StartupError extends Error {
  override readonly name = 'StartupError';
}
