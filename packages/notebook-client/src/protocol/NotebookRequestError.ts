/** A request that the daemon refused. `code` is set where callers tell failures apart. */
export class NotebookRequestError extends Error {
  constructor(
    message: string,
    readonly code?: string,
  ) {
    super(message);
  }
}
