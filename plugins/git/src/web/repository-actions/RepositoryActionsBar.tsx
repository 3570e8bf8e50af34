/*
 * Renders the bar with a repository's change counts, its suggested next action and a menu of the
 * others. useRepositoryActions supplies the state and the functions to run; while it gives
 * nothing, the bar is empty. Clicks, menu items and requests from outside meet in the same
 * question before a push to the default branch, which is kept in the confirmation state. When it
 * is agreed to, the repository is read again, and the action only runs if it still is what the
 * question said.
 */
import { useSdk } from '@vorn/kernel/react';
import { showToast } from '@vorn/plugin-shell/contracts';
import {
  Button,
  ButtonGroup,
  DropdownMenu,
  DropdownMenuContent,
  DropdownMenuItem,
  DropdownMenuSeparator,
  DropdownMenuTrigger,
  mergeClasses,
  Spinner,
  TipButton,
  Tooltip,
  TooltipContent,
  TooltipTrigger,
} from '@vorn/ui';
import {
  ArrowUpDown,
  ChevronDown,
  CircleStop,
  Diff,
  GitCommitHorizontal,
  GitPullRequest,
  type LucideIcon,
} from 'lucide-react';
import { Fragment, type ReactElement, useState } from 'react';
import { pullRequestStateColor } from '../pullRequestState';
import type { QuickActionKind } from './deriveRepositoryActions';
import { ConfirmDefaultBranchDialog, type Confirmation, OperationErrorDialog } from './RepositoryActionDialogs';
import type { RepositoryActionProgress } from './RepositoryActionProgress';
import type { RepositoryActionRequests } from './RepositoryActionRequests';
import { useRepositoryActionRequests } from './useRepositoryActionRequests';
import { type UsableRepositoryActions, useRepositoryActions } from './useRepositoryActions';
import { LineCounts } from '../LineCounts';

/**
 * The menu looks up its icons here as well: each of its ids is also a kind of quick action.
 */
const ICONS: Record<QuickActionKind, LucideIcon> = {
  disabled: GitCommitHorizontal,
  commit: GitCommitHorizontal,
  'commit-push': ArrowUpDown,
  pull: ArrowUpDown,
  push: ArrowUpDown,
  'commit-push-pr': GitPullRequest,
  'view-pr': GitPullRequest,
  'create-pr': GitPullRequest,
};

interface HintProps {
  /**
   * Null, undefined or an empty text turns the tooltip off, while the child is rendered all the
   * same.
   */
  hint: string | null | undefined;
  delay?: number;
  children: ReactElement;
}

/** Also says why a button can't be used: such a button still takes the focus. */
const Hint = ({ hint, delay, children }: HintProps) => (
  <Tooltip disabled={!hint} disableHoverablePopup>
    <TooltipTrigger {...(delay !== undefined && { delay })} render={children} />
    <TooltipContent side="bottom">{hint}</TooltipContent>
  </Tooltip>
);

function ChangesSummary({
  actions: { stats, filesChanged },
  onOpen,
}: {
  actions: UsableRepositoryActions;
  /**
   * Undefined where there is no pane to open: the counts then stay visible on a disabled button.
   */
  onOpen: (() => void) | undefined;
}) {
  // Renders nothing while the counts are missing, and nothing for a clean worktree.
  if (!stats || filesChanged === 0) return null;
  const { additions, deletions } = stats;
  return (
    <Hint hint="Approximate changes since the last commit." delay={500}>
      <Button
        variant="ghost"
        size="sm"
        disabled={!onOpen}
        onClick={onOpen}
        data-qa-id="git-open-changes-summary"
        aria-label={`${additions} additions, ${deletions} deletions, ${filesChanged} ${filesChanged === 1 ? 'file' : 'files'} changed. Open Changes.`}
        className="px-2 font-normal tabular-nums"
      >
        <Diff className="text-muted-foreground" />
        <span className="text-muted-foreground">{filesChanged}</span>
        <span className="contents max-sm:hidden">
          <LineCounts added={additions} removed={deletions} />
        </span>
      </Button>
    </Hint>
  );
}

function QuickActionButton({ actions, onClick }: { actions: UsableRepositoryActions; onClick: () => void }) {
  const { busy, progressLabel, quickAction, pullRequest } = actions;
  // The pull request gives the button its label, colour and tooltip only when viewing it is the
  // next step. With any other step it must not hide what a click does.
  const shown = quickAction.kind === 'view-pr' ? pullRequest : null;
  const color = pullRequestStateColor(shown);
  const Icon = ICONS[quickAction.kind];
  // A running step comes first, then the number of the pull request, such as "PR #7", then the
  // label of the quick action.
  const label = progressLabel ?? (shown ? `PR #${shown.number}` : quickAction.label);
  // The reason for being disabled goes before the title of the pull request, since it explains why
  // a click does nothing.
  return (
    <Hint hint={quickAction.disabledReason ?? shown?.title}>
      <Button
        variant="ghost"
        size="sm"
        disabled={busy || quickAction.disabledReason !== null}
        focusableWhenDisabled
        onClick={onClick}
        data-qa-id="git-action-primary"
        aria-label={shown ? `PR #${shown.number}: ${shown.title}` : label}
        className="px-2"
      >
        {busy ? <Spinner className="size-3.5" /> : <Icon className={color} />}
        <span className={mergeClasses('max-lg:hidden', !progressLabel && color)}>{label}</span>
      </Button>
    </Hint>
  );
}

interface ActionMenuProps {
  actions: UsableRepositoryActions;
  /** Whether the push has to be agreed to first; it is then asked about. */
  askBeforePush: () => boolean;
}

/**
 * Each opening refreshes the menu without waiting for it, so items may change while it is shown.
 * Closing asks for nothing.
 */
const ActionMenu = ({ actions: { busy, menu, refreshMenu }, askBeforePush }: ActionMenuProps) => (
  <DropdownMenu onOpenChange={(isOpen) => isOpen && void refreshMenu()}>
    <DropdownMenuTrigger
      render={
        <Button
          variant="ghost"
          size="icon-sm"
          disabled={busy}
          aria-label="Repository action options"
          className="w-6 text-muted-foreground"
        />
      }
    >
      <ChevronDown />
    </DropdownMenuTrigger>
    <DropdownMenuContent align="end">
      {menu.map(({ id, label, disabledReason, className, run }, index) => {
        const Icon = ICONS[id];
        // Commit, push and pull take the positions 0 to 2, so the separator at position 3 sets the
        // pull request items apart. A new item before them would have to move it.
        return (
          <Fragment key={id}>
            {index === 3 && <DropdownMenuSeparator />}
            <DropdownMenuItem
              disabledReason={disabledReason}
              data-qa-id={`git-action-${id}`}
              onClick={() => {
                // askBeforePush opens the question as a side effect and returns true; the push
                // then waits for the answer. The check of the id comes first, so that no other
                // item opens the question.
                if (id !== 'push' || !askBeforePush()) run();
              }}
              className={className}
            >
              <Icon />
              {label}
            </DropdownMenuItem>
          </Fragment>
        );
      })}
    </DropdownMenuContent>
  </DropdownMenu>
);

interface RepositoryActionsBarProps {
  /**
   * Both the folder that the actions work on and the key under which progress is kept for all
   * views.
   */
  directory: string;
  /** Where the session has other folders, too. */
  folderName?: string | undefined;
  progress: RepositoryActionProgress;
  requests: RepositoryActionRequests;
  onOpenChanges?: () => void;
  /** Puts a text into the chat's composer, unsent. */
  onAppendToChat?: (text: string) => void;
}

export function RepositoryActionsBar({
  directory,
  folderName,
  progress,
  requests,
  onOpenChanges,
  onAppendToChat,
}: RepositoryActionsBarProps) {
  const sdk = useSdk();
  const actions = useRepositoryActions(directory, progress);
  // Null while no question is open. It keeps the label and branch as they were when asked, so that
  // confirm can compare them with the present ones.
  const [confirmation, setConfirmation] = useState<Confirmation | null>(null);

  // Returns true if it has opened the question, in which case the caller must not push. Without a
  // known branch, or on one that is not the default, it returns false and the caller goes on.
  const askBeforePush = () => {
    if (!actions?.isDefaultBranch || !actions.currentBranch) return false;
    setConfirmation({ label: 'Push', branch: actions.currentBranch, action: 'push' });
    return true;
  };
  // Has to stay above the early return, because hooks must run in the same order on every render.
  // That is why it and askBeforePush have to cope with missing actions.
  useRepositoryActionRequests(requests, actions, askBeforePush);
  if (!actions) return null;

  const { quickAction, currentBranch, confirmQuickAction, operationError } = actions;
  const runQuickAction = () => {
    // Only a push or a commit with push on the default branch needs the question; everything else
    // runs at once.
    if (!confirmQuickAction || !currentBranch) return actions.runQuickAction();
    setConfirmation({ label: quickAction.label, branch: currentBranch, action: 'quick' });
  };
  /** The repository may have changed since the question: only what was agreed to is done. */
  const confirm = async ({ label, branch, action }: Confirmation) => {
    // Closes the question before the repository is read, so that it can't be answered a second
    // time meanwhile. It may be set again below.
    setConfirmation(null);
    // A failed read becomes null. Its branch is then undefined, which differs from the agreed one,
    // so nothing runs and the first message is shown.
    const now = await actions.readQuickAction().catch(() => null);
    // On the same branch, an agreed menu push goes ahead. A quick action also needs the same
    // label: if "Push" was agreed to and it is "Commit & push" by now, the question comes again
    // with the new label. If the next step has become something like a pull, a message is shown
    // and nothing runs.
    if (now?.branch !== branch) {
      showToast(sdk, {
        level: 'error',
        title: 'Repository branch changed',
        description: 'Review the repository action again before continuing.',
      });
    } else if (action === 'push') void actions.push();
    else if (now.label === label) actions.runKind(now.kind);
    else if (now.kind === 'push' || now.kind === 'commit-push') setConfirmation({ label: now.label, branch, action });
    else
      showToast(sdk, {
        level: 'error',
        title: 'Repository changed',
        description: 'Review the repository action again before continuing.',
      });
  };

  return (
    <>
      {folderName !== undefined && (
        <span title={directory} className="max-w-40 truncate px-1 text-sm text-muted-foreground max-lg:max-w-20">
          {folderName}
        </span>
      )}
      <ChangesSummary actions={actions} onOpen={onOpenChanges} />
      {/* Of a folder that the system does not watch nothing tells that there is something to commit by now. */}
      <ButtonGroup
        aria-label="Repository actions"
        onPointerEnter={quickAction.kind === 'disabled' ? actions.lookAgain : undefined}
      >
        <QuickActionButton actions={actions} onClick={runQuickAction} />
        {actions.stop ? (
          <TipButton aria-label="Stop" size="icon-sm" className="w-6" onClick={actions.stop}>
            <CircleStop />
          </TipButton>
        ) : (
          <ActionMenu actions={actions} askBeforePush={askBeforePush} />
        )}
      </ButtonGroup>
      {operationError && (
        <OperationErrorDialog
          error={operationError}
          directory={directory}
          onClose={actions.dismissOperationError}
          {...(onAppendToChat && { onAppendToChat })}
        />
      )}
      {confirmation && (
        <ConfirmDefaultBranchDialog
          confirmation={confirmation}
          folderName={folderName}
          onCancel={() => setConfirmation(null)}
          onConfirm={() => void confirm(confirmation)}
        />
      )}
    </>
  );
}
