import { defineDomainObject, defineMethod, emptyRecord, noValue } from '@vorn/kernel';
import { Workspace } from '@vorn/plugin-work-sessions/contracts';
import { z } from 'zod';
import { Directory } from './fields';

const Address = z.string().trim().min(1).max(2048);

export const GitHubRepository = z.object({
  nameWithOwner: z.string(),
  name: z.string(),
  description: z.string().nullable(),
  isPrivate: z.boolean(),
  isArchived: z.boolean(),
  url: z.string(),
  pushedAt: z.string().nullable(),
});
export type GitHubRepository = z.infer<typeof GitHubRepository>;

export const GitHubRepositoryList = z.object({
  repositories: z.array(GitHubRepository),
  fetchedAt: z.number(),
  refreshing: z.boolean(),
});
export type GitHubRepositoryList = z.infer<typeof GitHubRepositoryList>;

const GIT_ADDRESS = /^(?:https?|ssh|git):\/\/[^\s/]+\/\S+$/i;
/** `git@host:owner/repository.git` */
const SHORT_SSH_ADDRESS = /^[\w.-]+@[\w.-]+:[^\s/]\S*$/;

/** Whether git can clone from the address, over the network. */
export function isCloneUrl(address: string): boolean {
  const url = address.trim();
  return GIT_ADDRESS.test(url) || SHORT_SSH_ADDRESS.test(url);
}

export const CloneSource = z.discriminatedUnion('kind', [
  /** `<owner>/<name>` or an address on GitHub. */
  z.object({ kind: z.literal('github'), repository: Address }),
  z.object({ kind: z.literal('url'), url: Address }),
]);
export type CloneSource = z.infer<typeof CloneSource>;

export const cloneObject = defineDomainObject({
  id: 'vorn.git/clone',
  home: 'main',
  description: 'Cloning a repository into a new workspace.',
  state: emptyRecord,
  methods: {
    /** The name is also that of the new folder in `parentPath`. */
    cloneWorkspace: defineMethod(
      z.object({
        source: CloneSource,
        name: z.string().trim().min(1).max(255),
        color: z.string().optional(),
        parentPath: Directory,
        /** With it the clone can be cancelled. */
        requestId: z.string().optional(),
      }),
      Workspace,
    ),
    /** Ends the clone and removes its folder. */
    cancel: defineMethod(z.object({ requestId: z.string() }), noValue),
  },
});

export const githubRepositoriesObject = defineDomainObject({
  id: 'vorn.git/github-repositories',
  home: 'main',
  description: 'Repositories the signed-in GitHub CLI user can reach, for cloning.',
  state: emptyRecord,
  methods: {
    list: defineMethod(z.object({ refresh: z.boolean().optional() }), GitHubRepositoryList),
    resolve: defineMethod(z.object({ repository: Address }), GitHubRepository),
  },
  events: {
    /** The list was fetched anew. */
    refreshed: emptyRecord,
  },
});
