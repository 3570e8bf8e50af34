import { AgentCallError } from '@vorn/agent-client';
import { isKernelError, KernelError, messageOf } from '@vorn/kernel';

/** The disk is full, or can't be written to. */
const NO_STORAGE = 507;

/** A failure with a sentence that the user reads. */
export function toBusinessError(error: unknown, fallback: string): KernelError {
  if (isKernelError(error)) return error;
  return new KernelError('BUSINESS', messageOf(error, fallback), { cause: error });
}

/** The agent says in a sentence of its own why it refuses a call. Any other failure is nothing for a person to read. */
export function refusalOf(error: unknown): KernelError | undefined {
  const { status } = (error instanceof AgentCallError ? error.cause : {}) as { status?: number };
  const isRefusal = status !== undefined && ((status >= 400 && status < 500) || status === NO_STORAGE);
  return isRefusal ? toBusinessError(error, 'Vorn refused this.') : undefined;
}

export function passRefusal(error: unknown): never {
  throw refusalOf(error) ?? error;
}
