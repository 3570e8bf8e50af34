/*
 * Draws one column: its groups from top to bottom, a separator between neighbours and, where
 * allowed, a handle for the column's width. Sizes come from the computed geometry, while the tabs
 * of a group are taken from the stored layout. A moved separator goes back as a layout change
 * through the canvas context; a moved handle goes to the callback of the parent, which knows the
 * neighbouring columns.
 */
import {
  type Arrangement,
  type ColumnGeometry,
  findGroupById,
  type GroupGeometry,
  type Layout,
  setStackSplit,
} from '@vorn/plugin-work-sessions/contracts';
import { ResizableHandle } from '@vorn/ui';
import { Fragment } from 'react';
import { useCanvas } from '../canvasContext';
import { PaneGroup } from './PaneGroup';
import { StackResizeSeparator } from './StackResizeSeparator';

interface PaneIslandProps {
  column: ColumnGeometry;
  /** The place in its area. */
  order: number;
  /** With all tabs, also those of panes in windows of their own. */
  layout: Layout;
  arrangement: Arrangement;
  activeGroupId: string | undefined;
  /**
   * May name a group of another column; this one is then hidden as a whole.
   */
  expandedGroupId: string | undefined;
  /** Makes a group fill the canvas, or ends that. Absent while there is only one. */
  onToggleExpand: ((groupId: string, paneId: string) => void) | undefined;
  shortcutHints: ReadonlyMap<string, string>;
  /** Absent while the column cannot be resized. */
  onResize: ((offset: number) => void) | undefined;
}

/** One group, or several on top of each other. */
export function PaneIsland({
  column: { id, groups, pinned, width },
  order,
  layout,
  arrangement,
  activeGroupId,
  expandedGroupId,
  onToggleExpand,
  shortcutHints,
  onResize,
}: PaneIslandProps) {
  const { changeLayout } = useCanvas().actions;
  const isExpanded = expandedGroupId !== undefined;
  // False for undefined, so without an active group no column is raised above the others.
  const holds = (groupId: string | undefined) => groups.some((group) => group.id === groupId);

  const renderGroup = (group: GroupGeometry, index: number) => {
    // Undefined for the lowest group, so three groups get two separators. While a group is
    // expanded there are none, as its neighbours are hidden.
    const lower = groups[index + 1];
    // The geometry's own tabs serve only when the stored layout does not know the group. Only the
    // top group offers the pin, since pinning concerns the whole column.
    return (
      <Fragment key={group.id}>
        <PaneGroup
          id={group.id}
          heightWeight={group.heightWeight}
          shownTab={group.pane}
          tabs={findGroupById(layout, group.id)?.tabs ?? group.tabs}
          isActive={group.id === activeGroupId}
          isAlone={layout.groups.length === 1}
          isHidden={isExpanded && group.id !== expandedGroupId}
          isExpanded={group.id === expandedGroupId}
          onToggleExpand={onToggleExpand}
          showsPin={arrangement === 'carousel' && index === 0}
          isPinned={pinned}
          shortcutHints={shortcutHints}
        />
        {lower && !isExpanded && (
          <StackResizeSeparator
            upperGroup={group}
            lowerGroup={lower}
            groupCount={groups.length}
            onCommit={(ratio) => changeLayout((shown) => setStackSplit(shown, group.id, lower.id, ratio))}
          />
        )}
      </Fragment>
    );
  };
  // Hidden columns stay mounted, so their groups keep their state while another one fills the
  // canvas. The column with the active group, like a pinned one, is raised above its neighbours.
  return (
    <div
      data-column-id={id}
      data-column-order={order}
      data-pinned={pinned || undefined}
      hidden={isExpanded && !holds(expandedGroupId)}
      style={{ width: isExpanded ? '100%' : width, zIndex: pinned || holds(activeGroupId) ? 1 : undefined }}
      className="relative flex min-h-0 flex-none flex-col"
    >
      {groups.map(renderGroup)}
      {onResize && <ResizableHandle onResize={onResize} ariaLabel="Resize column" />}
    </div>
  );
}
