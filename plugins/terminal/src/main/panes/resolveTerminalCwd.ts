/*
 * Turns the folder a page asks for into the one its shell starts in, or throws a `KernelError`. No
 * folder means the home folder, which needs no authorization. Any other is resolved to its real
 * path and then put to the workspaces object, which is looked up at each call because it may not
 * be there yet.
 */
import { realpath } from 'node:fs/promises';
import { homedir } from 'node:os';
import { type DomainObjectHandle, KernelError } from '@vorn/kernel';
import type { workspacesObject } from '@vorn/plugin-work-sessions/contracts';

type Workspaces = DomainObjectHandle<typeof workspacesObject>;

/** Terminals run in the folders of sessions, or in the home folder. A window may name any other, and gets none. */
export function createTerminalCwdResolver(
  workspaces: () => Workspaces | null,
  homeFolder: () => string = homedir,
): (cwd: string | undefined) => Promise<string> {
  return async (cwd) => {
    if (cwd === undefined) return realPath(homeFolder(), 'The user home directory does not exist.');
    const known = workspaces();
    if (!known) throw new KernelError('UNAVAILABLE', "Workspaces aren't available.");
    const path = await realPath(cwd, 'The terminal workspace does not exist.');
    // The resolved path is what gets checked: a symbolic link counts as the folder it points to,
    // not the one it lies in.
    const authorization = await known.methods.authorize({ path, rule: 'primary' });
    if (!authorization.allowed) {
      throw new KernelError('VALIDATION', 'Terminal cwd is not a registered primary workspace.');
    }
    // The path that the workspaces object gives back goes before our own.
    return authorization.path ?? path;
  };
}

async function realPath(path: string, otherwise: string): Promise<string> {
  try {
    return await realpath(path);
  } catch (cause) {
    throw new KernelError('VALIDATION', otherwise, { cause });
  }
}
