import { dirname, isAbsolute, relative, resolve } from 'node:path';
import type { ToolContext } from './tool';

export type Target = {
  path: string;
  /** As people and rules name it: from the folder of the session, or in full when it lies outside. */
  name: string;
};

export function targetOf(directory: string, given: string): Target {
  const path = resolve(directory, given);
  const fromFolder = relative(directory, path);
  const isOutside = fromFolder.startsWith('..') || isAbsolute(fromFolder);
  return { path, name: isOutside ? path : fromFolder || '.' };
}

/** Files outside the session's folder need a permission of their own. */
export async function requirePlace({ path, name }: Target, context: ToolContext): Promise<void> {
  if (!isAbsolute(name)) return;
  await context.require({
    permission: 'external_directory',
    patterns: [path],
    always: [`${dirname(path)}/*`],
    metadata: { filePath: path },
  });
}

/** The same for a change; one of the agent's own configuration needs the person's word every time. */
export async function requirePlaceToChange(target: Target, context: ToolContext): Promise<void> {
  const { path } = target;
  const isProtected = context.protectedFolders.some((folder) => !relative(folder, path).startsWith('..'));
  if (!isProtected) return requirePlace(target, context);
  await context.require({
    permission: 'edit',
    patterns: [path],
    metadata: { filePath: path, configProtected: true },
    mustAsk: true,
  });
}
