/*
 * Turns what `git status` prints in its second porcelain format into a typed picture of a working
 * tree. getStatus runs git and hands the raw bytes to parsePorcelainStatus, which yields header
 * and entry records in git's order. The headers are merged into the branch fields. The entries go
 * through foldEntries, where mapStatusCode looks up the two-letter code in CODES and toFileStatus
 * reduces the result to the kinds that callers see. No state is kept between calls; the table and
 * the patterns are constants, built when the module loads.
 */
import type { GitRunner } from './runner';

/** The state of one side of a file, as git's letters name it. */
export const StatusLetter = {
  Modified: 'M',
  Added: 'A',
  Deleted: 'D',
  Renamed: 'R',
  Copied: 'C',
  Unchanged: '.',
  Untracked: '?',
  Ignored: '!',
  UpdatedButUnmerged: 'U',
} as const;
export type StatusLetter = (typeof StatusLetter)[keyof typeof StatusLetter];

/** What each side did to a conflicted file. */
export const ConflictAction = {
  AddedByUs: 'added-by-us',
  DeletedByUs: 'deleted-by-us',
  AddedByThem: 'added-by-them',
  DeletedByThem: 'deleted-by-them',
  BothDeleted: 'both-deleted',
  BothAdded: 'both-added',
  BothModified: 'both-modified',
} as const;
export type ConflictAction = (typeof ConflictAction)[keyof typeof ConflictAction];

export interface SubmoduleStatus {
  commitChanged: boolean;
  modifiedChanges: boolean;
  untrackedChanges: boolean;
}

interface WithSubmodule {
  submoduleStatus?: SubmoduleStatus;
}

export interface ConflictedEntry extends WithSubmodule {
  kind: 'conflicted';
  action: ConflictAction;
  us: StatusLetter;
  them: StatusLetter;
}

/** What a status code means, before the old path of a rename is known. */
export type EntryStatus =
  | ({
      kind: 'ordinary';
      type: 'added' | 'modified' | 'deleted';
      index?: StatusLetter;
      workingTree?: StatusLetter;
    } & WithSubmodule)
  | ({ kind: 'renamed'; index: StatusLetter; workingTree: StatusLetter; renameOrCopyScore?: number } & WithSubmodule)
  | ({ kind: 'copied'; index: StatusLetter; workingTree: StatusLetter } & WithSubmodule)
  | ({ kind: 'untracked' } & WithSubmodule)
  | ConflictedEntry;

/**
 * Which side changed, index or working tree, is lost here, except for a conflict, which keeps its
 * whole entry. A copy or rename must have its old path, so toFileStatus throws without one.
 */
export type FileStatus =
  | ({ kind: 'New' | 'Modified' | 'Deleted' | 'Untracked' } & WithSubmodule)
  | ({ kind: 'Copied' | 'Renamed'; oldPath: string; renameIncludesModifications: boolean } & WithSubmodule)
  | { kind: 'Conflicted'; entry: ConflictedEntry };
/** @public */
export type FileStatusKind = FileStatus['kind'];

export interface WorkingDirectoryFileChange {
  /** Relative to the top of the working tree. */
  path: string;
  status: FileStatus;
}

export interface GitStatus {
  /** Absent when no branch is checked out. */
  currentBranch?: string;
  /** Absent before the first commit. */
  currentTip?: string;
  currentUpstreamBranch?: string;
  branchAheadBehind?: { ahead: number; behind: number };
  /**
   * getStatus sets this to true in each status it returns; a folder that git will not read gives
   * null in place of the whole object.
   */
  exists: boolean;
  workingDirectory: { files: WorkingDirectoryFileChange[] };
  doConflictedFilesExist: boolean;
}

export interface PorcelainHeader {
  kind: 'header';
  value: string;
}

export interface PorcelainEntry {
  kind: 'entry';
  /**
   * Two letters, the index first and the working tree second, with a dot for an unchanged side:
   * `M.` is a staged change, `.M` one that is not.
   */
  statusCode: string;
  submoduleStatusCode: string;
  path: string;
  oldPath?: string;
  renameOrCopyScore?: number;
}

/**
 * Keyed by the letter of the index, then that of the working tree. Pairs that are not listed, such
 * as `MM`, become an ordinary modification in mapStatusCode. In a conflict the two letters stand
 * for us and them instead: in `UD` they deleted the file, which gives DeletedByThem.
 */
const CODES: Record<string, EntryStatus> = (() => {
  const {
    Modified: M,
    Added: A,
    Deleted: D,
    Renamed: R,
    Copied: C,
    Unchanged: none,
    UpdatedButUnmerged: U,
  } = StatusLetter;
  const ordinary = (type: 'added' | 'modified' | 'deleted', index: StatusLetter, workingTree: StatusLetter) =>
    ({ kind: 'ordinary', type, index, workingTree }) as const;
  const conflict = (action: ConflictAction, us: StatusLetter, them: StatusLetter) =>
    ({ kind: 'conflicted', action, us, them }) as const;
  return {
    '??': { kind: 'untracked' },
    '.M': ordinary('modified', none, M),
    'M.': ordinary('modified', M, none),
    '.A': ordinary('added', none, A),
    'A.': ordinary('added', A, none),
    '.D': ordinary('deleted', none, D),
    'D.': ordinary('deleted', D, none),
    AD: ordinary('added', A, D),
    AM: ordinary('added', A, M),
    'R.': { kind: 'renamed', index: R, workingTree: none },
    '.R': { kind: 'renamed', index: none, workingTree: R },
    RM: { kind: 'renamed', index: R, workingTree: M },
    RD: { kind: 'renamed', index: R, workingTree: D },
    'C.': { kind: 'copied', index: C, workingTree: none },
    '.C': { kind: 'copied', index: none, workingTree: C },
    DD: conflict(ConflictAction.BothDeleted, D, D),
    AU: conflict(ConflictAction.AddedByUs, A, U),
    UD: conflict(ConflictAction.DeletedByThem, U, D),
    UA: conflict(ConflictAction.AddedByThem, U, A),
    DU: conflict(ConflictAction.DeletedByUs, D, U),
    AA: conflict(ConflictAction.BothAdded, A, A),
    UU: conflict(ConflictAction.BothModified, U, U),
  };
})();

/**
 * This group captures, so the submodule code is the second group in each of the three patterns
 * below. The groups of modes and ids do not capture, which keeps the positions that the callers
 * destructure.
 */
const SUBMODULE = String.raw`(N\.\.\.|S[C.][M.][U.])`;
const modes = (count: number) => String.raw`(?:\d+ ){${count}}`;
const ids = (count: number) => `(?:[a-f0-9]+ ){${count}}`;
/**
 * The path is whatever is left, spaces and line breaks included, since `-z` makes git print paths
 * unquoted. `1 .M N... 100644 100644 100644 ab12 ab12 my file.txt` gives `.M`, `N...` and `my
 * file.txt`.
 */
const CHANGED = new RegExp(`^1 ([MADRCUTX?!.]{2}) ${SUBMODULE} ${modes(3)}${ids(2)}([\\s\\S]+)$`);
/**
 * The letter before the score is matched but not captured: `R86` gives `86`. The old path is not
 * in this piece, because with `-z` a zero byte stands between the two paths.
 */
const MOVED = new RegExp(`^2 ([MADRCUTX?!.]{2}) ${SUBMODULE} ${modes(3)}${ids(2)}[RC](\\d+) ([\\s\\S]+)$`);
const UNMERGED = new RegExp(`^u ([DAU]{2}) ${SUBMODULE} ${modes(4)}${ids(3)}([\\s\\S]+)$`);

/**
 * Answers the captured groups in order, without the whole match. A record that does not fit its
 * pattern throws, so one malformed line fails the whole parse instead of leaving a file out.
 */
function matchEntry(pattern: RegExp, piece: string, what: string): string[] {
  const match = pattern.exec(piece);
  if (!match) throw new Error(`Failed to parse status line for ${what} entry: ${piece}`);
  return match.slice(1);
}

/** Reads git's machine-readable status, whose records end with a zero byte. */
export function parsePorcelainStatus(output: Buffer): (PorcelainHeader | PorcelainEntry)[] {
  const records: (PorcelainHeader | PorcelainEntry)[] = [];
  // The last terminator leaves an empty piece at the end. It matches none of the branches below
  // and is passed over, as are records of other kinds.
  const pieces = output.toString('utf8').split('\0');
  for (let index = 0; index < pieces.length; index++) {
    const piece = pieces[index] ?? '';
    if (piece.startsWith('# ') && piece.length > 2) {
      records.push({ kind: 'header', value: piece.slice(2) });
    } else if (piece.startsWith('1')) {
      const [statusCode = '', submoduleStatusCode = '', path = ''] = matchEntry(CHANGED, piece, 'changed');
      records.push({ kind: 'entry', statusCode, submoduleStatusCode, path });
    } else if (piece.startsWith('2')) {
      const [statusCode = '', submoduleStatusCode = '', score, path = ''] = matchEntry(
        MOVED,
        piece,
        'renamed or copied',
      );
      // Moving the index on here keeps the loop from reading the old path as a record of its own.
      // An old path such as `1.txt` would otherwise be taken for a changed entry and throw.
      const oldPath = pieces[++index];
      if (!oldPath) throw new Error('Failed to parse renamed or copied entry, could not parse old path');
      records.push({ kind: 'entry', statusCode, submoduleStatusCode, path, oldPath, renameOrCopyScore: Number(score) });
    } else if (piece.startsWith('u')) {
      const [statusCode = '', submoduleStatusCode = '', path = ''] = matchEntry(UNMERGED, piece, 'unmerged');
      records.push({ kind: 'entry', statusCode, submoduleStatusCode, path });
    } else if (piece.startsWith('?')) {
      // Git prints only `? path` here, so both codes are filled in: `??` is the key in CODES, and
      // `????` does not begin with `S`, so it means no submodule.
      records.push({ kind: 'entry', statusCode: '??', submoduleStatusCode: '????', path: piece.slice(2) });
    }
  }
  return records;
}

/**
 * `SC.U` gives a changed commit and untracked files, but no modified ones. For any code without a
 * leading `S` the property is absent, not undefined, so spreading the result adds nothing.
 */
function submoduleStatusOf(code: string): WithSubmodule {
  if (!code.startsWith('S')) return {};
  return {
    submoduleStatus: {
      commitChanged: code[1] === 'C',
      modifiedChanges: code[2] === 'M',
      untrackedChanges: code[3] === 'U',
    },
  };
}

export function mapStatusCode(
  statusCode: string,
  submoduleStatusCode: string,
  renameOrCopyScore?: number,
): EntryStatus {
  // Object.hasOwn keeps a code from matching something that the table inherits, such as
  // `constructor`. The fallback has no index or workingTree letter.
  const known: EntryStatus = (Object.hasOwn(CODES, statusCode) && CODES[statusCode]) || {
    kind: 'ordinary',
    type: 'modified',
  };
  const score = known.kind === 'renamed' ? { renameOrCopyScore } : {};
  return { ...known, ...score, ...submoduleStatusOf(submoduleStatusCode) };
}

const ORDINARY_KINDS = { added: 'New', modified: 'Modified', deleted: 'Deleted' } as const;

export function toFileStatus(status: EntryStatus, oldPath?: string): FileStatus {
  if (status.kind === 'conflicted') return { kind: 'Conflicted', entry: status };
  const submodule: WithSubmodule = status.submoduleStatus ? { submoduleStatus: status.submoduleStatus } : {};
  if (status.kind === 'ordinary') return { kind: ORDINARY_KINDS[status.type], ...submodule };
  if (status.kind === 'untracked') return { kind: 'Untracked', ...submodule };
  if (!oldPath) throw new Error(`Unknown file status kind '${status.kind}'`);
  if (status.kind === 'copied') return { kind: 'Copied', oldPath, renameIncludesModifications: false, ...submodule };
  // A rename without a score counts as exact. `R.` with 100 is a pure rename; `R.` with 86
  // includes modifications, and so does `RM` with 100, because the file changed again after it was
  // staged.
  const isExact = (status.renameOrCopyScore ?? 100) >= 100;
  const renameIncludesModifications = status.workingTree === StatusLetter.Modified || !isExact;
  return { kind: 'Renamed', oldPath, renameIncludesModifications, ...submodule };
}

type BranchFields = Pick<GitStatus, 'currentBranch' | 'currentTip' | 'currentUpstreamBranch' | 'branchAheadBehind'>;

/**
 * Each header gives at most one field, and an unknown one gives an empty object, so getStatus can
 * merge them all. The texts `(initial)` and `(detached)`, which git prints where there is no
 * commit or branch, leave their field out.
 */
function readHeader(value: string): BranchFields {
  const [, name, rest = ''] = /^branch\.(\w+) (.*)$/s.exec(value) ?? [];
  if (name === 'oid' && /^[a-f0-9]+$/.test(rest)) return { currentTip: rest };
  if (name === 'head' && rest !== '(detached)') return { currentBranch: rest };
  if (name === 'upstream') return { currentUpstreamBranch: rest };
  const [, ahead, behind] = (name === 'ab' && /^\+(\d+) -(\d+)$/.exec(rest)) || [];
  // Both are still strings here, so the `0` in `+0 -0` is truthy and a branch level with its
  // upstream gives two zeros, not an absent field.
  return ahead && behind ? { branchAheadBehind: { ahead: Number(ahead), behind: Number(behind) } } : {};
}

const isConflict = ({ statusCode }: PorcelainEntry) =>
  Object.hasOwn(CODES, statusCode) && CODES[statusCode]?.kind === 'conflicted';

function foldEntries(entries: PorcelainEntry[]): WorkingDirectoryFileChange[] {
  const files = new Map<string, WorkingDirectoryFileChange>();
  for (const { statusCode, submoduleStatusCode, renameOrCopyScore, path, oldPath } of entries) {
    const status = mapStatusCode(statusCode, submoduleStatusCode, renameOrCopyScore);
    // Added to the index and then deleted from disk: nothing is left to show.
    if (statusCode === 'AD') continue;
    // A file taken out of the index but still on disk comes twice, as `D.` and later as `??`. The
    // untracked entry wins. Deleting first matters for the order: setting an existing key of a Map
    // would leave it in its old place.
    if (status.kind === 'untracked') files.delete(path);
    files.set(path, { path, status: toFileStatus(status, oldPath) });
  }
  return [...files.values()];
}

export interface StatusOptions {
  cwd?: string;
  includeUntracked?: boolean;
  /** Whether a submodule counts whose files are changed, although a commit takes only another commit of it. */
  includeSubmoduleFiles?: boolean;
}

/** The state of a working tree, or null outside a repository that git will read. */
export async function getStatus(
  run: GitRunner,
  { cwd, includeUntracked = true, includeSubmoduleFiles = true }: StatusOptions = {},
): Promise<GitStatus | null> {
  const untracked = `--untracked-files=${includeUntracked ? 'all' : 'no'}`;
  const submodules = includeSubmoduleFiles ? [] : ['--ignore-submodules=dirty'];
  // The arguments and the parser belong together: `--branch` brings the headers, `--porcelain=2`
  // the leading characters and `-z` the zero bytes. `--no-optional-locks` keeps a status from
  // locking the index just to refresh it, which could get in the way of another git command.
  const { exitCode, stdout } = await run(
    ['--no-optional-locks', 'status', untracked, ...submodules, '--branch', '--porcelain=2', '-z'],
    'getStatus',
    { cwd, successExitCodes: new Set([0, 128]), encoding: 'buffer' as const },
  );
  // Git ends with 128 on fatal errors, such as a folder that is in no repository. It is accepted
  // above next to 0, so that it is answered with null here.
  if (exitCode === 128) return null;
  const records = parsePorcelainStatus(stdout);
  const entries = records.filter((record) => record.kind === 'entry');
  const headers = records.filter((record) => record.kind === 'header');
  return {
    ...(Object.assign({}, ...headers.map(({ value }) => readHeader(value))) as BranchFields),
    exists: true,
    workingDirectory: { files: foldEntries(entries) },
    doConflictedFilesExist: entries.some(isConflict),
  };
}
