/*
 * Turns the list of repositories and a search text into groups of entries by owner, plus an entry
 * for typed text that could name a repository outside the list.
 */
import type { GitHubRepository } from '../../contracts';

/**
 * Has no slash, so it can't equal an id of the form owner/name.
 */
const TYPED_ENTRY_ID = 'clone:typed-repository';

export type RepositoryEntry = { id: string; repository: GitHubRepository | null };

export interface RepositoryGroup {
  heading: string;
  entries: RepositoryEntry[];
}

const NAME = /^[\w.-]+\/[\w.-]+$/;
const WEB_ADDRESS = /^https?:\/\/\S+\/[\w.-]+\/[\w.-]+\/?$/;
const SSH_ADDRESS = /^git@\S+:\S+$/;

/** The repositories by owner, in the order in which they were pushed to; then what was typed, if it names another. */
export function buildRepositoryEntries(repositories: readonly GitHubRepository[], search: string): RepositoryGroup[] {
  const typed = search.trim();
  const wanted = typed.toLowerCase();
  const groups = new Map<string, RepositoryEntry[]>();
  for (const repository of repositories) {
    if (!repository.nameWithOwner.toLowerCase().includes(wanted)) continue;
    const [owner = ''] = repository.nameWithOwner.split('/');
    // A Map keeps the order of insertion, so owners stand in the order of their first match.
    groups.set(owner, [...(groups.get(owner) ?? []), { id: repository.nameWithOwner, repository }]);
  }
  // An empty search matches every repository but none of the forms. "acme/oth" keeps "acme/other"
  // and adds the typed entry; "Acme/Other" adds none.
  const isOther =
    [NAME, WEB_ADDRESS, SSH_ADDRESS].some((form) => form.test(typed)) &&
    !repositories.some(({ nameWithOwner }) => nameWithOwner.toLowerCase() === wanted);
  return [
    ...Array.from(groups, ([heading, entries]) => ({ heading, entries })),
    ...(isOther ? [{ heading: 'Not in your list', entries: [{ id: TYPED_ENTRY_ID, repository: null }] }] : []),
  ];
}
