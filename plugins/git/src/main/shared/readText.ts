import { readFile, stat } from 'node:fs/promises';

/** What a file holds; nothing where there is none. A pipe is none: it would be waited for without end. */
export async function readText(path: string): Promise<string> {
  const entry = await stat(path).catch(() => null);
  return entry?.isFile() ? readFile(path, 'utf8').catch(() => '') : '';
}
