/*
 * Draws a layout as columns and turns what people do there into layout changes. The stored layout
 * loses its popped-out tabs, is fitted to narrow panes when tiled, and becomes column geometry for
 * the measured width; each column is then drawn by a PaneIsland. Changes go the other way: move
 * requests, drops and resizes are applied to the stored layout through the context's actions,
 * never to the derived ones. Pane content is drawn by PaneHosts beside the columns. Listeners that
 * outlive a render read the current values from one ref.
 */
import {
  type Arrangement,
  type ColumnGeometry,
  computeLayoutGeometry,
  findTabGroup,
  type Layout,
  LAYOUT_GAP,
  listLayoutTabs,
  neighbourGroupInDirection,
  setColumnWidth,
} from '@vorn/plugin-work-sessions/contracts';
import { type ReactNode, useCallback, useEffect, useLayoutEffect, useMemo, useRef, useState } from 'react';
import { giveKeyboard } from '../../keyboard/giveKeyboard';
import { giveFreeKeyboard, useKeyboardInFront } from '../../keyboard/keyboardInFront';
import { useShortcutHintLabels } from '../../shortcuts/shortcutHints';
import { afterPaint } from '../afterPaint';
import { applyPaneDrop, layoutStructureKey, type PaneDrop } from '../layout/applyPaneDrop';
import { useCanvas } from '../canvasContext';
import { useCarousel } from '../carousel/useCarousel';
import { keepWidthsAsDrawn, shiftColumnBoundary } from '../layout/columnWidths';
import { keepNarrow } from '../layout/keepNarrow';
import { watchPaneDrags } from '../drag/watchPaneDrags';
import { paneMoveRequests } from '../../panes/moveRequests';
import { PaneIsland } from './PaneIsland';
import { PaneHosts } from '../slots/PaneHosts';
import { hidePoppedOutTabs } from '../layout/poppedOutPanes';
import { useGroupExpansion } from './useGroupExpansion';
import { watchContentFocus } from '../slots/watchContentFocus';

/**
 * Stands in for the first render only, before there is an element to measure.
 */
const UNMEASURED_WIDTH = 960;
/** Between pinned columns and the track: padding and a hairline. */
const PINNED_EDGE = 5;

function useMeasuredWidth() {
  const element = useRef<HTMLDivElement>(null);
  const [width, setWidth] = useState(UNMEASURED_WIDTH);
  // A layout effect, so that the real width is set before the browser paints and the assumed one
  // is not seen.
  useLayoutEffect(() => {
    const measure = () => {
      const measured = element.current?.clientWidth;
      // A canvas that is not displayed measures 0. The last width is kept then, or the columns
      // would be computed for no room at all.
      if (measured) setWidth(measured);
    };
    measure();
    const observer = new ResizeObserver(measure);
    if (element.current) observer.observe(element.current);
    return () => observer.disconnect();
  }, []);
  return { element, width };
}

/** The layout after a drop, or as it was when the drop moves nothing. */
function dropInLayout(layout: Layout, drop: PaneDrop): Layout {
  // When the structure is the same, the very object that came in is returned. canDrop relies on
  // this: it compares by identity to tell whether a drop would move anything.
  const next = applyPaneDrop(layout, drop);
  return layoutStructureKey(next) === layoutStructureKey(layout) ? layout : next;
}

interface CanvasLayoutProps {
  layout: Layout;
  arrangement: Arrangement;
  renderPane: (paneId: string, isVisible: boolean) => ReactNode;
}

/** The panes of a session as columns of tab groups. */
export function CanvasLayout({ layout, arrangement, renderPane }: CanvasLayoutProps) {
  const { workSessionId, actions, poppedOut, panes, kinds } = useCanvas();
  const { element, width } = useMeasuredWidth();
  const shown = useMemo(() => hidePoppedOutTabs(layout, poppedOut), [layout, poppedOut]);
  // Only tiles make room for panes that ask for a width. A missing pane, or a kind that states no
  // width, yields undefined here.
  const roomy = useMemo(() => {
    const widthOf = (paneId: string) => {
      const pane = panes.get(paneId);
      return pane && kinds.byKey.get(pane.kind)?.implementation?.width?.(pane);
    };
    return arrangement === 'tiles' ? keepNarrow(shown, width, widthOf) : shown;
  }, [shown, arrangement, width, panes, kinds]);
  const columns = useMemo(() => computeLayoutGeometry(roomy, arrangement, width), [roomy, arrangement, width]);
  const activeGroup = findTabGroup(shown, shown.activePaneId);
  const { canExpand, isExpanded, setExpanded } = useGroupExpansion(arrangement, shown.groups.length);
  // Only the fact of being expanded is kept; which group fills the canvas follows from the active
  // pane. Activating a pane of another group therefore moves the expansion there.
  const expandedGroup = isExpanded ? activeGroup : undefined;
  const tabIds = useMemo(() => listLayoutTabs(layout).map(({ id }) => id), [layout]);
  const shortcutHints = useShortcutHintLabels('pane', tabIds);

  const expandedGroupId = expandedGroup?.id;
  const toggleExpanded = useCallback(
    (groupId: string, paneId: string) => {
      const isShown = expandedGroupId === groupId;
      // The expanded group is derived from the active pane, so without this the group that was
      // active before would fill the canvas.
      if (!isShown) actions.activatePane(paneId);
      setExpanded(!isShown);
    },
    [expandedGroupId, actions, setExpanded],
  );
  // The effects below subscribe once for as long as the session and its actions stay. They read
  // this ref, since the values in their closures would be those of an older render.
  const latest = useRef({ layout, shown, poppedOut, arrangement });
  latest.current = { layout, shown, poppedOut, arrangement };

  useEffect(
    () =>
      paneMoveRequests.forWorkSession(workSessionId)(({ paneId, direction }) => {
        const { shown: current, poppedOut: windows = {} } = latest.current;
        // A pane in its own window cannot be moved. Neighbours are sought among what is shown,
        // while the drop itself is applied to the stored layout, which still holds the popped-out
        // tabs.
        const place = paneId in windows ? undefined : neighbourGroupInDirection(current, paneId, direction);
        if (!place) return;
        const { targetGroupId: targetId, position } = place;
        const drop = { kind: 'pane', sourceId: paneId, targetKind: 'group', targetId, position } as const;
        actions.changeLayout((now) => dropInLayout(now, drop));
      }),
    [workSessionId, actions],
  );
  useEffect(
    () =>
      watchPaneDrags(element.current as HTMLDivElement, {
        arrangement: () => latest.current.arrangement,
        canDrop: (drop) => dropInLayout(latest.current.layout, drop) !== latest.current.layout,
        onDrop(drop) {
          actions.changeLayout((now) => dropInLayout(now, drop));
          // The drop is worked out a second time because the ref changes only with the next
          // render, so it cannot be relied on to hold the new active pane yet.
          giveKeyboard(dropInLayout(latest.current.layout, drop).activePaneId);
        },
        onReturn: giveFreeKeyboard,
      }),
    [element, actions],
  );
  useEffect(
    () =>
      watchContentFocus(element.current as HTMLDivElement, (paneId) => {
        // Focus that moves about within the active pane changes nothing, so it must not cause
        // another activation.
        if (paneId !== latest.current.shown.activePaneId) actions.activatePane(paneId);
      }),
    [element, actions],
  );
  useKeyboardInFront(shown.activePaneId || undefined);
  const activeGroupId = activeGroup?.id;
  const { track, onPointerDown } = useCarousel(element, arrangement === 'carousel', shown, activeGroupId);

  // In the carousel a column changes its own width: 400 wide and dragged by 50, it asks for 450.
  // Otherwise the boundary with the next column moves, and without a next column nothing happens.
  const resize = (column: ColumnGeometry, next: ColumnGeometry | undefined) => (offset: number) => {
    // All reports of one drag count from where it began, which is this layout.
    if (arrangement === 'carousel') {
      actions.changeLayout(() => setColumnWidth(layout, column.groups[0]?.id ?? '', column.width + offset));
    } else if (next) {
      // Who drags beside a narrow column begins with the widths that they see.
      const asSeen = roomy === shown ? layout : keepWidthsAsDrawn(layout, columns);
      actions.changeLayout(() => shiftColumnBoundary(asSeen, column, next, offset));
    }
  };
  const renderColumn = (column: ColumnGeometry, index: number) => {
    // Looked up among all columns, because index counts only within the pinned or the unpinned
    // area.
    const next = columns[columns.indexOf(column) + 1];
    // The last column has no neighbour to trade width with, which matters only outside the
    // carousel, where columns share the canvas.
    const canResize = !isExpanded && (arrangement === 'carousel' || next !== undefined);
    return (
      <PaneIsland
        key={column.id}
        column={column}
        order={index}
        layout={layout}
        arrangement={arrangement}
        activeGroupId={activeGroupId}
        expandedGroupId={expandedGroupId}
        onToggleExpand={canExpand ? toggleExpanded : undefined}
        shortcutHints={shortcutHints}
        onResize={canResize ? resize(column, next) : undefined}
      />
    );
  };
  // Outside the carousel a pinned column stands among the others.
  const isPinned = ({ pinned }: ColumnGeometry) => arrangement === 'carousel' && pinned;
  const pinned = columns.filter(isPinned);
  const unpinned = columns.filter((column) => !isPinned(column));
  // Starts one gap short, as n columns have n - 1 gaps between them: three of 300 make 900, two
  // gaps and the pinned edge. If this exceeds the canvas, the track has a scroll bar.
  const columnsWidth = columns.reduce((sum, column) => sum + column.width + LAYOUT_GAP, PINNED_EDGE - LAYOUT_GAP);
  // An area is hidden when it is empty or when the expanded group stands in the other one. It
  // stays in the page, so the track that the carousel holds on to remains the same element.
  const isHidden = (area: readonly ColumnGeometry[]) =>
    area.length === 0 ||
    (expandedGroup !== undefined && !area.some(({ groups }) => groups.some(({ id }) => id === expandedGroup.id)));

  return (
    <div
      ref={element}
      // What a drag has changed is stored once it is seen.
      onLostPointerCapture={() => void afterPaint(actions.flush)}
      data-qa-id="vorn-chat-pane-canvas"
      data-arrangement={arrangement}
      data-expanded={isExpanded}
      className="relative flex size-full min-h-0 min-w-0 gap-1"
    >
      <PaneHosts
        layout={layout}
        arrangement={arrangement}
        paneIds={listLayoutTabs(shown).flatMap(({ id }) => (poppedOut && id in poppedOut ? [] : [id]))}
        renderPane={(id) => renderPane(id, findTabGroup(shown, id)?.activePaneId === id)}
      />
      <div
        data-qa-id="chat-pane-pinned"
        hidden={isHidden(pinned)}
        // Pinned columns end where the others do, above the scroll bar.
        className={areaClass(
          isExpanded,
          `flex-none border-r border-hairline pr-1 ${columnsWidth > width ? 'pb-2' : ''}`,
        )}
      >
        {pinned.map(renderColumn)}
      </div>
      <div
        ref={track}
        onPointerDown={onPointerDown}
        data-qa-id={arrangement === 'carousel' ? 'chat-pane-carousel-track' : undefined}
        data-carousel-track={(arrangement === 'carousel' && !isExpanded) || undefined}
        hidden={isHidden(unpinned)}
        className={areaClass(
          isExpanded,
          arrangement === 'carousel' ? '-m-px flex-1 overflow-x-auto p-px [overflow-anchor:none]' : 'flex-1',
        )}
      >
        {unpinned.map(renderColumn)}
      </div>
    </div>
  );
}

/**
 * An expanded area takes the full width and drops its own classes, among them those that let the
 * track scroll.
 */
const areaClass = (isExpanded: boolean, own: string) => `flex min-h-0 min-w-0 gap-1 ${isExpanded ? 'flex-1' : own}`;
