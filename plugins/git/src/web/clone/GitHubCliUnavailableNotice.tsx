/*
 * Tells why GitHub repositories cannot be listed, and offers the step that helps. The status picks
 * the texts from a table and decides which buttons appear: the download only when the tool is
 * missing, and checking again in all cases but `unavailable`.
 */
import { useMutation } from '@tanstack/react-query';
import { useSdk } from '@vorn/kernel/react';
import { GITHUB_TOOL_DOWNLOAD_URL } from '@vorn/plugin-core/contracts';
import {
  Button,
  Empty,
  EmptyContent,
  EmptyDescription,
  EmptyHeader,
  EmptyIcon,
  EmptyTitle,
  ProviderLogo,
  Spinner,
} from '@vorn/ui';
import type { ReactNode } from 'react';
import type { GitHubCliStatus } from '../../contracts';
import { openInBrowser } from '../openInBrowser';

/**
 * `unavailable` is no answer of the tool. It is added for the case that there is nothing to ask at
 * all.
 */
export type UnavailableStatus = Exclude<GitHubCliStatus, 'ready'> | 'unavailable';

const Code = ({ children }: { children: string }) => <code className="font-mono text-xs">{children}</code>;

/**
 * The Record type demands a text for each status, so a status added to the contract does not
 * compile until it has one here.
 */
const NOTICES: Record<UnavailableStatus, [title: string, description: ReactNode]> = {
  missing: [
    'Install the GitHub CLI',
    'Repositories are listed and cloned with the GitHub CLI (gh). Install it, then check again.',
  ],
  unauthenticated: [
    'Sign in to the GitHub CLI',
    <>
      Run <Code>gh auth login</Code> in a terminal, then check again.
    </>,
  ],
  timeout: ["The GitHub CLI isn't responding", 'Check your network connection, then check again.'],
  error: [
    "Couldn't reach the GitHub CLI",
    <>
      Run <Code>gh auth status</Code> in a terminal to see what's wrong, then check again.
    </>,
  ],
  unavailable: ['GitHub is unavailable', 'Cloning GitHub repositories requires the desktop app.'],
};

interface GitHubCliUnavailableNoticeProps {
  status: UnavailableStatus;
  /**
   * The button stays disabled until this promise settles.
   */
  onCheckAgain: () => Promise<void>;
}

/** Stands in place of the repositories, and says what helps. */
export function GitHubCliUnavailableNotice({ status, onCheckAgain }: GitHubCliUnavailableNoticeProps) {
  const sdk = useSdk();
  // Run as a mutation for its pending state, which keeps a second click from starting another
  // check. A rejection ends that state too, and `mutate` does not throw it.
  const { isPending, mutate } = useMutation({ mutationFn: onCheckAgain });
  const [title, description] = NOTICES[status];
  return (
    <Empty>
      <EmptyHeader>
        <EmptyIcon variant="icon">
          <ProviderLogo provider="github" size={16} />
        </EmptyIcon>
        <EmptyTitle>{title}</EmptyTitle>
        <EmptyDescription>{description}</EmptyDescription>
      </EmptyHeader>
      {status !== 'unavailable' && (
        <EmptyContent className="flex-row justify-center">
          {status === 'missing' && (
            <Button variant="outline" size="sm" onClick={() => void openInBrowser(sdk, GITHUB_TOOL_DOWNLOAD_URL)}>
              Get GitHub CLI
            </Button>
          )}
          <Button variant="outline" size="sm" disabled={isPending} onClick={() => mutate()}>
            {isPending && <Spinner className="size-3.5" />}
            Check again
          </Button>
        </EmptyContent>
      )}
    </Empty>
  );
}
