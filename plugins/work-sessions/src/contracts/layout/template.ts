/*
 * Defines the stored form of a layout template and checks it in two steps. The field schemas bound
 * sizes, widths and text; then `validatePanesLayout` compares the parts with each other, which no
 * single field can do. It walks the groups once, collecting placed tabs and stacks on the way, and
 * judges the stacks as wholes afterwards. Problems are gathered instead of stopping at the first.
 */
import { z } from 'zod';
import { Arrangement } from '../panes';

/** Names a slot, a group or a preset. */
export const PresetId = z.string().trim().min(1).max(128);

const MAX_ENTRIES = 64;
/** Weights of stored templates may be rounded. */
const WEIGHT_TOLERANCE = 0.000_001;

const TemplateGroup = z.object({
  id: PresetId,
  /** Ids of slots. */
  tabs: z.array(PresetId).min(1).max(MAX_ENTRIES),
  activePaneId: PresetId,
  width: z.number().positive().max(100_000),
  pinned: z.boolean(),
  stackId: z
    .string()
    .regex(/^[\w:-]{1,128}$/)
    .optional(),
  stackWeight: z.number().positive().max(1).optional(),
});
type TemplateGroup = z.infer<typeof TemplateGroup>;

const TemplateFields = z.object({
  version: z.literal(2),
  arrangement: Arrangement,
  activePaneId: PresetId.optional(),
  /** What the tabs are filled with: a new pane of the kind each. */
  slots: z.array(z.object({ id: PresetId, kind: z.string().min(1).max(256) })).max(MAX_ENTRIES),
  groups: z.array(TemplateGroup).max(MAX_ENTRIES),
});

/** The layout that a preset stores: its tabs are slots, not panes. */
export const LayoutTemplate = TemplateFields.superRefine((template, context) => {
  // Each message becomes an issue of its own, so a failed parse reports them together.
  for (const message of validatePanesLayout(template)) context.addIssue({ code: 'custom', message });
});
export type LayoutTemplate = z.infer<typeof LayoutTemplate>;

/** What is wrong with how a template's parts refer to each other; empty when they agree. */
export function validatePanesLayout({ slots, groups, activePaneId }: z.infer<typeof TemplateFields>): string[] {
  const problems: string[] = [];
  // Notes the problem and goes on; it does not throw, so later checks must cope with parts that
  // already failed.
  const require = (holds: boolean, problem: string) => {
    if (!holds) problems.push(problem);
  };
  const slotIds = new Set(slots.map(({ id }) => id));
  require(slotIds.size === slots.length, 'Slot IDs must be unique.');
  require(new Set(groups.map(({ id }) => id)).size === groups.length, 'Group IDs must be unique.');

  const placed = new Set<string>();
  const stacks = new Map<string, TemplateGroup[]>();
  groups.forEach((group, index) => {
    for (const tab of group.tabs) {
      require(slotIds.has(tab) && !placed.has(tab), 'Each tab must reference a unique slot.');
      placed.add(tab);
    }
    require(group.tabs.includes(group.activePaneId), 'The active pane must be in its group.');
    const { stackId } = group;
    if (stackId === undefined) {
      require(group.stackWeight === undefined, 'Stack weights require a stack ID.');
      return;
    }
    const stack = stacks.get(stackId);
    // A stack seen before must also be that of the group just before this one; `a` and `c` in a
    // stack with `b` between them fail here.
    require(!stack || groups[index - 1]?.stackId === stackId, 'Stack groups must be contiguous.');
    stacks.set(stackId, [...(stack ?? []), group]);
  });
  // Comparing counts is enough: an unknown tab could make up for an empty slot, but it was
  // reported above.
  require(placed.size === slotIds.size, 'Each slot must be placed once.');
  require(activePaneId === undefined || slotIds.has(activePaneId), 'The active pane must reference a layout slot.');

  for (const stack of stacks.values()) {
    require(stack.length > 1, 'A stack needs at least two groups.');
    require(stack.every(({ pinned }) => pinned === stack[0]?.pinned), 'Stack pinning must agree.');
    require(haveWholeWeights(stack), 'Stack weights must all be supplied and sum to one, or all be omitted.');
  }
  return problems;
}

function haveWholeWeights(stack: readonly TemplateGroup[]): boolean {
  // Omitted weights vanish here, so a shorter list than the stack means that only some were given.
  const weights = stack.flatMap(({ stackWeight }) => stackWeight ?? []);
  if (weights.length === 0) return true;
  const total = weights.reduce((sum, weight) => sum + weight, 0);
  return weights.length === stack.length && Math.abs(total - 1) <= WEIGHT_TOLERANCE;
}
