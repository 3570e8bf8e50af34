import { storedValue } from '@vorn/kernel/react';
import { RIGHT_SIDEBAR_MIN_WIDTH } from '@vorn/plugin-shell/contracts';
import { z } from 'zod';

const DEFAULT_WIDTH = 420;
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

/** The width after the panel's left edge was moved by the offset. `room` is what the page can do without. */
export function draggedRightSidebarWidth(startWidth: number, offset: number, room: number): number {
  const largest = Math.max(RIGHT_SIDEBAR_MIN_WIDTH, room);
  return Math.round(Math.min(largest, Math.max(RIGHT_SIDEBAR_MIN_WIDTH, Math.min(startWidth, largest) - offset)));
}
