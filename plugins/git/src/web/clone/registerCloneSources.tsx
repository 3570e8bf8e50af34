import type { QueryClient } from '@tanstack/react-query';
import type { PluginSdk } from '@vorn/kernel';
import { lateView } from '@vorn/ui';
import { BookMarked, Link } from 'lucide-react';
import { gitPlugin, githubRepositoriesObject, repositoryObject } from '../../contracts';
import { WithRepositoryQueries } from '../queries/WithRepositoryQueries';
import { githubCliStatusQuery, githubRepositoriesQuery } from './cloneQueries';

const GitHubCloneSource = lateView(async () => (await import('./GitHubCloneSource')).GitHubCloneSource);
const GitUrlCloneSource = lateView(async () => (await import('./GitUrlCloneSource')).GitUrlCloneSource);

/**
 * New workspaces that begin as a clone. Their views are there before they are chosen: the dialog takes the keyboard for a
 * moment when the button in it goes, and would take it from a field that comes only then.
 */
export function registerCloneSources(sdk: PluginSdk, queries: QueryClient): void {
  sdk.extensions.implement(gitPlugin.workspaceSources['github-repository'], {
    icon: BookMarked,
    Component: WithRepositoryQueries(queries, GitHubCloneSource),
    async prepare() {
      await GitHubCloneSource.preload();
      const repository = sdk.domainObjects.get(repositoryObject);
      const github = sdk.domainObjects.get(githubRepositoriesObject);
      if (!repository || !github) return;
      if ((await queries.fetchQuery(githubCliStatusQuery(repository))) !== 'ready') return;
      await queries.prefetchQuery(githubRepositoriesQuery(github, true));
    },
  });
  sdk.extensions.implement(gitPlugin.workspaceSources['git-url'], {
    icon: Link,
    Component: GitUrlCloneSource,
    prepare: GitUrlCloneSource.preload,
  });
}
