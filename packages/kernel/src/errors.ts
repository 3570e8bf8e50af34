const kernelErrorCodes = [
  'NOT_FOUND',
  'PERMISSION_DENIED',
  'VALIDATION',
  'CONFLICT',
  'UNAVAILABLE',
  'TIMEOUT',
  'BUSINESS',
  'INTERNAL',
] as const;
export type KernelErrorCode = (typeof kernelErrorCodes)[number];

export interface KernelErrorOptions {
  /** Supporting text that stays in this process. */
  detail?: string;
  cause?: unknown;
}

/** The only error that crosses between processes, with its code and its sentence and nothing else. */
export class KernelError extends Error {
  override readonly name = 'KernelError';
  readonly code: KernelErrorCode;
  declare readonly detail?: string;

  constructor(code: KernelErrorCode, message: string, options: KernelErrorOptions = {}) {
    super(message, 'cause' in options ? { cause: options.cause } : undefined);
    this.code = code;
    // Not enumerable, so that no copy of the error carries it out of this process.
    Object.defineProperty(this, 'detail', { value: options.detail, enumerable: false });
  }
}

export const OPERATION_FAILED = 'The operation failed.';

export function isKernelError(error: unknown, code?: KernelErrorCode): error is KernelError {
  return error instanceof KernelError && (code === undefined || error.code === code);
}

/** How Node.js and Chromium say that a request got no answer. */
const NO_CONNECTION = /^(fetch failed|Failed to fetch)$/;

function wordsOf(error: Error): string {
  if (error.name === 'TimeoutError') return 'There was no answer in time.';
  if (!NO_CONNECTION.test(error.message)) return error.message;
  const { hostname, address } = (error.cause ?? {}) as { hostname?: string; address?: string };
  const host = hostname ?? address;
  return host ? `${host} cannot be reached. Check the connection.` : 'There is no connection.';
}

/** For `catch`: the answer where there is no such file or folder. Every other failure is thrown on. */
export const ifMissing =
  <Value>(answer: Value) =>
  (error: { code?: string }): Value => {
    if (error.code === 'ENOENT') return answer;
    throw error;
  };

/** The sentence to show or log for a thrown value of any kind. The fallback stands in for an error without words. */
export function messageOf(thrown: unknown, fallback?: string): string {
  if (fallback !== undefined) return (thrown instanceof Error && wordsOf(thrown)) || fallback;
  return thrown instanceof Error ? wordsOf(thrown) : String(thrown);
}
