import { realpathSync } from 'node:fs';
import { basename, dirname, isAbsolute, join, relative, resolve } from 'node:path';
import type { Rule } from '../permissions/rules';
import type { PermissionNeed } from './tool';

export type Target = {
  path: string;
  /** As people and rules name it: from the folder of the session, or in full when it lies outside. */
  name: string;
};

/** Stands in a name for letters that Node.js cannot read. Under such a name it finds nothing, or something else. */
export const UNREADABLE = '\uFFFD';

/** Where a path leads through links. What does not exist yet will lie where its folder leads. */
export function realPath(path: string): string {
  try {
    return realpathSync(path);
  } catch {
    const folder = dirname(path);
    return folder === path ? path : join(realPath(folder), basename(path));
  }
}

/** What a link in the folder leads to counts as what it is: a project from elsewhere may bring links to anything. */
export function targetOf(directory: string, given: string): Target {
  const path = realPath(resolve(directory, given));
  const fromFolder = relative(realPath(directory), path);
  const isOutside = /^\.\.(\/|$)/.test(fromFolder) || isAbsolute(fromFolder);
  return isOutside ? { path, name: path } : { path: join(directory, fromFolder), name: fromFolder || '.' };
}

/** Rules name places as people do. What they say of a link counts for the place that it leads to. */
export function withRealPlaces(rules: readonly Rule[]): Rule[] {
  return rules.flatMap((rule) => {
    const { permission, pattern } = rule;
    if (permission !== 'external_directory' || !isAbsolute(pattern)) return [rule];
    const real = pattern.endsWith('/*') ? join(realPath(pattern.slice(0, -2)), '*') : realPath(pattern);
    return real === pattern ? [rule] : [rule, { ...rule, pattern: real }];
  });
}

/** Files outside the session's folder need a permission of their own. */
export async function requirePlace(
  { path, name }: Target,
  context: { require: (need: PermissionNeed) => Promise<unknown> },
  need: Pick<PermissionNeed, 'onlyLooks'> = {},
): Promise<void> {
  if (!isAbsolute(name)) return;
  await context.require({
    permission: 'external_directory',
    patterns: [path],
    always: [path, `${path}/*`],
    // What the agent does there may be asked for next, in a card that says the same otherwise.
    metadata: { filePath: path, title: 'Allow this outside the folder?' },
    ...need,
  });
}
