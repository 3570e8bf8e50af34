import { type AppendMessage, MessageNotSentError } from '@assistant-ui/react';

/** A sent message was edited, and the chat could not be taken back to it. It carries what was written. */
export class VazuRezaEditError extends MessageNotSentError {
  override readonly name = 'VazuRezaEditError';
  override readonly cause: unknown;
  readonly sourceId: string;
  readonly draft: AppendMessage;

  constructor(sourceId: string, draft: AppendMessage, cause: unknown) {
    super('Could not revert to the edited message');
    this.sourceId = sourceId;
    this.draft = draft;
    this.cause = cause;
  }
}
