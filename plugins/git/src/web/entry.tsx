/*
 * Wires the renderer side of the plugin together. Registration creates one query client and passes
 * it to the views and contributions that ask about repositories, so they share one cache. Larger
 * views are wrapped in lateView, which imports their code on demand.
 */
import { definePlugin } from '@vorn/kernel';
import { sessionsWindowObject } from '@vorn/plugin-work-sessions/contracts';
import { lateView } from '@vorn/ui';
import { FileDiff } from 'lucide-react';
import { CHANGES_PANE_KIND, gitPlugin, gitWindowObject } from '../contracts';
import { registerBranchContributions } from './branches/registerBranchContributions';
import { registerCloneSources } from './clone/registerCloneSources';
import { registerDecorations } from './decorations/registerDecorations';
import { publishWindowActivity } from './publishWindowActivity';
import { createGitQueryClient } from './queries/gitQueries';
import { WithRepositoryQueries } from './queries/WithRepositoryQueries';
import { registerRepositoryActions } from './repository-actions/registerRepositoryActions';
import { startGitWindow } from './startGitWindow';

const ChangesPane = lateView(async () => (await import('./changes/pane/ChangesPaneRoot')).ChangesPaneRoot);

export const gitRendererPlugin = definePlugin({
  register(sdk) {
    // One client for the whole registration: useObservedBranch reads statuses that other views
    // fetched, which works only in a shared cache.
    const queries = createGitQueryClient();
    sdk.domainObjects.provide(gitWindowObject, (context) => {
      // The cached answers go when the window object is disposed of.
      context.onDispose(() => queries.clear());
      return { initialState: {}, methods: {}, start: () => startGitWindow(context, queries) };
    });

    sdk.extensions.implement(gitPlugin.paneKinds.changes, {
      component: WithRepositoryQueries(queries, ChangesPane),
      icon: FileDiff,
    });
    // Does nothing while the sessions window object isn't provided.
    sdk.extensions.implement(gitPlugin.commands['open-changes'], () =>
      sdk.domainObjects.get(sessionsWindowObject)?.methods.openPane({ kind: CHANGES_PANE_KIND, placement: 'group' }),
    );
    registerBranchContributions(sdk, queries);
    registerRepositoryActions(sdk, queries);
    // Takes no query client, as it works from domain objects alone.
    publishWindowActivity(sdk);
    registerDecorations(sdk, queries);
    registerCloneSources(sdk, queries);
    sdk.extensions.implement(
      gitPlugin.cleanupSections.worktrees,
      lateView(async () => (await import('./cleanup-settings/WorktreeCleanupSection')).WorktreeCleanupSection),
    );
  },
});
