import { createHash } from 'node:crypto';
import { lstatSync, mkdirSync, realpathSync, statfsSync } from 'node:fs';
import { tmpdir, userInfo } from 'node:os';
import { join } from 'node:path';

/** The system's numbers for NFS, SMB (three of them), AFS, Ceph and Lustre, and for what a program mounts, as sshfs does. */
const NETWORK_DRIVES = new Set([0x6969, 0x517b, 0xff534d42, 0xfe534d42, 0x5346414f, 0xc36400, 0xbd00bd0, 0x65735546]);

export const isOnNetwork = (folder: string): boolean => NETWORK_DRIVES.has(statfsSync(folder).type);

/**
 * Where the sockets of a folder lie. Many network drives can hold none, and on others one may be another computer's. So
 * those lie on this computer, in a folder of their own that is closed to others.
 */
export function socketFolderOf(folder: string): string {
  if (!isOnNetwork(folder)) return folder;
  const { uid } = userInfo();
  const name = createHash('sha256').update(realpathSync(folder)).digest('hex').slice(0, 16);
  const place = join(process.env.XDG_RUNTIME_DIR || tmpdir(), `vorn-${uid}-${name}`);
  mkdirSync(place, { recursive: true, mode: 0o700 });
  // Among the temporary files anybody can take a name first.
  if (lstatSync(place).uid !== uid) throw new Error(`The folder "${place}" belongs to somebody else.`);
  return place;
}
