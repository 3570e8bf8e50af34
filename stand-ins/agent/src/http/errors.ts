import { QUOTA_USED_UP } from '@vorn/kernel/files';
import { z } from 'zod';

/** An answer other than success, with the words that the caller gets to read. */
export class HttpError extends Error {
  constructor(
    readonly status: number,
    override readonly name: string,
    message: string,
    readonly details: { fields?: Record<string, unknown>; headers?: Record<string, string> } = {},
  ) {
    super(message);
  }

  toBody(): Record<string, unknown> {
    return { name: this.name, data: { message: this.message }, ...this.details.fields };
  }
}

export const badRequest = (message: string) => new HttpError(400, 'BadRequestError', message);
export const notFound = (what: string, id: string) => new HttpError(404, 'NotFoundError', `${what} not found: ${id}`);

/** What keeps files from being written, in words for the person who can do something about it. */
const STORAGE_PROBLEMS: Readonly<Record<string, string>> = {
  ENOSPC: 'The disk is full.',
  [QUOTA_USED_UP]: 'Your disk quota is used up.',
  EROFS: 'The disk can only be read.',
};

const storageProblemOf = (failure: unknown) =>
  failure instanceof Error && 'code' in failure ? STORAGE_PROBLEMS[String(failure.code)] : undefined;

/** What people get to read of a failure that nobody expected. */
export const messageOf = (failure: unknown): string =>
  storageProblemOf(failure) ?? (failure instanceof Error ? failure.message : String(failure));

export function toHttpError(failure: unknown): HttpError {
  if (failure instanceof HttpError) return failure;
  if (failure instanceof z.ZodError) return badRequest(z.prettifyError(failure));
  if (failure instanceof URIError) return badRequest('The address or a header is wrongly encoded.');
  return new HttpError(storageProblemOf(failure) ? 507 : 500, 'UnknownError', messageOf(failure));
}

/** The errors around it only say that something went wrong. Where a host has several addresses, one that refuses counts. */
export function innermostCause(error: Error): Error {
  const { cause, errors = [] } = error as Partial<AggregateError> & { errors?: NodeJS.ErrnoException[] };
  const inner = cause ?? errors.find(({ code }) => code === 'ECONNREFUSED') ?? errors[0];
  return inner instanceof Error ? innermostCause(inner) : error;
}
