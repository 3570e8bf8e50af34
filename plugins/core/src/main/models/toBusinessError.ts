import { isKernelError, KernelError, messageOf } from '@vorn/kernel';

/** A failure with a sentence that the user reads. */
export function toBusinessError(error: unknown, fallback: string): KernelError {
  if (isKernelError(error)) return error;
  return new KernelError('BUSINESS', messageOf(error, fallback), { cause: error });
}
