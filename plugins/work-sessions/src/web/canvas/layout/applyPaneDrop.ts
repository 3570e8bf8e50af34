import {
  type DropPosition,
  dropGroupOnGroup,
  dropTabOnGroup,
  findTabGroup,
  type Layout,
  layoutColumns,
  moveTabToGroup,
} from '@vorn/plugin-work-sessions/contracts';

/** A rearrangement of panes, whoever asks for it. */
export interface PaneDrop {
  kind: 'pane' | 'group';
  /** The id of the pane or the group. */
  sourceId: string;
  targetKind: 'tab' | 'group';
  targetId: string;
  position: DropPosition;
}

/** The layout after the drop; the same one when the drop does not apply. */
export function applyPaneDrop(layout: Layout, { kind, sourceId, targetKind, targetId, position }: PaneDrop): Layout {
  if (targetKind === 'group') {
    return (kind === 'group' ? dropGroupOnGroup : dropTabOnGroup)(layout, sourceId, targetId, position);
  }
  const tabs = findTabGroup(layout, targetId)?.tabs.map(({ id }) => id) ?? [];
  if (kind === 'group' || (position !== 'before' && position !== 'after') || tabs.length === 0) return layout;
  const targetIndex = tabs.indexOf(targetId) + (position === 'after' ? 1 : 0);
  const sourceIndex = tabs.indexOf(sourceId);
  const isBeforeTarget = sourceIndex >= 0 && sourceIndex < targetIndex;
  return moveTabToGroup(layout, sourceId, targetId, isBeforeTarget ? targetIndex - 1 : targetIndex);
}

/** Which tabs stand where, whatever is active and however wide it is. */
export const layoutStructureKey = ({ groups }: Layout): string =>
  JSON.stringify(
    layoutColumns(groups).map(({ pinned, groups: stacked }) => [
      pinned,
      stacked.map(({ tabs }) => tabs.map(({ id }) => id)),
    ]),
  );
