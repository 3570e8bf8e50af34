import { isKernelError, KernelError } from '@vorn/kernel';

/** A failure with a sentence that the user reads. */
export function toBusinessError(error: unknown, fallback: string): KernelError {
  if (isKernelError(error)) return error;
  const message = error instanceof Error && error.message;
  return new KernelError('BUSINESS', message || fallback, { cause: error });
}
