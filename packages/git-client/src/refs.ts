import type { GitEnvironment } from './environment';
import { withSettings } from './guard';
import { readLines } from './lines';
import { refuseOption, type GitRunner } from './runner';

export interface GitBranch {
  name: string;
  upstream: string | null;
  tip: { sha: string };
  ref: string;
}

export interface HeadBranch {
  name: string;
  upstream: string | null;
}

interface InFolder {
  cwd?: string;
}

const exitCodes = (...codes: number[]) => new Set(codes);

/**
 * Makes the format argument and the parser of a list of records whose fields are told apart by zero bytes, so that any
 * value stays whole.
 */
export function createDelimiterParser<Field extends string>(placeholders: Record<Field, string>) {
  const names = Object.keys(placeholders) as Field[];
  const format = `--format=%00${Object.values(placeholders).join('%00')}%00`;
  const parse = (output: string): Record<Field, string>[] => {
    const pieces = output.split('\0').slice(1, -1);
    const records: Record<Field, string>[] = [];
    for (let start = 0; start < pieces.length; start += names.length + 1) {
      if (start > 0 && pieces[start - 1] !== '\n') throw new Error('Expected newline');
      records.push(
        Object.fromEntries(names.map((name, at) => [name, pieces[start + at] ?? ''])) as Record<Field, string>,
      );
    }
    return records;
  };
  return { format, parse };
}

const branchRecords = createDelimiterParser({
  fullName: '%(refname)',
  shortName: '%(refname:lstrip=2)',
  upstreamShortName: '%(upstream:lstrip=2)',
  sha: '%(objectname)',
  symRef: '%(symref)',
});

/** The branches below the prefixes, or null outside a repository. */
export async function getBranches(
  run: GitRunner,
  { cwd, prefixes = ['refs/heads'] }: InFolder & { prefixes?: string[] } = {},
): Promise<GitBranch[] | null> {
  const { gitError, stdout } = await run(['for-each-ref', branchRecords.format, ...prefixes], 'getBranches', {
    cwd,
    expectedErrors: new Set(['NotAGitRepository'] as const),
  });
  if (gitError) return null;
  return branchRecords
    .parse(stdout)
    .filter(({ symRef }) => symRef === '')
    .map(({ fullName, shortName, upstreamShortName, sha }) => ({
      name: shortName,
      upstream: upstreamShortName || null,
      tip: { sha },
      ref: fullName,
    }));
}

/** What a symbolic ref points at, or null when there is none. */
export async function getSymbolicRef(run: GitRunner, ref: string, { cwd }: InFolder = {}): Promise<string | null> {
  const { exitCode, stdout } = await run(['symbolic-ref', '-q', ref], 'getSymbolicRef', {
    cwd,
    successExitCodes: exitCodes(0, 1, 128),
  });
  return exitCode === 0 ? stdout.trim() : null;
}

const HEADS = 'refs/heads/';

/** The branch that is checked out, or null. */
export async function getHeadBranch(run: GitRunner, { cwd }: InFolder = {}): Promise<HeadBranch | null> {
  const ref = await getSymbolicRef(run, 'HEAD', { cwd });
  if (!ref?.startsWith(HEADS)) return null;
  const { stdout } = await run(['for-each-ref', '--format=%(upstream:lstrip=2)', ref], 'getHeadBranch', { cwd });
  return { name: ref.slice(HEADS.length), upstream: stdout.trim() || null };
}

const withoutPrefix = (text: string | null, prefix: string) =>
  text?.startsWith(prefix) && text.length > prefix.length ? text.slice(prefix.length) : null;

/** The branch that a remote calls its main one, as last heard from it. */
export async function getRemoteHead(run: GitRunner, remote: string, { cwd }: InFolder = {}): Promise<string | null> {
  const prefix = `refs/remotes/${remote}/`;
  return withoutPrefix(await getSymbolicRef(run, `${prefix}HEAD`, { cwd }), prefix);
}

export async function getDefaultBranch(run: GitRunner, { cwd }: InFolder = {}): Promise<string | null> {
  const { exitCode, stdout } = await run(['symbolic-ref', 'refs/remotes/origin/HEAD'], 'getDefaultBranch', {
    cwd,
    successExitCodes: exitCodes(0, 1, 128),
  });
  return exitCode === 0 ? withoutPrefix(stdout.trim(), 'refs/remotes/origin/') : null;
}

export async function listRemotes(run: GitRunner, { cwd }: InFolder = {}): Promise<string[]> {
  const { stdout } = await run(['remote'], 'listRemotes', { cwd });
  return readLines(stdout);
}

export async function checkRefFormat(run: GitRunner, name: string, { cwd }: InFolder = {}): Promise<boolean> {
  const { exitCode } = await run(['check-ref-format', '--branch', name], 'checkRefFormat', {
    cwd,
    successExitCodes: exitCodes(0, 1, 128),
  });
  return exitCode === 0;
}

export async function getGlobalConfigValue(run: GitRunner, key: string): Promise<string | null> {
  const { exitCode, stdout } = await run(['config', '-z', '--global', key], 'getGlobalConfigValue', {
    successExitCodes: exitCodes(0, 1),
  });
  return exitCode === 0 ? (stdout.split('\0')[0] ?? '') : null;
}

const MOVE = /.*? (renamed|checkout)(?:: moving from|\s*) (?:refs\/heads\/|\s*)(.*?) to (?:refs\/heads\/|\s*)(.*?)$/i;

/** The branches checked out last, newest first, the present one included. */
export async function getRecentBranches(run: GitRunner, limit: number, { cwd }: InFolder = {}): Promise<string[]> {
  const { exitCode, stdout } = await run(
    ['log', '-g', '--no-abbrev-commit', '--pretty=oneline', 'HEAD', '-n', '2500', '--'],
    'getRecentBranches',
    { cwd, successExitCodes: exitCodes(0, 128) },
  );
  if (exitCode === 128) return [];
  const renamed = new Set<string>();
  const recent = new Set<string>();
  for (const line of stdout.split('\n')) {
    if (recent.size >= limit) break;
    const [, action, from = '', to = ''] = MOVE.exec(line) ?? [];
    if (!action) continue;
    if (action.toLowerCase() === 'renamed') renamed.add(from);
    if (!renamed.has(to)) recent.add(to);
  }
  return [...recent];
}

/** A branch made from a remote one does not track it: "Push" would fail, or land there. */
export async function createBranch(
  run: GitRunner,
  name: string,
  startPoint?: string,
  { cwd }: InFolder = {},
): Promise<void> {
  refuseOption('branch name', name);
  refuseOption('start point', startPoint);
  // By itself git would begin at the name of the open branch, and refuse where a tag has the same one.
  const args = ['branch', '--no-track', name, startPoint || 'HEAD'];
  await run(args, 'createBranch', { cwd, byPerson: true });
}

export async function checkoutBranch(
  run: GitRunner,
  name: string,
  { cwd, track }: InFolder & { track?: boolean } = {},
): Promise<void> {
  refuseOption('branch name', name);
  const args = ['checkout', '--no-overwrite-ignore', ...(track ? ['--track'] : []), name, '--'];
  await run(args, 'checkoutBranch', { cwd, byPerson: true });
}

/** Where a remote keeps its branches here, and nothing else. A refspec that begins with "^" leaves some out. */
const keepsBranchesOf = (remote: string) => (refspec: string) =>
  refspec.startsWith('^') || refspec.includes(`:refs/remotes/${remote}/`);

/** A setting that is off, or not there. */
const NO = /^(false|no|off|0|)$/i;

/**
 * How "git pull" goes forward and overwrites no file that git ignores. It has no option for that, but the merge that it
 * starts takes those of the branch. What the remote has no longer goes from here, too: one of its branches may have the
 * name of a folder now. That is for its branches alone, so tags stay, whatever the settings say. Where the settings have
 * git put uncommitted changes aside for a pull, `puttingAside` is the environment for it.
 */
export async function planPull(
  run: GitRunner,
  { cwd }: InFolder = {},
): Promise<{ args: string[]; env: GitEnvironment; puttingAside?: GitEnvironment }> {
  // Where the settings rebase pulls, git would first want all changes committed, and then nothing goes forward any more.
  const args = ['pull', '--ff-only', '--no-rebase'];
  const branch = await getHeadBranch(run, { cwd });
  if (!branch) return { args, env: {} };
  const read = async (key: string): Promise<string[]> => {
    const { stdout } = await run(['config', '--get-all', key], 'planPull', { cwd, successExitCodes: exitCodes(0, 1) });
    return readLines(stdout);
  };
  const mergeOptions = `branch.${branch.name}.mergeOptions`;
  const [own = ''] = (await read(mergeOptions)).slice(-1);
  const settings: [string, string][] = [[mergeOptions, `${own.trim()} --no-overwrite-ignore`]];
  const [remote = 'origin'] = (await read(`branch.${branch.name}.remote`)).slice(-1);
  const refspecs = await read(`remote.${remote}.fetch`);
  if (refspecs.every(keepsBranchesOf(remote))) {
    args.push('--prune');
    settings.push(['fetch.pruneTags', 'false'], [`remote.${remote}.pruneTags`, 'false']);
  }
  const [rebase = ''] = [...(await read('pull.rebase')), ...(await read(`branch.${branch.name}.rebase`))].slice(-1);
  const [autoStash = ''] = (await read('rebase.autoStash')).slice(-1);
  const putsAside = !NO.test(rebase) && !NO.test(autoStash);
  return {
    args,
    env: withSettings(settings),
    ...(putsAside && { puttingAside: withSettings([...settings, ['merge.autoStash', 'true']]) }),
  };
}

export async function deleteBranch(run: GitRunner, name: string, { cwd }: InFolder = {}): Promise<void> {
  refuseOption('branch name', name);
  await run(['branch', '-D', name], 'deleteBranch', { cwd });
}

export async function renameBranch(
  run: GitRunner,
  oldName: string,
  newName: string,
  { cwd }: InFolder = {},
): Promise<void> {
  refuseOption('branch name', oldName);
  refuseOption('branch name', newName);
  await run(['branch', '-m', oldName, newName], 'renameBranch', { cwd });
}
