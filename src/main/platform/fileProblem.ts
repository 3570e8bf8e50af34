import { QUOTA_USED_UP } from '@vorn/kernel/files';

const SENTENCES: Record<string, string> = {
  ENOSPC: 'The disk is full.',
  [QUOTA_USED_UP]: 'Your disk quota is used up.',
  EROFS: 'The disk can only be read.',
  EIO: 'The disk has a fault.',
  EACCES: 'You have no permission to write there.',
  EPERM: 'You have no permission to write there.',
  ENOENT: 'Nothing can be stored there.',
  ENOTDIR: 'There is a file in its place.',
  EEXIST: 'There is a file in its place.',
};

/** In plain words, why a file or folder could not be written; undefined for other failures. */
export function fileProblemOf(error: unknown): string | undefined {
  const code = error instanceof Error && 'code' in error ? String(error.code) : '';
  return SENTENCES[code];
}
