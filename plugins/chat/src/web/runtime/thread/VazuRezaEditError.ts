import { type AppendMessage, MessageNotSentError } from '@assistant-ui/react';

const MESSAGES = {
  revert: 'Could not revert to the edited message',
  send: 'Could not send the edited message',
};

/** A sent message was edited and could not be sent anew. It carries what was written. */
export class VazuRezaEditError extends MessageNotSentError {
  override readonly name = 'VazuRezaEditError';
  override readonly cause: unknown;
  readonly stage: keyof typeof MESSAGES;
  readonly sourceId: string;
  readonly draft: AppendMessage;

  constructor(stage: keyof typeof MESSAGES, sourceId: string, draft: AppendMessage, cause: unknown) {
    super(MESSAGES[stage]);
    this.stage = stage;
    this.sourceId = sourceId;
    this.draft = draft;
    this.cause = cause;
  }
}
