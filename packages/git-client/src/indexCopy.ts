import { copyFile, mkdtemp, rm, stat, utimes } from 'node:fs/promises';
import { tmpdir } from 'node:os';
import { join } from 'node:path';

export const isMissing = (error: unknown) =>
  ['ENOENT', 'ENOTDIR'].includes((error as NodeJS.ErrnoException).code ?? '');

/** Removes a temporary file or folder; what another program still holds open is tried again for a second. */
export const removeTemporary = (path: string) =>
  rm(path, { force: true, recursive: true, maxRetries: 5, retryDelay: 200 }).catch(() => {});

/** Lends a folder for an index of one's own. */
export async function withIndexFolder<Result>(work: (folder: string) => Promise<Result>): Promise<Result> {
  const folder = await mkdtemp(join(tmpdir(), 'git-client-index-'));
  try {
    return await work(folder);
  } finally {
    await removeTemporary(folder);
  }
}

/** Copies a repository's index, which git can use in its place and lock as it likes. Answers whether there is one. */
export async function copyIndex(index: string, copy: string): Promise<boolean> {
  try {
    const { atime, mtime } = await stat(index);
    await copyFile(index, copy);
    // Git trusts what the index says of a file only while the file is older than the index.
    await utimes(copy, atime, mtime);
    return true;
  } catch (error) {
    if (isMissing(error)) return false;
    throw error;
  }
}
