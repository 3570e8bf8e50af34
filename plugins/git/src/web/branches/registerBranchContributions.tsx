/*
 * Registers three views with the extension points of gitPlugin: the branch label in the composer
 * and two options for a new work session. Each view goes through WithRepositoryQueries with the
 * same QueryClient.
 */
import type { QueryClient } from '@tanstack/react-query';
import type { PluginSdk } from '@vorn/kernel';
import { lateView } from '@vorn/ui';
import { gitPlugin } from '../../contracts';
import { WithRepositoryQueries } from '../queries/WithRepositoryQueries';

const BranchLabel = lateView(async () => (await import('./BranchLabel')).BranchLabel);
const NewSessionBranchOption = lateView(async () => (await import('./NewSessionBranchOption')).NewSessionBranchOption);
const NewSessionInitOption = lateView(async () => (await import('./NewSessionInitOption')).NewSessionInitOption);

/** The branch in the composer's footer and on the New Session page. */
export function registerBranchContributions(sdk: PluginSdk, queries: QueryClient): void {
  // Wrapped once here and not inside Component: a component type created during rendering would
  // make React remount the label on every render.
  const Label = WithRepositoryQueries(queries, BranchLabel);
  sdk.extensions.implement(gitPlugin.composerActions.branch, {
    kind: 'view',
    Component: ({ directory }) => directory && <Label directory={directory} />,
  });
  const { branch, init } = gitPlugin.newWorkSessionOptions;
  sdk.extensions.implement(branch, WithRepositoryQueries(queries, NewSessionBranchOption));
  sdk.extensions.implement(init, WithRepositoryQueries(queries, NewSessionInitOption));
}
