/*
 * Registers the three session decorations and the pull request facet. The views are wrapped to
 * give them the window's query client, which their hooks look up in the React context and would
 * throw without; the facet reads domain objects directly and needs no wrapper.
 */
import type { QueryClient } from '@tanstack/react-query';
import type { PluginSdk } from '@vorn/kernel';
import { gitPlugin } from '../../contracts';
import { WithRepositoryQueries } from '../queries/WithRepositoryQueries';
import { createPullRequestFacet } from './createPullRequestFacet';
import { PullRequestBadge, PullRequestDetails, SessionBranchLine } from './sessionDecorations';

/** Branch and pull request, wherever sessions are listed. */
export function registerDecorations(sdk: PluginSdk, queries: QueryClient): void {
  const { branch, 'pull-request': badge, 'pull-request-details': details } = gitPlugin.workSessionDecorations;
  sdk.extensions.implement(badge, WithRepositoryQueries(queries, PullRequestBadge));
  sdk.extensions.implement(branch, WithRepositoryQueries(queries, SessionBranchLine));
  sdk.extensions.implement(details, WithRepositoryQueries(queries, PullRequestDetails));
  sdk.extensions.implement(gitPlugin.workSessionFacets['pull-request'], createPullRequestFacet(sdk));
}
