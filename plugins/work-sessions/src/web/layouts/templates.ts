import type { ObjectRef } from '@vorn/kernel';
import {
  type Layout,
  layoutColumns,
  type LayoutGroup,
  type LayoutTemplate,
  listLayoutTabs,
  type Pane,
  type SessionPanes,
  tabOfPane,
} from '@vorn/plugin-work-sessions/contracts';
import type { PaneKindCatalog } from '../panes/paneKinds';
import {
  type LayoutKindOf,
  type PanesHandle,
  reconcilePaneLayout,
  saveSessionLayout,
  sessionPanesOf,
} from '../panes/sessionPanes';

const MIN_WIDTH = 240;
const EXTRA_WIDTH = 360;

type TemplateGroup = LayoutTemplate['groups'][number];

/** Whether a new pane of the kind can be made: the kind is offered somewhere. */
const isTemplateKind = ({ byKey }: Pick<PaneKindCatalog, 'byKey'>, kind: string | undefined): kind is string => {
  const launch = byKey.get(kind ?? '')?.metadata.launch;
  return launch !== undefined && (launch.inSession || launch.newSession);
};

/** Weights of what is left of a stack, as parts of one. A group alone is no stack. */
function withWholeWeights<Group extends Pick<LayoutGroup, 'stackId' | 'stackWeight'>>(
  groups: readonly Group[],
): Group[] {
  return groups.map((group) => {
    const { stackId, stackWeight, ...rest } = group;
    const stack = groups.filter((one) => stackId !== undefined && one.stackId === stackId);
    if (stack.length < 2) return rest as Group;
    const total = stack.reduce((sum, one) => sum + (one.stackWeight ?? 1), 0);
    return { ...group, stackWeight: (stackWeight ?? 1) / total };
  });
}

/** The layout of a session without its panes. Panes that could not be made anew are left out and named. */
export function captureLayoutTemplate(
  session: SessionPanes,
  catalog: Pick<PaneKindCatalog, 'byKey' | 'layoutKindOf'>,
): { template: LayoutTemplate; omittedTitles: string[] } {
  const layout = reconcilePaneLayout(session, catalog.layoutKindOf);
  const kindOf = new Map(session.panes.map(({ id, kind }) => [id, kind]));
  const slots: LayoutTemplate['slots'] = [];
  const slotOf = new Map<string, string>();
  const omittedTitles: string[] = [];
  const groups: TemplateGroup[] = [];
  for (const column of layoutColumns(layout.groups, layout.sizes)) {
    const stackId = `stack-${groups.length + 1}`;
    for (const group of column.groups) {
      const tabs = group.tabs.flatMap((tab) => {
        const kind = kindOf.get(tab.id);
        if (!isTemplateKind(catalog, kind)) {
          omittedTitles.push(tab.title);
          return [];
        }
        const id = `slot-${slots.length + 1}`;
        slots.push({ id, kind });
        slotOf.set(tab.id, id);
        return [id];
      });
      const [first] = tabs;
      if (first === undefined) continue;
      groups.push({
        id: `group-${groups.length + 1}`,
        tabs,
        activePaneId: slotOf.get(group.activePaneId) ?? first,
        width: column.width,
        pinned: column.pinned,
        stackId,
        ...(group.stackWeight !== undefined && { stackWeight: group.stackWeight }),
      });
    }
  }
  const activePaneId = slotOf.get(layout.activePaneId) ?? groups[0]?.activePaneId;
  const { arrangement } = session;
  const template = {
    version: 2 as const,
    arrangement,
    ...(activePaneId !== undefined && { activePaneId }),
    slots,
    groups: withWholeWeights(groups),
  };
  return { template, omittedTitles };
}

/** A pane that was closed and can be shown again in place of a new one. */
export interface ClosedPane {
  kind: string;
  object: ObjectRef;
}

interface TemplatePlan {
  /** By slot. */
  reused: Map<string, Pane>;
  opens: { slotId: string; kind: string; object?: ObjectRef }[];
  unplaced: Pane[];
}

/** Which panes of a session take the places of a template, which are to be opened, and which have no place. */
export function planTemplateApplication(
  { slots }: LayoutTemplate,
  session: SessionPanes,
  { byKey, layoutKindOf }: Pick<PaneKindCatalog, 'byKey' | 'layoutKindOf'>,
  closed: readonly ClosedPane[] = [],
): TemplatePlan {
  const panes = new Map(session.panes.map((pane) => [pane.id, pane]));
  const unplaced = listLayoutTabs(reconcilePaneLayout(session, layoutKindOf)).flatMap(({ id }) => panes.get(id) ?? []);
  const candidates = [...closed];
  const take = <T extends { kind: string }>(from: T[], kind: string): T | undefined => {
    const index = from.findIndex((one) => one.kind === kind);
    return index < 0 ? undefined : from.splice(index, 1)[0];
  };
  const reused: TemplatePlan['reused'] = new Map();
  const opens: TemplatePlan['opens'] = [];
  for (const { id, kind } of slots) {
    if (!byKey.has(kind)) continue;
    const pane = take(unplaced, kind);
    if (pane) reused.set(id, pane);
    else {
      const object = take(candidates, kind)?.object;
      opens.push({ slotId: id, kind, ...(object && { object }) });
    }
  }
  return { reused, opens, unplaced };
}

/** The layout that a template means, filled with panes. Those without a place stand in a group at the end. */
export function buildTemplateLayout(
  template: LayoutTemplate,
  panes: ReadonlyMap<string, Pane>,
  leftOver: readonly Pane[],
  layoutKindOf: LayoutKindOf,
): Layout {
  const tabOf = (pane: Pane) => tabOfPane(pane, { layoutKind: layoutKindOf(pane.kind) });
  const groups = template.groups.flatMap((group): LayoutGroup[] => {
    const tabs = group.tabs.flatMap((slot) => panes.get(slot) ?? []).map(tabOf);
    const [first] = tabs;
    if (!first) return [];
    return [
      {
        id: `preset:${group.id}`,
        tabs,
        activePaneId: panes.get(group.activePaneId)?.id ?? first.id,
        preferredWidth: Math.max(MIN_WIDTH, group.width),
        minWidth: MIN_WIDTH,
        pinned: group.pinned,
        ...(group.stackId !== undefined && { stackId: `preset:${group.stackId}` }),
        ...(group.stackWeight !== undefined && { stackWeight: group.stackWeight }),
      },
    ];
  });
  const all = withWholeWeights(groups);
  const [extra] = leftOver;
  if (extra) {
    all.push({
      id: 'preset-extra-panes',
      tabs: leftOver.map(tabOf),
      activePaneId: extra.id,
      preferredWidth: EXTRA_WIDTH,
      minWidth: MIN_WIDTH,
      pinned: false,
    });
  }
  return {
    groups: all,
    activePaneId: panes.get(template.activePaneId ?? '')?.id ?? all[0]?.activePaneId ?? '',
    sizes: Object.fromEntries(all.map(({ id, preferredWidth }) => [id, preferredWidth])),
  };
}

interface Application {
  panes: PanesHandle;
  workSessionId: string;
  template: LayoutTemplate;
  catalog: Pick<PaneKindCatalog, 'byKey' | 'layoutKindOf'>;
  closed?: readonly ClosedPane[];
  /** Closes a pane without a place, unless it refuses. Without this all stay. */
  close?: (pane: Pane) => Promise<boolean>;
}

/** Gives a session the layout of a template. */
export async function applyLayoutTemplate(application: Application): Promise<void> {
  const { panes, workSessionId, template, catalog, closed, close } = application;
  const current = () => sessionPanesOf(panes.getState(), workSessionId);
  const { reused, opens, unplaced } = planTemplateApplication(template, current(), catalog, closed);
  const gone = new Set<string>();
  for (const pane of unplaced) if (await close?.(pane)) gone.add(pane.id);
  const filled = new Map(reused);
  for (const { slotId, kind, object } of opens) {
    const pane = await panes.methods.open({ workSessionId, kind, ...(object && { object }), activate: false });
    // A kind of which a session has one pane only fills one place.
    if (![...filled.values()].some(({ id }) => id === pane.id)) filled.set(slotId, pane);
  }
  const placed = new Set([...filled.values()].map(({ id }) => id));
  // Also what somebody else has opened meanwhile.
  const leftOver = current().panes.filter(({ id }) => !placed.has(id) && !gone.has(id));
  const layout = buildTemplateLayout(template, filled, leftOver, catalog.layoutKindOf);
  if (layout.groups.length > 0) await saveSessionLayout(panes, workSessionId, layout);
  await panes.methods.setArrangement({ workSessionId, arrangement: template.arrangement });
}
