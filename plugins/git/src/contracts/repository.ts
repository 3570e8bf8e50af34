import { defineDomainObject, defineMethod, emptyRecord, noValue } from '@vorn/kernel';
import { z } from 'zod';
import { DirectoryInput, MAX_PATH_LENGTH, RefName } from './fields';
import { GitHubCliStatus, PullRequest, PullRequestSnapshot } from './pullRequests';
import { GitStatus, StatusSummary } from './status';

export const RepositoryKind = z.discriminatedUnion('kind', [
  z.object({ kind: z.literal('bare') }),
  z.object({ kind: z.literal('regular'), topLevelWorkingDirectory: z.string(), gitDir: z.string() }),
  /** There is no such folder, or it is in no repository. */
  z.object({ kind: z.literal('missing') }),
  /** Git does not trust the repository, because another user owns it. */
  z.object({ kind: z.literal('unsafe'), path: z.string() }),
]);
export type RepositoryKind = z.infer<typeof RepositoryKind>;

const BranchKind = z.enum(['local', 'remote']);
type BranchKind = z.infer<typeof BranchKind>;

export const BranchRecord = z.object({
  name: z.string(),
  upstream: z.string().nullable(),
  tip: z.object({ sha: z.string() }),
  /** The full name, such as `refs/heads/main`. */
  ref: z.string(),
  kind: BranchKind,
});
export type BranchRecord = z.infer<typeof BranchRecord>;

export const BranchList = z.object({
  currentBranch: z.string().optional(),
  branches: z.array(BranchRecord),
  /** With its `origin/` prefix where only the remote has it. */
  defaultBranch: z.string().optional(),
  recentBranches: z.array(z.string()),
});
export type BranchList = z.infer<typeof BranchList>;

export const WorktreeRecord = z.object({
  path: z.string(),
  name: z.string(),
  branch: z.string(),
  isMain: z.boolean(),
});
export type WorktreeRecord = z.infer<typeof WorktreeRecord>;

/** What a commit message is written from. */
export const StagedChanges = z.object({
  statusSummary: z.string(),
  diffPatch: z.string(),
  recentCommitSubjects: z.array(z.string()),
  /** Git has one already: for a merge that leaves every file as it was, and for a commit taken over from elsewhere. */
  message: z.string().optional(),
  /** Submodules that stand where an earlier commit had them. */
  leftOut: z.array(z.string()),
});
export type StagedChanges = z.infer<typeof StagedChanges>;

/** What the text of a pull request is written from. */
export const PullRequestContext = z.object({
  /** A line for each commit of the branch. */
  commitSummary: z.string(),
  diffSummary: z.string(),
  diffPatch: z.string(),
  recentCommitSubjects: z.array(z.string()),
  pullRequestTemplate: z.string().nullable(),
});
export type PullRequestContext = z.infer<typeof PullRequestContext>;

const Lines = z.int().min(0);

/** Changed lines against the last commit; untracked files count as added. */
export const WorkingTreeStats = z.object({
  additions: Lines,
  deletions: Lines,
  /** Files that were moved without git being told: a status names each at both places. */
  moves: z.int().min(0),
});
export type WorkingTreeStats = z.infer<typeof WorkingTreeStats>;

const FilePath = z.string().min(1).max(MAX_PATH_LENGTH);

/** An answer about a repository is null for a folder that is in none. */
export const repositoryObject = defineDomainObject({
  id: 'vorn.git/repository',
  home: 'main',
  description: 'Git in workspace folders: status, branches, diffs, commits, pushes and pull requests.',
  state: emptyRecord,
  methods: {
    /** Whether there is a usable git program. */
    available: defineMethod(noValue, z.boolean()),
    status: defineMethod(DirectoryInput, GitStatus.nullable()),
    statusSummary: defineMethod(DirectoryInput, StatusSummary.nullable()),
    branches: defineMethod(DirectoryInput, BranchList.nullable()),
    repositoryType: defineMethod(DirectoryInput, RepositoryKind),
    defaultBranch: defineMethod(DirectoryInput, z.string().nullable()),
    /** Only the worktrees that lie in workspace folders. */
    worktrees: defineMethod(DirectoryInput, z.array(WorktreeRecord).nullable()),
    checkout: defineMethod(
      DirectoryInput.extend({
        branch: RefName,
        create: z.boolean().optional(),
        /** Where a created branch begins. */
        startPoint: RefName.optional(),
        kind: BranchKind.optional(),
      }),
      noValue,
    ),
    init: defineMethod(DirectoryInput, noValue),
    getDiffContents: defineMethod(
      DirectoryInput.extend({ path: FilePath, oldPath: FilePath.optional() }),
      z.object({ oldContents: z.string().nullable(), newContents: z.string().nullable() }),
    ),
    fetch: defineMethod(DirectoryInput, noValue),
    /** Takes a file in conflict as it is now. */
    resolveConflict: defineMethod(DirectoryInput.extend({ path: FilePath }), noValue),
    /** Stages every change. */
    stageChanges: defineMethod(DirectoryInput, StagedChanges),
    commit: defineMethod(DirectoryInput.extend({ message: z.string().trim().min(1).max(10_000) }), noValue),
    push: defineMethod(DirectoryInput, noValue),
    pull: defineMethod(DirectoryInput, noValue),
    /** Ends what stages, commits, pushes or pulls in the folder. */
    stop: defineMethod(DirectoryInput, noValue),
    originUrl: defineMethod(DirectoryInput, z.string().nullable()),
    githubCliStatus: defineMethod(z.object({ force: z.boolean().optional() }), z.object({ status: GitHubCliStatus })),
    /** The pull request of the branch that is checked out. */
    pullRequest: defineMethod(DirectoryInput, PullRequest.nullable()),
    pullRequestSnapshot: defineMethod(DirectoryInput, PullRequestSnapshot),
    pullRequestSnapshots: defineMethod(
      z.object({ directories: z.array(DirectoryInput.shape.directory).max(200) }),
      z.array(z.object({ directory: z.string(), snapshot: PullRequestSnapshot.nullable() })),
    ),
    /** Opens it as a draft. */
    createPullRequest: defineMethod(
      DirectoryInput.extend({
        baseBranch: RefName,
        headBranch: RefName,
        title: z.string().trim().min(1).max(256),
        body: z.string().max(65_536),
      }),
      PullRequest,
    ),
    pullRequestContext: defineMethod(DirectoryInput.extend({ baseBranch: RefName }), PullRequestContext),
    workingTreeStats: defineMethod(DirectoryInput, WorkingTreeStats),
  },
  events: {
    'worktree-branch-renamed': z.object({ directory: z.string(), branch: z.string() }),
  },
});
