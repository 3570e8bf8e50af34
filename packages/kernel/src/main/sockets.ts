import { createHash } from 'node:crypto';
import { lstatSync, mkdirSync, readlinkSync, realpathSync, rmSync, statfsSync, symlinkSync } from 'node:fs';
import { hostname, tmpdir, userInfo } from 'node:os';
import { basename, join } from 'node:path';

/** The system's numbers for NFS, SMB (three of them), AFS, Ceph and Lustre, and for what a program mounts, as sshfs does. */
const NETWORK_DRIVES = new Set([0x6969, 0x517b, 0xff534d42, 0xfe534d42, 0x5346414f, 0xc36400, 0xbd00bd0, 0x65735546]);

export const isOnNetwork = (folder: string): boolean => NETWORK_DRIVES.has(statfsSync(folder).type);

/**
 * Where the sockets of a folder lie. Many network drives can hold none, and on others one may be another computer's. So
 * those lie on this computer, in a folder of their own that is closed to others. A link leads there: a terminal or a remote
 * login may name another place for such folders than the desktop, and whoever starts there looks for the same sockets.
 */
export function socketFolderOf(folder: string): string {
  if (!isOnNetwork(folder)) return folder;
  const { uid } = userInfo();
  const link = join(folder, 'sockets');
  const isOwn = (place: string) => lstatSync(place, { throwIfNoEntry: false })?.uid === uid;
  const digest = createHash('sha256')
    .update(`${hostname()}:${realpathSync(folder)}`)
    .digest('hex');
  const name = `vorn-${uid}-${digest.slice(0, 16)}`;
  const known = lstatSync(link, { throwIfNoEntry: false }) && readlinkSync(link);
  // A copy of the folder has the link of the first one.
  if (known && basename(known) === name && isOwn(known)) return known;
  const place = join(process.env.XDG_RUNTIME_DIR || tmpdir(), name);
  mkdirSync(place, { recursive: true, mode: 0o700 });
  // Among the temporary files anybody can take a name first.
  if (!isOwn(place)) throw new Error(`The folder "${place}" belongs to somebody else.`);
  rmSync(link, { force: true });
  try {
    symlinkSync(place, link);
  } catch (error) {
    // Of two starts at once the other was quicker.
    if ((error as NodeJS.ErrnoException).code !== 'EEXIST') throw error;
  }
  return place;
}
