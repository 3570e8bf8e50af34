// Workers load this: the kernel's other door would bring its schemas.
import { isRecord } from '@vorn/kernel/records';
import { blobOfDataUrl } from './mediaTypes';

/** Of a file with more bytes the window has no data URL: millions of letters hold it up wherever they go. */
export const LARGE = 190_000;

/** A part of a message. Where it has its file, its URL is no address: it only says which bytes they are. */
export interface PartWithFile {
  file?: File | undefined;
}

export const isLarge = ({ size }: Blob): boolean => size > LARGE;

/** The same for the same bytes: what was sent is known again when it comes back. */
export async function nameOfBytes(bytes: ArrayBuffer): Promise<string> {
  const digest = new Uint8Array(await crypto.subtle.digest('SHA-256', bytes));
  return `blob:${Array.from(digest, (byte) => byte.toString(16).padStart(2, '0')).join('')}`;
}

interface RecordWithUrl extends PartWithFile {
  url: string;
  filename?: unknown;
}

function findLongUrls(value: unknown, found: RecordWithUrl[]): RecordWithUrl[] {
  if (Array.isArray(value)) for (const entry of value) findLongUrls(entry, found);
  else if (isRecord(value)) {
    if (typeof value.url === 'string' && value.url.length > LARGE) found.push(value as unknown as RecordWithUrl);
    else for (const entry of Object.values(value)) findLongUrls(entry, found);
  }
  return found;
}

/** Puts files in the place of long data URLs in what the agent server has sent. */
export async function takeOutFiles(value: unknown): Promise<void> {
  for (const record of findLongUrls(value, [])) {
    const blob = blobOfDataUrl(record.url);
    if (!blob || !isLarge(blob)) continue;
    const name = typeof record.filename === 'string' ? record.filename : 'file';
    record.url = await nameOfBytes(await blob.arrayBuffer());
    record.file = new File([blob], name, { type: blob.type });
  }
}
