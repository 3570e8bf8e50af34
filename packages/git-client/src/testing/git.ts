import { execFileSync } from 'node:child_process';
import { writeFileSync } from 'node:fs';
import { join } from 'node:path';

const SETTINGS = [
  ['user.name', 'Ada'],
  ['user.email', 'ada@example.com'],
  // It would start one more git after each commit, for nothing.
  ['maintenance.auto', 'false'],
].flatMap(([name, value]) => ['-c', `${name}=${value}`]);

/** Runs git in a folder as a person does, and answers what it prints. */
export const git = (folder: string, ...args: string[]): string =>
  execFileSync('git', [...SETTINGS, ...args], {
    cwd: folder,
    encoding: 'utf8',
    stdio: ['ignore', 'pipe', 'pipe'],
  }).trim();

/** Commits everything in the folder, with this file in it. Answers the commit's id. */
export function commit(folder: string, name: string, text = name): string {
  writeFileSync(join(folder, name), text);
  git(folder, 'add', '-A');
  // Git says "[main 1234…]".
  const [, id] = /(\w{40})\]/.exec(git(folder, '-c', 'core.abbrev=40', 'commit', '-m', name))!;
  return id!;
}
