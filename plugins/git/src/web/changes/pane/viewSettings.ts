import { storedValue } from '@vorn/kernel/react';
import { useState } from 'react';
import { z } from 'zod';

/** How diffs look. A field that makes no sense takes its default, and the others stay. */
const DiffOptions = z.object({
  diffStyle: z.enum(['unified', 'split']).catch('unified'),
  diffIndicators: z.enum(['bars', 'classic', 'none']).catch('bars'),
  showBackgrounds: z.boolean().catch(true),
  showLineNumbers: z.boolean().catch(true),
  wrapLines: z.boolean().catch(true),
});
export type DiffOptions = z.infer<typeof DiffOptions>;

const diffOptions = storedValue('git.diffOptions:v1', DiffOptions, () => DiffOptions.parse({}));
export const readDiffOptions = diffOptions.get;

/** The stored options, and a function that changes some of them. A pane that is open keeps its own. */
export function useDiffOptions(): [DiffOptions, (change: Partial<DiffOptions>) => void] {
  const [options, setOptions] = useState(readDiffOptions);
  const change = (changed: Partial<DiffOptions>) => {
    const next = { ...options, ...changed };
    diffOptions.set(next);
    setOptions(next);
  };
  return [options, change];
}

const DEFAULT_WIDTH = 224;
const LEAST_WIDTH = 160;

/** In a pane narrower than this the diffs need all of it. */
const ROOM_FOR_TREE = 560;

const treeWidth = storedValue('git.diffFilesWidth', z.number().positive(), DEFAULT_WIDTH);
export const readTreeWidth = treeWidth.get;

const treeHidden = storedValue('git.diffTreeCollapsed:v1', z.boolean(), false);

/** How wide a tree becomes when the edge at its left moves. */
export const resizedTreeWidth = (width: number, offset: number, room: number): number =>
  Math.min(room > 0 ? room / 2 : Infinity, Math.max(LEAST_WIDTH, width - offset));

/**
 * The tree at the right of a pane with this much room: its width, and whether it shows at all. In a narrow pane it steps
 * aside, whatever was chosen, and shows in place of the diffs when it is asked for.
 */
export function useTreePanel(room: number) {
  const [width, setWidth] = useState(readTreeWidth);
  const [isHidden, setHidden] = useState(treeHidden.get);
  const isNarrow = room > 0 && room < ROOM_FOR_TREE;
  const [isAskedFor, setAskedFor] = useState(false);
  if (isAskedFor && !isNarrow) setAskedFor(false);
  const isCollapsed = isNarrow ? !isAskedFor : isHidden;

  const storeHidden = (next: boolean) => {
    treeHidden.set(next);
    setHidden(next);
  };
  const resize = (offset: number) => {
    if (isCollapsed && offset >= 0) return;
    if (isCollapsed) storeHidden(false);
    const next = resizedTreeWidth(isCollapsed ? 0 : width, offset, room);
    treeWidth.set(next);
    setWidth(next);
  };
  return {
    width: isCollapsed ? 0 : Math.min(width, room > 0 ? room / 2 : Infinity),
    isCollapsed,
    /** Whether it stands in the place of the diffs. */
    coversDiffs: isAskedFor,
    toggle: () => (isNarrow ? setAskedFor(!isAskedFor) : storeHidden(!isHidden)),
    resize: isNarrow ? undefined : resize,
  };
}
