/*
 * Chooses what stands in place of the diff list and, in shorter words, in place of the file tree.
 * Both functions read the same WorkingTreeDiffState and look at the error before the load state,
 * so a failed load is never reported as an absence of changes. The buttons only call back:
 * ChangesPane does the initializing, the loading of a large diff and the reloading.
 */
import { Button, Empty, EmptyContent, EmptyDescription, EmptyHeader, EmptyIcon, EmptyTitle, Spinner } from '@vorn/ui';
import { FileDiff, FileWarning, FolderGit2, RefreshCw } from 'lucide-react';
import type { ReactNode } from 'react';
import type { WorkingTreeDiffState } from '../stream/StreamedWorkingTreeDiff';

interface NoticeProps {
  icon: ReactNode;
  title: string;
  description?: string;
  /**
   * Set for a failed load only, so that screen readers announce it at once.
   */
  role?: 'alert';
  /** The buttons. */
  children?: ReactNode;
}

/** What a pane says in place of its content. */
export const Notice = ({ icon, title, description, role, children }: NoticeProps) => (
  <Empty role={role} className="h-full min-h-0">
    <EmptyHeader>
      <EmptyIcon variant="icon">{icon}</EmptyIcon>
      <EmptyTitle role="heading" aria-level={2}>
        {title}
      </EmptyTitle>
      {description && <EmptyDescription>{description}</EmptyDescription>}
    </EmptyHeader>
    {children && <EmptyContent>{children}</EmptyContent>}
  </Empty>
);

/**
 * Binary units with one decimal: 5767168 bytes become "5.5 MiB".
 */
const inMib = (bytes: number) => `${(bytes / 1024 / 1024).toFixed(1)} MiB`;

interface ChangesNoticeProps {
  state: WorkingTreeDiffState;
  isInitializing: boolean;
  onInitialize: () => void;
  onShowAnyway: () => void;
  onReload: () => void;
}

/** Why there is no list of changes, and what can be done about it. */
export function ChangesNotice({ state, isInitializing, onInitialize, onShowAnyway, onReload }: ChangesNoticeProps) {
  const { loadState, error, refreshing } = state;
  // Shared by the size notice and the general failure. While a refresh runs the button is
  // disabled, so a second click can't start another.
  const reloadButton = (label: string) => (
    <Button variant="outline" size="sm" disabled={refreshing} onClick={onReload}>
      {refreshing ? <Spinner data-icon="inline-start" /> : <RefreshCw data-icon="inline-start" />}
      {label}
    </Button>
  );
  // Comes before the general error branch, which would otherwise take this status too and offer no
  // way to initialize. The button also stays disabled during the refresh that follows a successful
  // init.
  if (error?.status === 404) {
    return (
      <Notice
        icon={<FolderGit2 />}
        title="Not a git repository"
        description="This folder isn't a git repository. Initialize git to track its changes, or choose a different workspace folder."
      >
        <Button size="sm" disabled={isInitializing || refreshing} onClick={onInitialize}>
          {(isInitializing || refreshing) && <Spinner data-icon="inline-start" />}
          Initialize Git
        </Button>
      </Notice>
    );
  }
  if (error?.status === 413) {
    // Without a known length the title simply ends after "default"; with 5767168 bytes it ends in
    // " (5.5 MiB)".
    const size = error.patchByteLength === null ? '' : ` (${inMib(error.patchByteLength)})`;
    return (
      <Notice icon={<FileDiff />} title={`The diff is too large to show by default${size}`}>
        <div className="flex flex-wrap justify-center gap-2">
          <Button size="sm" disabled={refreshing} onClick={onShowAnyway}>
            Show anyway
          </Button>
          {reloadButton('Reload')}
        </div>
      </Notice>
    );
  }
  // Takes every error that is left after 404 and 413.
  if (error) {
    // A pane asks only for a folder that was there.
    const description = error.status === 400 ? 'This folder is gone.' : error.message;
    return (
      <Notice icon={<FileWarning />} title="The diff could not be loaded" description={description} role="alert">
        {reloadButton('Try again')}
      </Notice>
    );
  }
  // ChangesPane shows this component only when it has no items, so a finished load without an
  // error means that nothing has changed.
  if (loadState === 'ready') {
    return <Notice icon={<FileDiff />} title="No changes" description="The working directory matches HEAD." />;
  }
  // Any load state that gets here and isn't "streaming" is worded as fetching.
  const isStreaming = loadState === 'streaming';
  return (
    // Most diffs are there before anyone could read this.
    <div
      role="status"
      aria-busy="true"
      className="h-full text-muted-foreground transition-opacity delay-300 starting:opacity-0"
    >
      <Notice
        icon={<Spinner role="presentation" />}
        title={isStreaming ? 'Streaming changes' : 'Fetching changes'}
        description={isStreaming ? 'Showing files as they arrive…' : 'Reading the working tree…'}
      />
    </div>
  );
}

/** The same in a few words, where the tree would stand. */
export function treePlaceholder({ loadState, error }: WorkingTreeDiffState): string {
  // Keep the order of ChangesNotice: the two specific statuses first, then any other error, then
  // the load state. Otherwise the tree and the main area would contradict each other.
  if (error?.status === 404) return 'Not a git repository.';
  if (error?.status === 413) return 'Diff too large.';
  if (error) return 'Could not load changes.';
  return loadState === 'ready' ? 'No changed files.' : 'Loading changes…';
}
