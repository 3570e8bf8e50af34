import { z } from 'zod';

/** What a tab needs room for. */
export const LayoutKind = z.enum(['agent', 'document', 'notebook', 'tool']);
export type LayoutKind = z.infer<typeof LayoutKind>;

/** Its id is that of the pane. */
export interface LayoutTab {
  id: string;
  kind: LayoutKind;
  title: string;
}

export interface LayoutGroup {
  id: string;
  /** Never empty. */
  tabs: LayoutTab[];
  /** The tab that the group shows. */
  activePaneId: string;
  /** In CSS pixels, until the user resizes the group. */
  preferredWidth: number;
  minWidth: number;
  /** Pinned columns stand first, and beside the track of the carousel. */
  pinned: boolean;
  /** Neighbours that share it are one column, stacked from top to bottom. */
  stackId?: string;
  /** The share of the column's height: above 0 and at most 1. */
  stackWeight?: number;
}

/** Widths by group id, as the user set them. */
export type GroupSizes = Readonly<Record<string, number>>;

/** The tab groups of a work session from left to right. */
export interface Layout {
  groups: LayoutGroup[];
  /** The focused tab; empty when there are no tabs. */
  activePaneId: string;
  sizes: GroupSizes;
}

/** Made of a layout, never stored. */
export interface LayoutColumn {
  id: string;
  groups: LayoutGroup[];
  width: number;
  minWidth: number;
  pinned: boolean;
}

/** Where a tab or a group is dropped: beside a column, within a column, or into a group. */
export type DropPosition = 'before' | 'after' | 'above' | 'below' | 'inside';
export type Direction = 'left' | 'right' | 'up' | 'down';

/** The tab of a pane; `paneKind` is the metadata of its kind. */
export function tabOfPane(pane: { id: string; title: string }, paneKind?: { layoutKind: LayoutKind }): LayoutTab {
  return { id: pane.id, kind: paneKind?.layoutKind ?? 'tool', title: pane.title };
}
