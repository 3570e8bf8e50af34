import { realpath } from 'node:fs/promises';
import { isAbsolute, join, posix, relative, sep } from 'node:path';
import { KernelError } from '@vorn/kernel';
import { QUOTA_USED_UP } from '@vorn/kernel/files';
import { hasUnreadableName } from '../../shared/unreadableNames';

/** The path within the folder in its shortest form. What is not below the folder is refused, and so is the folder. */
export function checkRelativePath(relativePath: string): string {
  const slashed = sep === '\\' ? relativePath.replaceAll(sep, '/') : relativePath;
  const path = posix.normalize(slashed).replace(/\/+$/, '');
  const isBelow = path !== '' && path !== '.' && path !== '..' && !path.startsWith('../') && !isAbsolute(path);
  if (!isBelow || path.includes('\0'))
    throw new KernelError('VALIDATION', `"${relativePath}" is not in the workspace folder.`);
  return path;
}

export const resolveEntry = (folder: string, relativePath: string): string =>
  join(folder, checkRelativePath(relativePath));

/** Whether a path that exists lies in the folder when its links are followed. */
export async function leadsOutside(folder: string, path: string): Promise<boolean> {
  const way = relative(await realpath(folder), await realpath(path));
  return way === '..' || way.startsWith(`..${sep}`) || isAbsolute(way);
}

/** Nothing is changed that lies outside of the folder when the links on the way to it are followed. */
export async function refuseOutside(folder: string, path: string): Promise<void> {
  if (path === folder || !(await leadsOutside(folder, path))) return;
  throw new KernelError('BUSINESS', 'This file lies outside of the workspace and can only be read.');
}

const UNREADABLE_NAME = "This name isn't written in UTF-8. Rename it in a terminal to use it here.";

const SENTENCES: Record<string, string> = {
  ENOENT: 'File not found.',
  ENOTDIR: 'File not found.',
  EISDIR: 'This is a folder, not a file.',
  EACCES: 'No permission to use this file.',
  EPERM: 'No permission to use this file.',
  EROFS: 'This disk can only be read.',
  EIO: 'The disk has a fault.',
  ENOSPC: 'The disk is full.',
  [QUOTA_USED_UP]: 'Your disk quota is used up.',
  ENAMETOOLONG: 'This name is too long.',
  // Such as one with a colon, on a disk of Windows.
  EINVAL: 'This disk does not allow such a name.',
  ELOOP: 'This link leads nowhere.',
};

/** Says what the system refused in words that a person can act on. */
export function explainFailure(error: unknown, sentences: Record<string, string> = {}, relativePath = ''): unknown {
  const { code = '' } = error as { code?: string };
  const isMisread = code === 'ENOENT' && hasUnreadableName(relativePath);
  const sentence = isMisread ? UNREADABLE_NAME : (sentences[code] ?? SENTENCES[code]);
  return error instanceof KernelError || !sentence ? error : new KernelError('BUSINESS', sentence, { cause: error });
}
