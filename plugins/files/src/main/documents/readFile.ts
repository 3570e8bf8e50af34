import { createHash } from 'node:crypto';
import { constants } from 'node:fs';
import { open } from 'node:fs/promises';
import { extname } from 'node:path';
import { KernelError } from '@vorn/kernel';
import { withPlainLineEnds } from '@vorn/kernel/line-ends';
import { FILE_READ_LIMIT_BYTES, type FileReadResult, TEXT_LIMIT_BYTES } from '../../contracts';

const IMAGE_TYPES: Record<string, string> = {
  '.png': 'image/png',
  '.jpg': 'image/jpeg',
  '.jpeg': 'image/jpeg',
  '.gif': 'image/gif',
  '.webp': 'image/webp',
  '.avif': 'image/avif',
  '.bmp': 'image/bmp',
  '.ico': 'image/x-icon',
};

const NOT_A_FILE = { kind: 'unsupported', reason: 'binary', byteLength: 0 } as const;

export const revisionOf = (bytes: Uint8Array): string => createHash('sha256').update(bytes).digest('hex');

/** What a pane shows of a file. `isOutside`: a link leads there, so it can be read and not be changed. */
export async function readDocument(path: string, isOutside: boolean): Promise<FileReadResult> {
  // A pipe would otherwise be waited for until somebody writes into it.
  const file = await open(path, constants.O_RDONLY | constants.O_NONBLOCK).catch((error: NodeJS.ErrnoException) => {
    if (error.code === 'ENXIO') return null;
    throw error;
  });
  // A socket can't be opened at all.
  if (!file) return NOT_A_FILE;
  try {
    const entry = await file.stat();
    if (entry.isDirectory()) throw new KernelError('BUSINESS', 'This is a folder, not a file.');
    if (!entry.isFile()) return NOT_A_FILE;
    const byteLength = entry.size;
    const extension = extname(path).toLowerCase();
    const mimeType = IMAGE_TYPES[extension];
    const isTable = extension === '.parquet';
    if ((mimeType || isTable) && byteLength > FILE_READ_LIMIT_BYTES) {
      return { kind: 'unsupported', reason: 'too-large', byteLength };
    }

    const wanted = mimeType || isTable ? byteLength : Math.min(byteLength, TEXT_LIMIT_BYTES + 1);
    const bytes = await readBytes(file, wanted);
    if (mimeType) return { kind: 'image', mimeType, base64: bytes.toString('base64'), byteLength: bytes.length };
    if (isTable) return readTable(bytes);
    return readText(bytes, byteLength, isOutside);
  } finally {
    await file.close();
  }
}

async function readBytes(file: Awaited<ReturnType<typeof open>>, length: number): Promise<Buffer> {
  const bytes = Buffer.alloc(length);
  let filled = 0;
  while (filled < length) {
    const { bytesRead } = await file.read(bytes, filled, length - filled, filled);
    if (bytesRead === 0) break;
    filled += bytesRead;
  }
  return bytes.subarray(0, filled);
}

function readTable(bytes: Buffer): FileReadResult {
  const byteLength = bytes.length;
  const isMarked = [bytes.subarray(0, 4), bytes.subarray(-4)].every((mark) => mark.toString('latin1') === 'PAR1');
  if (!isMarked || byteLength < 12) return { kind: 'unsupported', reason: 'invalid-table', byteLength };
  return {
    kind: 'table',
    format: 'parquet',
    base64: bytes.toString('base64'),
    byteLength,
    revision: revisionOf(bytes),
  };
}

/** How a text says in its first two bytes that most of its letters have a zero byte, as a binary file has. */
const WIDE_ENCODINGS: Record<string, string> = { fffe: 'utf-16le', feff: 'utf-16be' };

function readText(bytes: Buffer, byteLength: number, isOutside: boolean): FileReadResult {
  const wide = WIDE_ENCODINGS[bytes.toString('hex', 0, 2)];
  if (!wide && bytes.subarray(0, 8192).includes(0)) return { kind: 'unsupported', reason: 'binary', byteLength };
  const isCut = bytes.length > TEXT_LIMIT_BYTES;
  const shown = isCut ? bytes.subarray(0, TEXT_LIMIT_BYTES) : bytes;
  // Streaming leaves out a letter that was cut in two.
  const decode = (encoding: string, fatal = false) =>
    new TextDecoder(encoding, { fatal }).decode(shown, { stream: isCut });
  const text = (contents: string) => ({ kind: 'text', contents: withPlainLineEnds(contents), byteLength }) as const;
  try {
    const result = text(decode('utf-8', true));
    if (isCut) return { ...result, truncated: true };
    if (isOutside) return { ...result, truncated: false, readOnlyReason: 'outside' };
    return { ...result, truncated: false, revision: revisionOf(bytes) };
  } catch {
    // Saved as UTF-8 the file would be another one.
    return { ...text(decode(wide ?? 'windows-1252')), truncated: isCut, readOnlyReason: 'encoding' };
  }
}
