/*
 * Has a path authorized as lying inside a workspace, checks that it exists, and passes it to the
 * system's file manager through the kernel's OS object.
 */
import { access } from 'node:fs/promises';
import { basename, dirname, join, resolve } from 'node:path';
import { KernelError, kernelOsObject, type PluginSdk, requireObject } from '@vorn/kernel';
import type { PathAuthorization } from '../../contracts';

type Authorize = (path: string, rule: 'inside') => Promise<PathAuthorization>;

/** Shows a file of a workspace in the system's file manager. */
export async function revealInWorkspace(
  { domainObjects }: Pick<PluginSdk, 'domainObjects'>,
  path: string,
  authorize: Authorize,
): Promise<{ revealed: true }> {
  const { allowed, path: real } = await authorize(path, 'inside');
  if (!allowed || real === undefined) throw new KernelError('VALIDATION', "That file isn't in a workspace folder.");
  try {
    // Both the path as it was given and the one that was authorized must exist; if either can't be
    // reached, the file counts as not found.
    await Promise.all([access(resolve(path)), access(real)]);
  } catch {
    throw new KernelError('NOT_FOUND', 'File not found.');
  }
  // A link is shown itself, not what it points at.
  const parent = await authorize(dirname(path), 'inside');
  // Resolves only the parent and appends the name, so the last segment stays a link. If
  // /w/link.txt points to /w/docs/a.txt and the parent is authorized as /w, /w/link.txt is shown.
  // When the parent itself isn't allowed, the authorized file is shown instead.
  const item = parent.allowed && parent.path !== undefined ? join(parent.path, basename(path)) : real;
  const os = requireObject(domainObjects, kernelOsObject, 'Revealing files is unavailable.');
  await os.methods.showItemInFolder({ path: item });
  return { revealed: true };
}
