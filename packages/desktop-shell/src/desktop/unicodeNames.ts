import { runTool } from './runTool';

/**
 * What a program needs in its environment that is told the names of files, or tells them. Where no language is set, as in
 * containers, or one that is not installed, it knows no letters beyond ASCII: it says "?" for each, or finds no such file.
 */
export async function unicodeNames(): Promise<NodeJS.ProcessEnv> {
  const charset = await runTool('locale', ['charmap']).catch(() => 'UTF-8');
  return charset.trim() === 'UTF-8' ? {} : { LC_ALL: 'C.UTF-8' };
}
