import { lstat, realpath, stat } from 'node:fs/promises';
import { KernelError } from '@vorn/kernel';
import { isYamlFile } from '../contracts';
import { MAX_ENVIRONMENT_FILE_BYTES } from './creation/ImportStaging';
import { readFileCapped } from './creation/readFileCapped';

/** Reads a file that the person chose. A link may lead to another environment file and to nothing else. */
export async function readEnvironmentFile(filePath: string): Promise<Buffer> {
  const isLink = (await lstat(filePath)).isSymbolicLink();
  const path = isLink ? await realpath(filePath) : filePath;
  if (isLink && !isYamlFile(path)) {
    throw new KernelError('VALIDATION', 'Symlink target must be a YAML environment file (.yml or .yaml).');
  }
  if (!(await stat(path)).isFile()) throw new KernelError('VALIDATION', 'File path must point to a regular file.');
  return readFileCapped(path, MAX_ENVIRONMENT_FILE_BYTES);
}
