import { existsSync } from 'node:fs';
import { join } from 'node:path';
import type { GitClient } from '@vorn/git-client';
import { readText } from '@vorn/kernel/files';
import type { OperationUnderWay } from '../../contracts';

/** What git keeps in its folder while it waits for the person to go on. A rebase may have the others' files too. */
const SIGNS = [
  ['rebase-merge', 'rebase', '--continue'],
  ['rebase-apply/applying', 'am', '--skip'],
  ['rebase-apply', 'rebase', '--continue'],
  ['MERGE_HEAD', 'merge', '--continue'],
  ['CHERRY_PICK_HEAD', 'cherry-pick', '--skip'],
  ['REVERT_HEAD', 'revert', '--skip'],
] as const;

/** The operation that waits, and what goes on with it while no file is changed. */
export async function findUnderWay(client: GitClient, cwd: string): Promise<OperationUnderWay | undefined> {
  const type = await client.repositoryType(cwd);
  if (type.kind !== 'regular') return undefined;
  const sign = SIGNS.find(([file]) => existsSync(join(type.gitDir, file)));
  if (sign) return { operation: sign[1], command: `git ${sign[1]} ${sign[2]}` };
  // Of several commits, some are still to come.
  const todo = await readText(join(type.gitDir, 'sequencer', 'todo'));
  if (todo === '') return undefined;
  const operation = /^p(?:ick)? /m.test(todo) ? 'cherry-pick' : 'revert';
  return { operation, command: `git ${operation} --continue` };
}
