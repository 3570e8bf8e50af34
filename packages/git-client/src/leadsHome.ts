import { execFile } from 'node:child_process';
import { realpath } from 'node:fs/promises';
import { homedir } from 'node:os';
import { join, sep } from 'node:path';
import { promisify } from 'node:util';
import type { GitRunner } from './runner';

/** What git takes for a repository of this name. */
const ENDINGS = ['', '/.git', '.git', '.git/.git'];

/** Where such a path leads for a program that runs in this folder: links within `/proc` lead each one elsewhere. */
async function follow(path: string, cwd: string): Promise<string[]> {
  const args = ['--canonicalize-existing', '--zero', '--', ...ENDINGS.map((ending) => path + ending)];
  // It fails for each that is missing, and answers the others all the same.
  const answer = promisify(execFile)('realpath', args, { cwd }).catch((failure: { stdout?: string }) => failure);
  return (await answer).stdout?.split('\0').filter(Boolean) ?? [];
}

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
  const path = address.replace(/^file:/, '').replace(/\/*\n$/, '');
  const places = await follow(path, top.stdout.replace(/\n$/, '') || cwd);
  const home = join(await realpath(homedir()).catch(homedir), sep);
  // So may be what cannot be followed.
  return places.length === 0 || places.some((place) => join(place, sep).startsWith(home));
}
