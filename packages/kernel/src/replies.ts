/*
 * Carries the outcome of a request between processes as plain data. `invokeHandler` turns a result
 * or a failure into an envelope, and `unwrapReply` turns that back into a value or a thrown
 * `KernelError`. Only code and message of an error cross over.
 */
import { KernelError, OPERATION_FAILED, type KernelErrorCode } from './errors';

export interface ErrorPayload {
  code: KernelErrorCode;
  message: string;
}

/** The answer to every request between processes. */
export type ReplyEnvelope = { ok: true; value?: unknown } | { ok: false; error: ErrorPayload };

export function toErrorPayload(thrown: unknown): ErrorPayload {
  return thrown instanceof KernelError
    ? { code: thrown.code, message: thrown.message }
    : { code: 'INTERNAL', message: OPERATION_FAILED };
}

export function fromErrorPayload(payload: ErrorPayload): KernelError {
  return new KernelError(payload.code, payload.message);
}

/** Answers a request. Failures that nobody foresaw go to `onUnexpectedError`, so that they are logged where they happened. */
export async function invokeHandler<Origin>(
  handler: ((payload: unknown, origin: Origin) => unknown) | undefined,
  channel: string,
  payload: unknown,
  origin: Origin,
  onUnexpectedError?: (error: unknown) => void,
): Promise<ReplyEnvelope> {
  if (!handler) return { ok: false, error: { code: 'NOT_FOUND', message: `No handler for "${channel}".` } };
  try {
    // Without the `await`, a promise that rejects later would slip past the `catch` and end up
    // inside the envelope.
    return { ok: true, value: await handler(payload, origin) };
  } catch (thrown) {
    const error = toErrorPayload(thrown);
    // The code decides, so a `KernelError` with `INTERNAL` is reported too, though its message
    // passes. The callback gets what was thrown, since the payload has lost the rest.
    if (error.code === 'INTERNAL') onUnexpectedError?.(thrown);
    return { ok: false, error };
  }
}

export function unwrapReply(reply: ReplyEnvelope): unknown {
  if (reply.ok) return reply.value;
  throw fromErrorPayload(reply.error);
}
