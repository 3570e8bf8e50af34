import { defineDomainObject, defineMethod, defineObjectType, noValue } from '@vorn/kernel';
import { z } from 'zod';
import { Directory, DirectoryInput, RefName } from './fields';

/** Whether the GitHub command-line tool can be used. */
export const GitHubCliStatus = z.enum(['ready', 'missing', 'unauthenticated', 'timeout', 'error']);
export type GitHubCliStatus = z.infer<typeof GitHubCliStatus>;

const Text = z.string().min(1);

export const PullRequest = z.object({
  number: z.int().min(1),
  url: z.url(),
  title: Text,
  baseBranch: Text,
  headBranch: Text,
  state: z.enum(['open', 'closed', 'merged']),
  isDraft: z.boolean(),
  closedAt: z.string().nullish(),
  mergedAt: z.string().nullish(),
  headSha: z.string().nullish(),
});
export type PullRequest = z.infer<typeof PullRequest>;

/** What a look-up found for the branch that a folder had checked out. */
export const PullRequestSnapshot = z.object({
  /** `<upstream or branch>|<commit>`: the same until something moves. */
  identity: z.string().nullable(),
  branch: z.string().nullable(),
  /** `<owner>/<name>`, like that of the repository it was forked from. */
  repository: z.string().nullable(),
  parentRepository: z.string().nullable(),
  pullRequest: PullRequest.nullable(),
  /** `unsupported`: there is no branch, or its remote is not on GitHub. */
  githubStatus: z.enum([...GitHubCliStatus.options, 'unsupported']),
});
export type PullRequestSnapshot = z.infer<typeof PullRequestSnapshot>;

export const PullRequestEntry = z.object({
  snapshot: PullRequestSnapshot,
  updatedAt: z.number(),
  /** When this app created the pull request. */
  createdAt: z.number().optional(),
});
export type PullRequestEntry = z.infer<typeof PullRequestEntry>;

export const pullRequestType = defineObjectType({
  id: 'vorn.git/pull-request',
  description: "The pull request of a work session's directory, keyed by the directory.",
});

export const pullRequestsObject = defineDomainObject({
  id: 'vorn.git/pull-requests',
  home: 'main',
  description: "The pull request of each work session's directory, looked up in the background.",
  objectType: pullRequestType,
  state: z.object({
    byDirectory: z.record(z.string(), PullRequestEntry),
    githubStatus: z.object({ status: GitHubCliStatus, checkedAt: z.number() }).nullable(),
  }),
  lookup: (state, directory) => state.byDirectory[directory],
  methods: {
    /** A window tells which directories it shows. */
    setActive: defineMethod(
      z.object({ windowId: z.string().min(1), directories: z.array(Directory).max(64), visible: z.boolean() }),
      noValue,
    ),
    /** `settle` looks again later, because GitHub takes a while to show a change. */
    refresh: defineMethod(DirectoryInput.extend({ settle: z.boolean().optional() }), noValue),
    /** Shows a pull request that was just created before the next look-up finds it. */
    recordCreated: defineMethod(DirectoryInput.extend({ branch: RefName, pullRequest: PullRequest }), noValue),
  },
});
