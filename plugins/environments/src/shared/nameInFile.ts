import { parse } from 'yaml';

/** The name that the first line of an environment file gives; empty when it gives none. */
export function nameInFile(content: string): string {
  const [line = ''] = content.split(/\r?\n/, 1);
  if (!line.startsWith('name:')) return '';
  try {
    const { name } = parse(line) as { name: unknown };
    return typeof name === 'string' || typeof name === 'number' ? String(name) : '';
  } catch {
    return '';
  }
}
