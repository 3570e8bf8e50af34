import { z } from 'zod';

/** The state of one side of a file, as git's letters name it: `.` stands for unchanged. */
export const StatusLetter = z.enum(['M', 'A', 'D', 'R', 'C', '.', '?', '!', 'U']);
export type StatusLetter = z.infer<typeof StatusLetter>;

/** What each side did to a conflicted file. */
export const ConflictAction = z.enum([
  'added-by-us',
  'deleted-by-us',
  'added-by-them',
  'deleted-by-them',
  'both-deleted',
  'both-added',
  'both-modified',
]);
export type ConflictAction = z.infer<typeof ConflictAction>;

export const SubmoduleStatus = z.object({
  commitChanged: z.boolean(),
  modifiedChanges: z.boolean(),
  untrackedChanges: z.boolean(),
});
export type SubmoduleStatus = z.infer<typeof SubmoduleStatus>;

const submodule = { submoduleStatus: SubmoduleStatus.optional() };

export const ConflictedEntry = z.object({
  kind: z.literal('conflicted'),
  action: ConflictAction,
  us: StatusLetter,
  them: StatusLetter,
  ...submodule,
});
export type ConflictedEntry = z.infer<typeof ConflictedEntry>;

export const FileStatus = z.discriminatedUnion('kind', [
  z.object({ kind: z.enum(['New', 'Modified', 'Deleted', 'Untracked']), ...submodule }),
  z.object({
    kind: z.enum(['Copied', 'Renamed']),
    oldPath: z.string(),
    renameIncludesModifications: z.boolean(),
    ...submodule,
  }),
  z.object({ kind: z.literal('Conflicted'), entry: ConflictedEntry, ...submodule }),
]);
export type FileStatus = z.infer<typeof FileStatus>;

export const WorkingDirectoryFileChange = z.object({
  /** Relative to the top of the working tree. */
  path: z.string(),
  status: FileStatus,
});
export type WorkingDirectoryFileChange = z.infer<typeof WorkingDirectoryFileChange>;

const Count = z.int().min(0);

/** What git has begun and waits to go on with, and how to do that from a terminal. */
export const OperationUnderWay = z.object({
  operation: z.enum(['rebase', 'merge', 'cherry-pick', 'revert', 'am']),
  command: z.string(),
});
export type OperationUnderWay = z.infer<typeof OperationUnderWay>;

export const GitStatus = z.object({
  /** Absent when no branch is checked out. */
  currentBranch: z.string().optional(),
  /** A remote branch such as `origin/main`. */
  currentUpstreamBranch: z.string().optional(),
  /** Absent before the first commit. */
  currentTip: z.string().optional(),
  branchAheadBehind: z.object({ ahead: Count, behind: Count }).optional(),
  exists: z.boolean(),
  workingDirectory: z.object({ files: z.array(WorkingDirectoryFileChange) }),
  doConflictedFilesExist: z.boolean(),
  /** Absent where a commit of the changed files ends it. */
  underWay: OperationUnderWay.optional(),
});
export type GitStatus = z.infer<typeof GitStatus>;

/** What windows show of a status. Of a hundred thousand untracked files they need the number only. */
export const StatusSummary = GitStatus.omit({ workingDirectory: true, doConflictedFilesExist: true }).extend({
  filesChanged: Count,
  /** The paths of the files in conflict. */
  conflicts: z.array(z.string()),
  /** Of these, where a file was deleted that the other side has changed: on the person's branch, or on the other one. */
  deletedOn: z.record(z.string(), z.enum(['here', 'there'])).optional(),
});
export type StatusSummary = z.infer<typeof StatusSummary>;

/** A commit from here never takes the files of `leftOver`. */
export function summarizeStatus(status: GitStatus, leftOver: readonly string[]): StatusSummary {
  const { workingDirectory, doConflictedFilesExist, ...rest } = status;
  const files = workingDirectory.files.filter(({ path }) => !leftOver.includes(path));
  // A rebase puts the person's commits on top of the others, which git calls "ours" then.
  const [us, them] =
    rest.underWay?.operation === 'rebase' ? (['there', 'here'] as const) : (['here', 'there'] as const);
  const conflicts: string[] = [];
  const deletedOn: StatusSummary['deletedOn'] = {};
  for (const { path, status: file } of doConflictedFilesExist ? files : []) {
    if (file.kind !== 'Conflicted') continue;
    conflicts.push(path);
    if (file.entry.action === 'deleted-by-us') deletedOn[path] = us;
    if (file.entry.action === 'deleted-by-them') deletedOn[path] = them;
  }
  return { ...rest, filesChanged: files.length, conflicts, deletedOn };
}

/** What only a terminal can end. */
export function explainUnderWay(status: StatusSummary | null): string | null {
  if (!status?.underWay || status.underWay.operation === 'merge') return null;
  const { operation, command } = status.underWay;
  return `A "git ${operation}" is under way. Run "${command}" in a terminal to go on with it, or "git ${operation} --abort" to give it up.`;
}

/** Why a commit does not take these submodules, and what else can be done. */
export function explainLeftOut(paths: readonly string[]): string {
  const names = paths.join(' ');
  return `Another version of ${names} has come since somebody last changed it here. Run "git submodule update --merge" in a terminal to get that, or "git add ${names}" to commit what is here.`;
}
