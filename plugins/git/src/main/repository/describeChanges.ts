import { resolve } from 'node:path';
import { type GitClient, isMaxBufferError, toText } from '@vorn/git-client';
import { KernelError } from '@vorn/kernel';
import { readText } from '@vorn/kernel/files';
import type { PullRequestContext, StagedChanges } from '../../contracts';
import { findRef } from '../shared/branchRefs';
import { findPullRequestTemplate } from '../github/findPullRequestTemplate';
import { findUnderWay } from './underWay';

const SUMMARY_LENGTH = 20_000;
const DIFF_LENGTH = 60_000;

/** Output for a text generator: cut at a length, however much git prints, and with names in every script as they are. */
async function boundedOutput(client: GitClient, cwd: string, args: string[], length: number): Promise<string> {
  const text = await client
    .exec(['-c', 'core.quotePath=false', ...args], args[0] ?? 'git', { cwd, maxBuffer: length * 4 })
    .then(({ stdout }) => stdout)
    .catch((error: unknown) => {
      if (isMaxBufferError(error)) return toText(error.stdout);
      throw error;
    });
  return text.length > length ? `${text.slice(0, length)}\n[truncated]` : text;
}

async function recentCommitSubjects(client: GitClient, cwd: string): Promise<string[]> {
  const args = ['log', '-n', '20', '--no-merges', '--pretty=format:%s'];
  // A new repository has none.
  const successExitCodes = new Set([0, 128]);
  const { stdout } = await client.exec(args, 'recentCommits', { cwd, successExitCodes }).catch(() => ({ stdout: '' }));
  return stdout
    .split('\n')
    .map((line) => line.trim())
    .filter((line) => line !== '');
}

/** The words that a commit brings along which is taken over from elsewhere, and those for a merge without changes. */
async function readMessageUnderWay(client: GitClient, cwd: string, isUnchanged: boolean): Promise<string | undefined> {
  const underWay = await findUnderWay(client, cwd);
  const isMerge = underWay?.operation === 'merge';
  if (!underWay || (isMerge && !isUnchanged)) return undefined;
  const { stdout: path } = await client.exec(['rev-parse', '--git-path', 'MERGE_MSG'], 'findMessage', { cwd });
  const stdin = await readText(resolve(cwd, path.trimEnd()));
  const { stdout: message } = await client.exec(['stripspace', '--strip-comments'], 'readMessage', { cwd, stdin });
  return message.trimEnd() || (isMerge ? 'Merge' : undefined);
}

/** What the message of a commit is written from. */
export async function describeStagedChanges(
  client: GitClient,
  cwd: string,
  places: readonly string[],
): Promise<Omit<StagedChanges, 'leftOut'>> {
  const [statusSummary, diffPatch, subjects] = await Promise.all([
    boundedOutput(client, cwd, ['status', '--porcelain', '--', ...places], SUMMARY_LENGTH),
    boundedOutput(client, cwd, ['diff', '--cached', '--no-ext-diff', '--no-color', '-M'], DIFF_LENGTH),
    recentCommitSubjects(client, cwd),
  ]);
  const message = await readMessageUnderWay(client, cwd, statusSummary === '');
  return { statusSummary, diffPatch, recentCommitSubjects: subjects, ...(message && { message }) };
}

/** What the text of a pull request into the base is written from. */
export async function describePullRequest(
  client: GitClient,
  cwd: string,
  { base, baseInProject }: { base: string; baseInProject: string | undefined },
): Promise<PullRequestContext> {
  if (base.startsWith('-')) throw new KernelError('VALIDATION', `"${base}" is not a valid base branch.`);
  const own = (await findRef(client, cwd, [`refs/remotes/origin/${base}`, `refs/heads/${base}`])) ?? base;
  const ofProject = baseInProject && (await findRef(client, cwd, [baseInProject]));
  // Either may be old: a fork until somebody brings it up to date, what it was forked from until somebody fetches it, and
  // the branch that a clone began with once the project has another.
  const baseRefs = ofProject ? [ofProject, own] : [own];
  const read = (args: string[], length: number) => boundedOutput(client, cwd, args, length);
  // A shallow clone may end before the branch began. Its commits say enough then.
  const successExitCodes = new Set([0, 1]);
  const start = await client.exec(['merge-base', 'HEAD', ...baseRefs], 'findStart', { cwd, successExitCodes });
  const diff = async (args: string[], length: number) =>
    start.exitCode === 0 ? read(['diff', '--no-color', ...args, start.stdout.trim(), 'HEAD'], length) : '';
  const [commitSummary, diffSummary, diffPatch, subjects, pullRequestTemplate] = await Promise.all([
    read(['log', '--format=%h %s', 'HEAD', '--not', ...baseRefs], SUMMARY_LENGTH),
    diff(['--stat'], SUMMARY_LENGTH),
    diff(['--no-ext-diff', '-M'], DIFF_LENGTH),
    recentCommitSubjects(client, cwd),
    findPullRequestTemplate(read, ofProject ?? own),
  ]);
  return { commitSummary, diffSummary, diffPatch, recentCommitSubjects: subjects, pullRequestTemplate };
}
