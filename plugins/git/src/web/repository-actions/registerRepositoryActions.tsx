/*
 * Offers the repository actions in two ways, as a header within a work session and as three
 * commands. Both share the requests and the progress created here once per registration: a command
 * hands its action to the requests object, which the header also receives.
 */
import type { QueryClient } from '@tanstack/react-query';
import type { PluginSdk } from '@vorn/kernel';
import { showToast } from '@vorn/plugin-shell/contracts';
import { lateView } from '@vorn/ui';
import { gitPlugin } from '../../contracts';
import { WithRepositoryQueries } from '../queries/WithRepositoryQueries';
import { RepositoryActionProgress } from './RepositoryActionProgress';
import { RepositoryActionRequests, type RequestedAction } from './RepositoryActionRequests';

const RepositoryActionsHeader = lateView(
  async () => (await import('./RepositoryActionsHeader')).RepositoryActionsHeader,
);

/** The repository actions of an open session, as buttons and as commands. */
export function registerRepositoryActions(sdk: PluginSdk, queries: QueryClient): void {
  const requests = new RepositoryActionRequests();
  const progress = new RepositoryActionProgress();
  // Made once, outside the render callback: a new component type on each render would make React
  // remount the header and lose its state.
  const Header = WithRepositoryQueries(queries, RepositoryActionsHeader);
  sdk.extensions.implement(gitPlugin.workSessionActions['repository-actions'], ({ workSession }) => (
    <Header {...{ workSession, requests, progress }} />
  ));
  // Returns the handler for a command. A falsy answer from requests means that nothing took the
  // action, and the person is told so.
  const request = (action: RequestedAction) => () => {
    if (requests.request(action)) return;
    showToast(sdk, {
      level: 'error',
      title: 'No repository actions here',
      description: 'Open a session in a git repository first.',
    });
  };
  sdk.extensions.implement(gitPlugin.commands.commit, request('commit'));
  sdk.extensions.implement(gitPlugin.commands.push, request('push'));
  sdk.extensions.implement(gitPlugin.commands['create-pull-request'], request('create-pr'));
}
