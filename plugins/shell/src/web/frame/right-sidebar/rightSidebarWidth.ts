import { storedValue } from '@vorn/kernel/react';
import { RIGHT_SIDEBAR_MIN_WIDTH } from '@vorn/plugin-shell/contracts';
import { z } from 'zod';

const DEFAULT_WIDTH = 420;
/** What the page keeps beside a panel, as long as the panel can still get narrower. */
export const PAGE_MIN_WIDTH = 240;
const storedWidth = (panelKey: string) =>
  storedValue(`vorn.shell.right-sidebar-width:${panelKey}`, z.number().positive().optional(), undefined);

interface Panel {
  key: string;
  metadata: { width?: number | undefined };
}

/** As the person left it, else as the panel wants it. */
export function rightSidebarWidth({ key, metadata }: Panel): number {
  const wanted = storedWidth(key).get() ?? metadata.width ?? DEFAULT_WIDTH;
  return Math.max(RIGHT_SIDEBAR_MIN_WIDTH, Math.round(wanted));
}

export const storeRightSidebarWidth = (panelKey: string, width: number): void => storedWidth(panelKey).set(width);

/** The width after the panel's left edge was moved by the offset. `available` is the room of panel and page together. */
export function draggedRightSidebarWidth(startWidth: number, offset: number, available: number): number {
  const largest = Math.max(RIGHT_SIDEBAR_MIN_WIDTH, available - PAGE_MIN_WIDTH);
  return Math.round(Math.min(largest, Math.max(RIGHT_SIDEBAR_MIN_WIDTH, Math.min(startWidth, largest) - offset)));
}
