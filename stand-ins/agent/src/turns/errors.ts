import type { AgentError } from '@vorn/agent-client';
import { HttpError, messageOf } from '../http/errors';
import { ModelCallError } from '../models/model';

/** The reason with which a person's stop aborts a turn. */
export class TurnStoppedError extends Error {
  override readonly name = 'MessageAbortedError';

  constructor() {
    super('The turn was stopped.');
  }
}

/** What messages and events say of a failure. */
export function toAgentError(failure: unknown): AgentError {
  if (failure instanceof ModelCallError) return { name: failure.name, data: failure.data };
  if (failure instanceof TurnStoppedError || failure instanceof HttpError) {
    return { name: failure.name, data: { message: failure.message } };
  }
  return { name: 'UnknownError', data: { message: messageOf(failure) } };
}
