/** What went wrong with the update server or with what it sent. */
export class UpdateFeedError extends Error {
  override readonly name = 'UpdateFeedError';

  constructor(
    message: string,
    /** Of its answer, when that was a refusal. */
    readonly status?: number,
  ) {
    super(message);
  }
}
