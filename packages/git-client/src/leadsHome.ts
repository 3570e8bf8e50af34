import { realpath } from 'node:fs/promises';
import { homedir } from 'node:os';
import { join, resolve, sep } from 'node:path';
import type { GitRunner } from './runner';

/** Whether a remote is a folder within the person's home. A repository from elsewhere can name any as its own. */
export async function leadsHome(run: GitRunner, remote: string, cwd: string): Promise<boolean> {
  const [{ stdout: address }, top] = await Promise.all([
    run(['ls-remote', '--get-url', '--', remote], 'findAddress', { cwd }),
    run(['rev-parse', '--show-toplevel'], 'findTop', { cwd, successExitCodes: new Set([0, 128]) }),
  ]);
  // Any other address with a colon before its first slash is that of a server.
  if (!address.startsWith('file:') && /^[^/]*:/.test(address)) return false;
  // Git knows more ways to write these than could be followed here.
  if (/^(~|file:.*%)/s.test(address)) return true;
  const path = resolve(top.stdout.replace(/\n$/, '') || cwd, address.replace(/^file:/, '').replace(/\n$/, ''));
  const [place, home] = await Promise.all([path, homedir()].map((each) => realpath(each).catch(() => each)));
  return join(place!, sep).startsWith(join(home!, sep));
}
