import { execFile } from 'node:child_process';
import { copyFile } from 'node:fs/promises';
import { win32 } from 'node:path';
import { promisify } from 'node:util';

const UNINSTALL_KEY = 'HKCU\\Software\\Microsoft\\Windows\\CurrentVersion\\Uninstall';

/** What the Windows installer starts the program with. It expects it to do its part and to end. */
const EVENTS = ['--squirrel-install', '--squirrel-updated', '--squirrel-uninstall', '--squirrel-obsolete'];

export const isInstallerEvent = (argument: string | undefined): boolean => EVENTS.includes(argument ?? '');

export interface Installation {
  executable: string;
  resourcesFolder: string;
  /** The name of the program's entry in the list of installed programs. */
  squirrelName: string;
}

const runQuietly = async (program: string, args: string[]) => {
  await promisify(execFile)(program, args, { windowsHide: true });
};

/** Gives the program its icon in the list of installed programs, after it was installed or updated. Never fails. */
export async function handleInstallerEvent(
  event: string | undefined,
  { executable, resourcesFolder, squirrelName }: Installation,
  { copy = copyFile, run = runQuietly } = {},
): Promise<void> {
  if (event !== '--squirrel-install' && event !== '--squirrel-updated') return;
  // Each version has a folder of its own, which goes with it; the icon lies beside them.
  const icon = win32.join(win32.dirname(executable), '..', 'app.ico');
  const value = ['/v', 'DisplayIcon', '/t', 'REG_SZ', '/d', icon, '/f'];
  try {
    await copy(win32.join(resourcesFolder, 'icon.ico'), icon);
    await run('reg.exe', ['add', `${UNINSTALL_KEY}\\${squirrelName}`, ...value]);
  } catch {
    // The program works without its icon there.
  }
}
