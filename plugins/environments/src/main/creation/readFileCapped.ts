import { constants } from 'node:fs';
import { open } from 'node:fs/promises';
import { KernelError } from '@vorn/kernel';

/** Reads a file that may hold at most so many bytes. A link is not followed. */
export async function readFileCapped(path: string, limit: number): Promise<Buffer> {
  const file = await open(path, constants.O_RDONLY | (constants.O_NOFOLLOW ?? 0));
  try {
    if ((await file.stat()).size > limit) throw tooLarge(limit);
    // It may have grown since.
    const bytes = Buffer.alloc(limit + 1);
    let length = 0;
    while (length < bytes.length) {
      const { bytesRead } = await file.read(bytes, length, bytes.length - length, null);
      if (bytesRead === 0) return bytes.subarray(0, length);
      length += bytesRead;
    }
    throw tooLarge(limit);
  } finally {
    await file.close();
  }
}

const tooLarge = (limit: number) =>
  new KernelError('VALIDATION', `File is too large to preview (max ${limit / 1024 ** 2} MB).`);
