/*
 * Builds the kernel errors for conda failures: the code picks the kind, and code, detail and
 * policy together make the message.
 */
import { KernelError } from '@vorn/kernel';
import { condaErrorKind, type CondaErrorCode, type CondaPolicy, formatEnvironmentError } from '../contracts';

export function condaError(code: CondaErrorCode, detail?: string, policy?: CondaPolicy): KernelError {
  return new KernelError(condaErrorKind(code), formatEnvironmentError(code, detail, policy));
}

export const cancelledError = (): KernelError => condaError('JOB_CANCELLED', 'Operation was cancelled.');
