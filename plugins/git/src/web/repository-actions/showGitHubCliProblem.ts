/*
 * Turns a GitHub CLI status other than `ready` into an error toast with fixed wording. The status
 * picks title and description from one table, and only `missing` adds a button that opens the
 * download page.
 */
import type { PluginSdk } from '@vorn/kernel';
import { GITHUB_TOOL_DOWNLOAD_URL } from '@vorn/plugin-core/contracts';
import { toast } from '@vorn/ui';
import type { GitHubCliStatus } from '../../contracts';
import { openInBrowser } from '../openInBrowser';

const CHECK = 'Check your GitHub CLI installation and network, then try again.';

/**
 * The record type demands an entry for each status but `ready`, so a status added to the contract
 * won't compile until it has words here.
 */
const PROBLEMS: Record<Exclude<GitHubCliStatus, 'ready'>, [title: string, description: string]> = {
  missing: ['GitHub CLI is not installed', 'Install GitHub CLI to show and create pull requests.'],
  unauthenticated: [
    'GitHub CLI needs authentication',
    'Run gh auth login in your terminal, then retry creating the pull request.',
  ],
  timeout: ['GitHub CLI timed out', CHECK],
  error: ['GitHub CLI is unavailable', CHECK],
};

/** Says why GitHub cannot be asked, and what helps. */
export function showGitHubCliProblem(sdk: PluginSdk, status: Exclude<GitHubCliStatus, 'ready'>): void {
  const [title, description] = PROBLEMS[status];
  toast.error(title, {
    description,
    duration: 15_000,
    ...(status === 'missing' && {
      action: { label: 'Install', onClick: () => void openInBrowser(sdk, GITHUB_TOOL_DOWNLOAD_URL) },
    }),
  });
}
