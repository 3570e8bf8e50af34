import { z } from 'zod';
import { rebuildLayout } from './columns';
import { listLayoutTabs } from './lookups';
import { LayoutKind, type Layout, type LayoutGroup, type LayoutTab } from './records';

const Id = z.string().min(1);
const Width = z.number().positive();

const StoredTab = z.object({ id: Id, kind: LayoutKind, title: z.string() });

const StoredGroup = z
  .object({
    id: Id,
    tabs: z.array(StoredTab).min(1),
    activePaneId: z.string(),
    preferredWidth: Width,
    minWidth: Width,
    pinned: z.boolean(),
    // A broken stack costs a group its place in the column, not the session its layout.
    stackId: z
      .string()
      .regex(/^[\w:-]{1,160}$/)
      .optional()
      .catch(undefined),
    stackWeight: z.number().positive().max(1).optional().catch(undefined),
  })
  .refine(({ tabs, activePaneId }) => tabs.some((tab) => tab.id === activePaneId));

const StoredLayout = z.object({
  groups: z.array(StoredGroup),
  activePaneId: z.string(),
  sizes: z.record(z.string(), z.unknown()).catch({}),
  /** An older form of the record had these. */
  panes: z.undefined().optional(),
});

/** @public */
export function parseStoredTab(value: unknown): LayoutTab | undefined {
  return StoredTab.safeParse(value).data;
}

/** @public */
export function parseStoredGroup(value: unknown): LayoutGroup | undefined {
  return StoredGroup.safeParse(value).data;
}

/** Reads a layout from its text or record. Undefined when it cannot be trusted: readers then start from an empty one. */
export function parseStoredLayout(value: unknown): Layout | undefined {
  const stored = StoredLayout.safeParse(typeof value === 'string' ? parseJson(value) : value).data;
  if (!stored) return undefined;
  const { groups, activePaneId } = stored;
  const groupIds = new Set(groups.map(({ id }) => id));
  const tabIds = new Set(listLayoutTabs(groups).map(({ id }) => id));
  if (groupIds.size < groups.length || tabIds.size < listLayoutTabs(groups).length) return undefined;
  if (tabIds.size === 0 ? activePaneId !== '' : !tabIds.has(activePaneId)) return undefined;
  const sizes = Object.fromEntries(
    Object.entries(stored.sizes).filter((entry): entry is [string, number] => {
      return groupIds.has(entry[0]) && Number.isFinite(entry[1]);
    }),
  );
  return rebuildLayout({ groups, activePaneId, sizes }, groups);
}

export function serializeLayout(layout: Layout): string {
  return JSON.stringify(layout);
}

function parseJson(text: string): unknown {
  try {
    return JSON.parse(text);
  } catch {
    return undefined;
  }
}
