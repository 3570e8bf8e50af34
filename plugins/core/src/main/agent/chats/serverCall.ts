import { KernelError, messageOf } from '@vorn/kernel';

/** Says what could not be done when a call to the agent server fails. */
export async function serverCall<Answer>(action: string, call: Promise<Answer>): Promise<Answer> {
  try {
    return await call;
  } catch (error) {
    throw new KernelError('UNAVAILABLE', `Could not ${action}: ${messageOf(error)}`, { cause: error });
  }
}
