/** The git failures that are recognised. The order counts: a kind's number is what log entries name. */
export const GIT_ERROR_KINDS = [
  'BadConfigValue',
  'SSHAuthenticationFailed',
  'SSHPermissionDenied',
  'HTTPSAuthenticationFailed',
  'RemoteDisconnection',
  'HostDown',
  'RebaseConflicts',
  'MergeConflicts',
  'HTTPSRepositoryNotFound',
  'SSHRepositoryNotFound',
  'PushNotFastForward',
  'BranchDeletionFailed',
  'DefaultBranchDeletionFailed',
  'RevertConflicts',
  'EmptyRebasePatch',
  'NoMatchingRemoteBranch',
  'NoExistingRemoteBranch',
  'NothingToCommit',
  'NoSubmoduleMapping',
  'SubmoduleRepositoryDoesNotExist',
  'InvalidSubmoduleSHA',
  'LocalPermissionDenied',
  'InvalidMerge',
  'InvalidRebase',
  'NonFastForwardMergeIntoEmptyHead',
  'PatchDoesNotApply',
  'BranchAlreadyExists',
  'BadRevision',
  'NotAGitRepository',
  'CannotMergeUnrelatedHistories',
  'LFSAttributeDoesNotMatch',
  'BranchRenameFailed',
  'PathDoesNotExist',
  'InvalidObjectName',
  'OutsideRepository',
  'LockFileAlreadyExists',
  'NoMergeToAbort',
  'LocalChangesOverwritten',
  'UnresolvedConflicts',
  'GPGFailedToSignData',
  'ConflictModifyDeletedInBranch',
  'ConfigLockFileAlreadyExists',
  'RemoteAlreadyExists',
  'TagAlreadyExists',
  'MergeWithLocalChanges',
  'RebaseWithLocalChanges',
  'MergeCommitNoMainlineOption',
  'UnsafeDirectory',
  'PathExistsButNotInRef',
  'XcodeLicenseNotAgreed',
  'XcodeCommandLineToolsMissing',
  'BranchAlreadyCheckedOut',
  'PullNotFastForward',
] as const;
/**
 * A union of the literal strings above, which `as const` keeps from widening to `string`. Both
 * tables below are checked against it, so a misspelled kind does not compile. A new kind without a
 * pattern or a sentence does compile: it is then never found, or described as null. Add it at the
 * end, because an insertion in the middle would shift the number of each kind after it.
 */
export type GitErrorKind = (typeof GIT_ERROR_KINDS)[number];

/** Searched from the top; the first pattern that matches decides, so a special case stands before its general one. */
const PATTERNS: [kind: GitErrorKind, pattern: RegExp][] = [
  ['BadConfigValue', /fatal: bad (?:numeric|boolean) config value '(.+)' for '(.+)'/],
  ['HTTPSAuthenticationFailed', /fatal: Authentication failed for 'https?:\/\//],
  ['SSHAuthenticationFailed', /fatal: Authentication failed/],
  ['SSHPermissionDenied', /fatal: Could not read from remote repository./],
  ['HTTPSAuthenticationFailed', /The requested URL returned error: 403/],
  ['RemoteDisconnection', /fatal: [Tt]he remote end hung up unexpectedly/],
  ['HostDown', /fatal: unable to access '(.+)': Failed to connect to (.+): Host is down/],
  ['HostDown', /Cloning into '(.+)'...\nfatal: unable to access '(.+)': Could not resolve host: (.+)/],
  ['RebaseConflicts', /Resolve all conflicts manually, mark them as resolved with/],
  ['MergeConflicts', /(Merge conflict|Automatic merge failed; fix conflicts and then commit the result)/],
  ['HTTPSRepositoryNotFound', /fatal: repository '(.+)' not found/],
  ['SSHRepositoryNotFound', /ERROR: Repository not found/],
  ['PushNotFastForward', /\((non-fast-forward|fetch first)\)\nerror: failed to push some refs to '.*'/],
  ['BranchDeletionFailed', /error: unable to delete '(.+)': remote ref does not exist/],
  ['DefaultBranchDeletionFailed', /\[remote rejected\] (.+) \(deletion of the current branch prohibited\)/],
  [
    'RevertConflicts',
    /error: could not revert .*\nhint: after resolving the conflicts, mark the corrected paths\nhint: with 'git add <paths>' or 'git rm <paths>'\nhint: and commit the result with 'git commit'/,
  ],
  [
    'EmptyRebasePatch',
    /Applying: .*\nNo changes - did you forget to use 'git add'\?\nIf there is nothing left to stage, chances are that something else\n.*/,
  ],
  [
    'NoMatchingRemoteBranch',
    /There are no candidates for (rebasing|merging) among the refs that you just fetched.\nGenerally this means that you provided a wildcard refspec which had no\nmatches on the remote end./,
  ],
  [
    'NoExistingRemoteBranch',
    /Your configuration specifies to merge with the ref '(.+)'\nfrom the remote, but no such ref was fetched./,
  ],
  ['NothingToCommit', /nothing to commit/],
  ['NoSubmoduleMapping', /[Nn]o submodule mapping found in .gitmodules for path '(.+)'/],
  [
    'SubmoduleRepositoryDoesNotExist',
    /fatal: repository '(.+)' does not exist\nfatal: clone of '.+' into submodule path '(.+)' failed/,
  ],
  [
    'InvalidSubmoduleSHA',
    /Fetched in submodule path '(.+)', but it did not contain (.+). Direct fetching of that commit failed./,
  ],
  ['LocalPermissionDenied', /fatal: could not create work tree dir '(.+)'.*: Permission denied/],
  ['InvalidMerge', /merge: (.+) - not something we can merge/],
  ['InvalidRebase', /invalid upstream (.+)/],
  ['NonFastForwardMergeIntoEmptyHead', /fatal: Non-fast-forward commit does not make sense into an empty head/],
  ['PatchDoesNotApply', /error: (.+): (patch does not apply|already exists in working directory)/],
  ['BranchAlreadyExists', /fatal: [Aa] branch named '(.+)' already exists.?/],
  ['BadRevision', /fatal: bad revision '(.*)'/],
  ['NotAGitRepository', /fatal: [Nn]ot a git repository \(or any of the parent directories\): (.*)/],
  // The wording where the search for a repository ended at the edge of a mount.
  ['NotAGitRepository', /fatal: [Nn]ot a git repository \(or any parent up to mount point (.*)\)/],
  ['CannotMergeUnrelatedHistories', /fatal: refusing to merge unrelated histories/],
  ['LFSAttributeDoesNotMatch', /The .+ attribute should be .+ but is .+/],
  ['BranchRenameFailed', /fatal: Branch rename failed/],
  ['PathDoesNotExist', /fatal: path '(.+)' does not exist .+/],
  ['InvalidObjectName', /fatal: invalid object name '(.+)'./],
  ['OutsideRepository', /fatal: .+: '(.+)' is outside repository/],
  ['LockFileAlreadyExists', /Another git process seems to be running in this repository, e.g./],
  ['NoMergeToAbort', /fatal: There is no merge to abort/],
  [
    'LocalChangesOverwritten',
    /error: (?:Your local changes to the following files would be overwritten by checkout|The following untracked working tree files would be (?:overwritten|removed) by \w+|Updating the following directories would lose untracked files in them):/,
  ],
  [
    'UnresolvedConflicts',
    /You must edit all merge conflicts and then\nmark them as resolved using git add|fatal: Exiting because of an unresolved conflict/,
  ],
  ['GPGFailedToSignData', /error: gpg failed to sign the data/],
  ['ConflictModifyDeletedInBranch', /CONFLICT \(modify\/delete\): (.+) deleted in (.+) and modified in (.+)/],
  ['ConfigLockFileAlreadyExists', /error: could not lock config file (.+): File exists/],
  ['RemoteAlreadyExists', /error: remote (.+) already exists./],
  ['TagAlreadyExists', /fatal: tag '(.+)' already exists/],
  ['MergeWithLocalChanges', /error: Your local changes to the following files would be overwritten by merge:\n/],
  [
    'RebaseWithLocalChanges',
    /error: cannot (pull with rebase|rebase): You have unstaged changes\.\n\s*error: [Pp]lease commit or stash them\./,
  ],
  ['MergeCommitNoMainlineOption', /error: commit (.+) is a merge but no -m option was given/],
  ['UnsafeDirectory', /fatal: detected dubious ownership in repository at (.+)/],
  ['PathExistsButNotInRef', /fatal: path '(.+)' exists on disk, but not in '(.+)'/],
  ['XcodeLicenseNotAgreed', /You have not agreed to the Xcode license agreements/],
  ['XcodeLicenseNotAgreed', /Agreeing to the Xcode\/iOS license requires admin privileges/],
  ['XcodeCommandLineToolsMissing', /xcode-select: note: No developer tools were found/],
  ['BranchAlreadyCheckedOut', /fatal: '(.+)' is already (?:checked out|used by worktree) at '(.+)'/],
  ['PullNotFastForward', /fatal: Not possible to fast-forward, aborting/],
];

/** What a person reads. A kind without a sentence is shown in git's own words. */
const DESCRIPTIONS: Partial<Record<GitErrorKind, string>> = {
  SSHAuthenticationFailed:
    'Authentication failed. You may not have permission to access this repository, or your credentials may have expired.',
  SSHPermissionDenied:
    'Authentication failed. You may not have permission to access this repository, or your credentials may have expired.',
  HTTPSAuthenticationFailed:
    'Authentication failed. You may not have permission to access this repository, or your credentials may have expired.',
  RemoteDisconnection: 'The remote disconnected. Check your Internet connection and try again.',
  HostDown: 'The host is down. Check your Internet connection and try again.',
  RebaseConflicts: 'We found some conflicts while trying to rebase. Please resolve the conflicts before continuing.',
  MergeConflicts: 'We found some conflicts while trying to merge. Please resolve the conflicts and commit the changes.',
  HTTPSRepositoryNotFound:
    'The repository does not seem to exist anymore. You may not have access, or it may have been deleted or renamed.',
  SSHRepositoryNotFound:
    'The repository does not seem to exist anymore. You may not have access, or it may have been deleted or renamed.',
  PushNotFastForward: 'The repository has been updated since you last pulled. Try pulling before pushing.',
  BranchDeletionFailed: 'Could not delete the branch. It was probably already deleted.',
  DefaultBranchDeletionFailed: "The branch is the repository's default branch and cannot be deleted.",
  RevertConflicts: 'To finish reverting, please merge and commit the changes.',
  EmptyRebasePatch: 'There aren’t any changes left to apply.',
  NoMatchingRemoteBranch: 'There aren’t any remote branches that match the current branch.',
  NoExistingRemoteBranch: 'The remote branch does not exist.',
  NothingToCommit: 'There are no changes to commit.',
  NoSubmoduleMapping:
    'A submodule was removed from .gitmodules, but the folder still exists in the repository. Delete the folder, commit the change, then try again.',
  SubmoduleRepositoryDoesNotExist: 'A submodule points to a location which does not exist.',
  InvalidSubmoduleSHA: 'A submodule points to a commit which does not exist.',
  LocalPermissionDenied: 'Permission denied.',
  InvalidMerge: 'This is not something we can merge.',
  InvalidRebase: 'This is not something we can rebase.',
  NonFastForwardMergeIntoEmptyHead:
    'The merge you attempted is not a fast-forward, so it cannot be performed on an empty branch.',
  PatchDoesNotApply: 'The requested changes conflict with one or more files in the repository.',
  BranchAlreadyExists: 'A branch with that name already exists.',
  BadRevision: 'Bad revision.',
  NotAGitRepository: 'This is not a git repository.',
  CannotMergeUnrelatedHistories: 'Unable to merge unrelated histories in this repository.',
  LFSAttributeDoesNotMatch: 'Git LFS attribute found in global Git configuration does not match expected value.',
  BranchRenameFailed: 'The branch could not be renamed.',
  PathDoesNotExist: 'The path does not exist on disk.',
  InvalidObjectName: 'The object was not found in the Git repository.',
  OutsideRepository: 'This path is not a valid path inside the repository.',
  LockFileAlreadyExists: 'A lock file already exists in the repository, which blocks this operation from completing.',
  NoMergeToAbort: 'There is no merge in progress, so there is nothing to abort.',
  LocalChangesOverwritten:
    'Unable to switch branches as there are working directory changes which would be overwritten. Please commit or stash your changes.',
  UnresolvedConflicts: 'There are unresolved conflicts in the working directory.',
  TagAlreadyExists: 'A tag with that name already exists',
  XcodeLicenseNotAgreed:
    "Git is blocked until you agree to the Xcode license. Open a terminal and run 'sudo xcodebuild -license accept', then try again.",
  XcodeCommandLineToolsMissing:
    "Git needs the Xcode Command Line Tools. Install them from the macOS prompt or run 'xcode-select --install' in a terminal, then try again.",
  BranchAlreadyCheckedOut: 'This branch is already checked out in another worktree.',
  PullNotFastForward:
    'This branch has changed both here and on the remote. Rebase or merge it first: the agent can do that for you.',
};

/**
 * Tests the patterns one after another against the whole text and returns the kind of the first
 * hit, or null when nothing matches, as with an empty text. `fatal: Authentication failed for` an
 * https URL fits the second and the third pattern; the second is tried first, so the result is
 * `HTTPSAuthenticationFailed`. A pattern may match anywhere in the text, and letter case counts.
 */
export function parseGitError(text: string): GitErrorKind | null {
  // The patterns carry no `g` flag, and must not: `test` on a global regex remembers where it
  // stopped, so the same text could match in one call and miss in the next.
  return PATTERNS.find(([, pattern]) => pattern.test(text))?.[0] ?? null;
}

/** Git ends these with the same words as a refused key; what ssh or the host said before tells them apart. */
const UNREACHABLE_OVER_SSH: [kind: GitErrorKind, pattern: RegExp][] = [
  ['HostDown', /^ssh: (?:Could not resolve hostname|connect to host) /m],
  ['SSHRepositoryNotFound', /^fatal: '.+' does not appear to be a git repository|^ERROR: Repository not found/m],
];

/**
 * Matches a heading line about untracked files and captures the tab-indented lines below it. The
 * capture ends at the first line without a leading tab, so advice that follows the list stays out,
 * and a name needs its closing newline to count. `matchAll` throws without the `g` flag, which
 * also lets a text with several lists give up all of them. It works on a copy of the regex, so
 * this shared constant keeps no position between calls.
 */
const UNTRACKED = /(?:untracked working tree files|directories would lose untracked files)[^\n]*:\n((?:\t[^\n]*\n)+)/g;
/**
 * Bounds the length of the sentence; names past this number are only counted.
 */
const MOST_NAMED = 5;

/** The files in the place of those of another commit. They are on no list of changes, so they are named. */
function describeUntracked(stderrText: string): string | undefined {
  // Each match yields its captured block, which is split into names at tabs and newlines, so a
  // name with spaces stays whole: `\ta b.txt\n\tc.txt\n` gives `a b.txt` and `c.txt`. Names from
  // several lists end up in one array, in the order of the text.
  const names = [...stderrText.matchAll(UNTRACKED)].flatMap(([, list = '']) => list.match(/[^\t\n]+/g) ?? []);
  // Undefined, not an empty string, because the caller falls back with `??`, which would keep an
  // empty string as the message.
  if (names.length === 0) return undefined;
  // With 7 names the first 5 are quoted and ` and 2 more` follows; with exactly 5 nothing is
  // added.
  const more = names.length > MOST_NAMED ? ` and ${names.length - MOST_NAMED} more` : '';
  const named = names.slice(0, MOST_NAMED).map((name) => `"${name}"`);
  // One name reads `"a.txt" is in the way. Git has no copy of it`; two or more take the plural
  // words.
  const [are, them] = names.length === 1 ? ['is', 'it'] : ['are', 'them'];
  return `${named.join(', ')}${more} ${are} in the way. Git has no copy of ${them}, so move ${them} elsewhere and try again.`;
}

/** The sentence for a recognised failure, or null for one that is shown in git's own words. */
export function describeGitError(kind: GitErrorKind, stderrText: string): string | null {
  // The closing words that led to this kind also end the output when the host was not reached or
  // the repository is missing, so the text is read again for the line that tells why. Only the
  // sentence changes: the kind that `parseGitError` returned stays `SSHPermissionDenied`.
  if (kind === 'SSHPermissionDenied') {
    // No match gives an empty array, so `cause` takes its default, the original kind. `ssh: Could
    // not resolve hostname` gives `HostDown`, whereas `Permission denied (publickey)` matches
    // neither pattern and keeps the authentication sentence. The `m` flag on those patterns lets
    // `^` match at the start of a later line, since the telling line need not be the first.
    const [cause = kind] = UNREACHABLE_OVER_SSH.find(([, pattern]) => pattern.test(stderrText)) ?? [];
    return DESCRIPTIONS[cause] ?? null;
  }
  // This kind covers two situations. When the text lists untracked files, they are named; when it
  // speaks of local changes to tracked files, `describeUntracked` finds no list and the fixed
  // sentence is used.
  if (kind === 'LocalChangesOverwritten') return describeUntracked(stderrText) ?? DESCRIPTIONS[kind] ?? null;
  // `BadConfigValue` has no entry in the table, because its sentence is built from the text below.
  // For other kinds without an entry, such as `GPGFailedToSignData`, undefined becomes null here.
  // `GitError` relies on that null: only then can git's own output become its message.
  if (kind !== 'BadConfigValue') return DESCRIPTIONS[kind] ?? null;
  const info = badConfigValueInfo(stderrText);
  // Reached when the text does not hold the message that the kind stands for, for instance when
  // the kind was determined from another text. Pass the same text to both functions.
  if (!info) return 'Unsupported git configuration value.';
  return `Unsupported value '${info.value}' for git config key '${info.key}'`;
}

/**
 * Pulls the rejected value and its key out of git's message, or gives null if the message is not
 * there. `fatal: bad numeric config value 'x' for 'core.bigFileThreshold'` gives key
 * `core.bigFileThreshold` and value `x`.
 */
export function badConfigValueInfo(stderrText: string): { key: string; value: string } | null {
  // Reuses the pattern that recognises this kind, so recognising and reading cannot drift apart.
  // `find` takes the first entry of the kind: its two capture groups must stay, and a second
  // pattern for the same kind would not be tried here.
  const pattern = PATTERNS.find(([kind]) => kind === 'BadConfigValue')?.[1];
  // Git names the value before the key, so the groups come in that order; the whole match, which
  // is the first element, is skipped. Without a match `exec` gives null, and the empty array
  // leaves both undefined.
  const [, value, key] = pattern?.exec(stderrText) ?? [];
  return value && key ? { key, value } : null;
}
