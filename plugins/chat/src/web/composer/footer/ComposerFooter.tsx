/*
 * Draws the row under the composer, with the place of the chat and the footer's actions on the
 * left, tokens and cost on the right. The place is worked out from the composer's context and the
 * workspaces' state. The figures come from one usage view that feeds both the button and its
 * popover. The row is a size container, so its parts give way by its own width: token counts need
 * 43em, the mode's label goes below 30em, the whole left side below 13em.
 */
import { useDomainState } from '@vorn/kernel/react';
import { workspacesObject } from '@vorn/plugin-work-sessions/contracts';
import { mergeClasses } from '@vorn/ui';
import { ArrowDown, ArrowUp, Folder, FolderGit2 } from 'lucide-react';
import type { ReactNode } from 'react';
import { ComposerActionSlot } from '../ComposerActionSlot';
import { useOptionalComposerPlace } from '../../common/composerContext';
import { ContextUsageButton } from './ContextUsageButton';
import { CostMeter } from './CostMeter';
import { formatTokensUsed } from './usageFigures';
import { useSessionModelUsage } from './useSessionModelUsage';

/**
 * Separators at the end go first, or the last part would be empty: `/work/app/` gives `app`. A
 * path of separators alone gives an empty string.
 */
const lastSegment = (path: string) =>
  path
    .replace(/[/\\]+$/, '')
    .split(/[/\\]/)
    .at(-1);

/** Whether the chat works in the workspace's own folder or in a copy of it. */
function SessionModeBadge() {
  const { directory = null, workspaceId } = useOptionalComposerPlace() ?? {};
  // The primary folder counts, else the first. It stays undefined while the workspace is not found
  // or has no folders.
  const ownFolder = useDomainState(workspacesObject, ({ workspaces }) => {
    const folders = workspaces.find(({ id }) => id === workspaceId)?.folders;
    return (folders?.find(({ isPrimary }) => isPrimary) ?? folders?.[0])?.path;
  });
  // Only two known paths that differ make a worktree. While either is unknown the badge says
  // Local.
  const isWorktree = ownFolder !== undefined && directory !== null && directory !== ownFolder;
  // An empty last segment must fall through to the word as well, hence `||` and not `??`.
  const label = isWorktree ? lastSegment(directory) || 'Worktree' : 'Local';
  const ModeIcon = isWorktree ? FolderGit2 : Folder;
  return (
    <span
      role="img"
      aria-label={`Session mode ${label}`}
      title={label}
      data-qa-id="vorn-composer-session-mode"
      className={mergeClasses('flex items-center gap-1.5', isWorktree ? 'min-w-0' : 'flex-none')}
    >
      <ModeIcon className="size-3.5 shrink-0" />
      {/* The branch says more: where both would be cut, it has the room. */}
      <span className="truncate @max-[30em]:hidden">{label}</span>
    </span>
  );
}

const FooterStat = ({ icon, value, qa }: { icon?: ReactNode; value: string; qa: string }) => (
  <span data-qa-id={`vorn-composer-footer-${qa}`} className="flex items-center gap-1">
    {icon}
    {value}
  </span>
);

function TokenCostSummary() {
  const view = useSessionModelUsage();
  if (!view) return null;
  const rail = (
    <>
      <span className="hidden gap-2.5 @min-[43em]:flex">
        <FooterStat icon={<ArrowUp className="size-3" />} value={formatTokensUsed(view.tokens.input)} qa="tokens-in" />
        <FooterStat
          icon={<ArrowDown className="size-3" />}
          value={formatTokensUsed(view.tokens.output)}
          qa="tokens-out"
        />
      </span>
      <FooterStat value={view.sessionCost} qa="cost" />
    </>
  );
  return (
    <ContextUsageButton context={view.context} tokens={view.tokens} rail={rail}>
      <CostMeter {...view} />
    </ContextUsageButton>
  );
}

/** Below the composer: where the chat works, and what it has used. */
export const ComposerFooter = () => (
  <div
    data-slot="composer-footer"
    data-qa-id="vorn-composer-footer"
    className="@container pt-1.5 pr-2 pl-3.5 text-xs text-muted-foreground select-none"
  >
    <div className="flex h-6 items-center justify-between gap-3 @max-[21em]:gap-1">
      <div className="flex min-w-0 items-center gap-3 @max-[13em]:hidden @max-[21em]:gap-1">
        <SessionModeBadge />
        <ComposerActionSlot slot="footer" />
      </div>
      <TokenCostSummary />
    </div>
  </div>
);
