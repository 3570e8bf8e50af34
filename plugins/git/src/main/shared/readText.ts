import { readFile } from 'node:fs/promises';

/** What stands in a file; nothing where there is none. */
export const readText = (path: string): Promise<string> => readFile(path, 'utf8').catch(() => '');
