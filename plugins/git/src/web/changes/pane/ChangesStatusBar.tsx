/*
 * Draws the bar above the diffs: totals on the left, buttons on the right. The number of files
 * decides between the totals and a plain text, while the warning and the spinner appear
 * independently of that choice. The bar keeps no state of its own: its buttons call back to
 * ChangesPane, which passes down the new values.
 */
import { Spinner, TipButton, Tooltip, TooltipContent, TooltipTrigger } from '@vorn/ui';
import { ChevronsDownUp, ChevronsUpDown, PanelRight, TriangleAlert } from 'lucide-react';
import type { ReactNode } from 'react';
import type { WorkingTreeDiffState } from '../stream/StreamedWorkingTreeDiff';
import { LineCounts } from '../../LineCounts';

interface ChangesStatusBarProps {
  /**
   * A refreshError other than null adds the warning icon and leaves the totals standing.
   */
  state: Pick<WorkingTreeDiffState, 'diffStats' | 'refreshError' | 'isCollapsed'>;
  /**
   * Also true while a loaded diff is refreshed; the spinner then stands beside the totals.
   */
  loading: boolean;
  /** The folder whose changes are shown, where there are several. */
  folder: { name: string; path: string } | undefined;
  /**
   * Acts on all files at once: ChangesPane passes the opposite of isCollapsed to the diff.
   */
  onToggleFiles: () => void;
  /**
   * Sets both the button's label and its pressed state, so "pressed" means that the tree is
   * hidden.
   */
  isTreeCollapsed: boolean;
  onToggleTree: () => void;
  /** What stands between the buttons. */
  children: ReactNode;
}

/**
 * Used until there are stats. Its fileCount of 0 leads to the text, which reads "Loading changes…"
 * or "Changes".
 */
const NO_STATS = { fileCount: 0, addedLines: 0, deletedLines: 0 };

/** What has changed in all, and how it is shown. */
export function ChangesStatusBar({
  state: { diffStats, refreshError, isCollapsed },
  loading,
  folder,
  onToggleFiles,
  isTreeCollapsed,
  onToggleTree,
  children,
}: ChangesStatusBarProps) {
  const { fileCount, addedLines, deletedLines } = diffStats ?? NO_STATS;
  // The leading space belongs to the word, since number and word are joined without one in the
  // title and stand in separate spans below. Three files with 10 added and 4 deleted lines give "3
  // files (+10 −4)", a single file "1 file (+10 −4)".
  const files = fileCount === 1 ? ' file' : ' files';
  return (
    <div className="flex h-control flex-none items-center gap-2 pr-1.5 pl-3 text-xs whitespace-nowrap text-muted-foreground tabular-nums">
      {refreshError !== null && (
        <Tooltip>
          <TooltipTrigger
            render={<button type="button" aria-label="Couldn't refresh changes" className="rounded-xs text-warning" />}
          >
            <TriangleAlert />
          </TooltipTrigger>
          <TooltipContent>Showing the last loaded changes. {refreshError}</TooltipContent>
        </Tooltip>
      )}
      {folder && (
        <span title={folder.path} className="min-w-0 truncate text-foreground">
          {folder.name}
        </span>
      )}
      {fileCount > 0 ? (
        // What finds no room wraps out of sight, the numbers of lines first. The empty item lets even the first one wrap.
        <span
          className="flex h-lh min-w-0 flex-wrap overflow-hidden before:h-lh before:content-['']"
          title={`${fileCount}${files} (+${addedLines} −${deletedLines})`}
        >
          <span>{fileCount}</span>
          <span className="h-lh max-w-max flex-1 overflow-hidden whitespace-pre-wrap">{files}</span>
          <span className="ml-2 flex gap-2">
            <LineCounts added={addedLines} removed={deletedLines} />
          </span>
        </span>
      ) : (
        <span className="truncate">{loading ? 'Loading changes…' : 'Changes'}</span>
      )}
      {loading && <Spinner className="size-3 flex-none" />}
      <span className="ml-auto flex gap-2">
        <TipButton aria-label={isCollapsed ? 'Expand all files' : 'Collapse all files'} onClick={onToggleFiles}>
          {isCollapsed ? <ChevronsUpDown /> : <ChevronsDownUp />}
        </TipButton>
        {children}
        <TipButton
          aria-label={isTreeCollapsed ? 'Show file tree' : 'Hide file tree'}
          aria-pressed={isTreeCollapsed}
          onClick={onToggleTree}
          className="not-hover:aria-pressed:bg-transparent"
        >
          <PanelRight />
        </TipButton>
      </span>
    </div>
  );
}
