import { QUOTA_USED_UP } from '@vorn/kernel/files';

const SENTENCES: Record<string, string> = {
  ENOSPC: 'The disk is full.',
  [QUOTA_USED_UP]: 'Your disk quota is used up.',
  EROFS: 'The disk can only be read.',
  EACCES: 'You have no permission to write there.',
  EPERM: 'You have no permission to write there.',
  // Such as one with a colon, on a disk of Windows.
  EINVAL: 'The disk does not allow such a name.',
};

/** In plain words, why a file could not be written. */
export const writeProblemOf = (error: unknown): string => {
  const { code = '', message } = error as NodeJS.ErrnoException;
  return SENTENCES[code] ?? message;
};
