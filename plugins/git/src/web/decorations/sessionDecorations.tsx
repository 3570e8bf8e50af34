/*
 * Shows branch and pull request beside a session. Each view first resolves the session to a folder
 * and then looks up what is known about it: the pull request views through
 * useDirectoryPullRequest, the branch line through its own queries with stored values to fall back
 * on. A view with nothing to show renders null.
 */
import { useQuery } from '@tanstack/react-query';
import { useDomainObject, useDomainState, useSdk } from '@vorn/kernel/react';
import {
  type WorkSession,
  type WorkSessionDecorationProps,
  workspacesObject,
} from '@vorn/plugin-work-sessions/contracts';
import { ExternalLink, mergeClasses } from '@vorn/ui';
import { ExternalLink as ExternalIcon, GitBranch, GitPullRequest } from 'lucide-react';
import { type PullRequest, pullRequestsObject, repositoryObject, workSessionDirectory } from '../../contracts';
import { openInBrowser } from '../openInBrowser';
import { pullRequestStateColor, useDirectoryPullRequest } from '../pullRequestState';
import { branchesQuery, repositoryTypeQuery } from '../queries/gitQueries';

/**
 * Resolves against an empty list while the workspaces aren't there yet, and again once they
 * change.
 */
const useSessionFolder = (workSession: WorkSession) =>
  workSessionDirectory(workSession, useDomainState(workspacesObject, (state) => state.workspaces) ?? []);

const NumberMark = ({ pullRequest }: { pullRequest: PullRequest }) => (
  <>
    <GitPullRequest className="size-3 flex-none" />
    <span className="tabular-nums">#{pullRequest.number}</span>
  </>
);

/** The pull request of a session, where sessions are listed. */
export function PullRequestBadge({ workSession, interactive = false }: WorkSessionDecorationProps) {
  const sdk = useSdk();
  // An entry for another branch than the one seen since doesn't count. If it was updated at 100
  // for "main" and a status from 120 says "fix", this is null; a status from 90 would be ignored.
  const pullRequest = useDirectoryPullRequest(useSessionFolder(workSession));
  if (!pullRequest) return null;
  const title = `PR #${pullRequest.number}: ${pullRequest.title}`;
  const className = mergeClasses('flex items-center gap-0.75', pullRequestStateColor(pullRequest));
  // Plain text by default; just callers that ask for interaction get a link.
  if (!interactive) {
    return (
      <span title={title} className={className}>
        <NumberMark pullRequest={pullRequest} />
      </span>
    );
  }
  return (
    <ExternalLink
      href={pullRequest.url}
      title={title}
      draggable={false}
      onOpen={(url) => void openInBrowser(sdk, url)}
      className={mergeClasses(className, 'no-underline hover:underline')}
    >
      <NumberMark pullRequest={pullRequest} />
    </ExternalLink>
  );
}

/** The branch that is checked out where the session works, as far as git knows it. */
export function SessionBranchLine({ workSession }: WorkSessionDecorationProps) {
  const folder = useSessionFolder(workSession);
  // The session's own directory wins over the folder derived from its workspace. The empty string
  // at the end keeps repositoryTypeQuery from running.
  const directory = workSession.directory ?? folder ?? '';
  const repository = useDomainObject(repositoryObject);
  const { data: type } = useQuery(repositoryTypeQuery(repository, directory));
  // The spread has to come first, since this enabled replaces the one inside branchesQuery. The
  // check for an empty directory isn't lost: without a directory the type is never fetched.
  const { data: list } = useQuery({
    ...branchesQuery(repository, directory),
    enabled: repository !== undefined && type?.kind === 'regular',
  });
  // The branch from the last pull request lookup, which can serve before the list of branches has
  // arrived.
  const known = useDomainState(pullRequestsObject, (state) => state.byDirectory[directory]?.snapshot.branch);
  // Once there is a list it decides alone, so a missing current branch reads "Detached HEAD" and
  // doesn't fall back to an older name.
  const label = list ? (list.currentBranch ?? 'Detached HEAD') : (known ?? workSession.branch);
  if (!label) return null;
  return (
    <span title={label} className="flex min-w-0 items-center gap-2 text-xs text-muted-foreground">
      <GitBranch className="flex-none opacity-70" />
      <span className="truncate">{label}</span>
    </span>
  );
}

/**
 * Same lookup as the badge, but with the title written out and always a link.
 */
export function PullRequestDetails({ workSession }: WorkSessionDecorationProps) {
  const sdk = useSdk();
  const pullRequest = useDirectoryPullRequest(useSessionFolder(workSession));
  if (!pullRequest) return null;
  return (
    <ExternalLink
      href={pullRequest.url}
      title={pullRequest.url}
      onOpen={(url) => void openInBrowser(sdk, url)}
      className="group/pr flex min-w-0 items-center gap-2 text-xs no-underline"
    >
      <span className={mergeClasses('flex flex-none items-center gap-1', pullRequestStateColor(pullRequest))}>
        <NumberMark pullRequest={pullRequest} />
      </span>
      <span className="truncate">{pullRequest.title}</span>
      <ExternalIcon className="size-3 flex-none opacity-0 group-hover/pr:opacity-100 group-focus-visible/pr:opacity-100" />
    </ExternalLink>
  );
}
