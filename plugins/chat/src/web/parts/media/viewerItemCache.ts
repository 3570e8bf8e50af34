import type { MediaItem } from '@vorn/plugin-chat/contracts';

const MOST_VIEWERS = 4;

interface ShownItems {
  revision: number;
  items: readonly MediaItem[];
}

/** What viewers of this window were just opened with, so that their panes need not ask for it. The oldest first. */
const shown = new Map<string, ShownItems>();

export function putViewerItems(key: string, revision: number, items: readonly MediaItem[]): void {
  shown.delete(key);
  shown.set(key, { revision, items });
  const [oldest] = shown.keys();
  if (shown.size > MOST_VIEWERS && oldest !== undefined) shown.delete(oldest);
}

export function peekViewerItems(key: string, revision: number): readonly MediaItem[] | undefined {
  const entry = shown.get(key);
  return entry?.revision === revision ? entry.items : undefined;
}

/** Forgets them, and what is older. Newer ones wait for their own revision. */
export function takeViewerItems(key: string, revision: number): readonly MediaItem[] | undefined {
  const items = peekViewerItems(key, revision);
  if ((shown.get(key)?.revision ?? Infinity) <= revision) shown.delete(key);
  return items;
}

export const dropViewerItems = (key: string): void => void shown.delete(key);
