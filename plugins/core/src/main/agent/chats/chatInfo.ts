/*
 * Reads the server's loosely shaped records field by field into fixed types. Optional fields of
 * the wrong type are replaced or left out, while a missing essential one makes the whole result
 * undefined, which callers treat as no news.
 */
import { recordOf } from '@vorn/kernel';
import type { ChatError } from '../../../contracts';

/** What the agent server reports of a chat. */
export interface ChatInfo {
  id: string;
  title: string;
  parentId: string | null;
  directory: string | null;
  metadata: unknown;
  createdAt: number;
  updatedAt: number;
  archivedAt?: number;
}

export const nonEmptyText = (value: unknown): string | undefined =>
  typeof value === 'string' && value !== '' ? value : undefined;
const finiteNumber = (value: unknown): number | undefined =>
  typeof value === 'number' && Number.isFinite(value) ? value : undefined;

/** Undefined for a record without an id or a creation time. */
export function parseChatInfo(record: unknown): ChatInfo | undefined {
  const { id, title, parentID, directory, metadata, time } = recordOf(record);
  const { created, updated, archived } = recordOf(time);
  // `Number.isFinite` keeps NaN and infinities out of the times.
  const [chatId, createdAt, archivedAt] = [nonEmptyText(id), finiteNumber(created), finiteNumber(archived)];
  if (chatId === undefined || createdAt === undefined) return undefined;
  return {
    id: chatId,
    title: typeof title === 'string' ? title : '',
    parentId: nonEmptyText(parentID) ?? null,
    directory: nonEmptyText(directory) ?? null,
    metadata: metadata ?? null,
    createdAt,
    updatedAt: finiteNumber(updated) ?? createdAt,
    ...(archivedAt !== undefined && { archivedAt }),
  };
}

const STOPPED_BY_USER = 'MessageAbortedError';

/**
 * The body is JSON inside a string. A code nested under `error` wins over one at the top:
 * `{"error":{"code":"a"},"code":"b"}` gives `a`. Text that isn't JSON gives no code rather than an
 * exception.
 */
function errorCode(responseBody: unknown): string | undefined {
  if (typeof responseBody !== 'string') return undefined;
  try {
    const body = recordOf(JSON.parse(responseBody));
    return nonEmptyText(recordOf(body.error).code) ?? nonEmptyText(body.code);
  } catch {
    return undefined;
  }
}

/** A turn that the user stopped has no error. */
export function parseChatError(value: unknown): ChatError | undefined {
  const error = recordOf(value);
  const name = nonEmptyText(error.name);
  // The name is the one essential field, as it also serves as the message when neither `data` nor
  // the error itself has one.
  if (name === undefined || name === STOPPED_BY_USER) return undefined;
  const data = recordOf(error.data);
  const code = errorCode(data.responseBody);
  const url = nonEmptyText(recordOf(data.metadata).url);
  return {
    name,
    message: nonEmptyText(data.message) ?? nonEmptyText(error.message) ?? name,
    ...(typeof data.statusCode === 'number' && { status: data.statusCode }),
    ...(code !== undefined && { code }),
    ...(url !== undefined && { url }),
  };
}
