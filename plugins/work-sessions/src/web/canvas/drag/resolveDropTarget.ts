/*
 * Turns a pointer position and the measured field into the drop it means, the area to preview and
 * the groups that make room. It is pure geometry: resolveDropTarget finds the group under the
 * pointer, then tabTarget handles places within a strip and groupTarget those in or beside a
 * group. The previous target can be passed in and is kept while the pointer stays on its preview
 * or has barely moved, which prevents flicker. A kept target retains its drop object, and callers
 * may compare that by identity.
 */
import { type Arrangement, dropPosition, LAYOUT_GAP } from '@vorn/plugin-work-sessions/contracts';
import type { PaneDrop } from '../layout/applyPaneDrop';

export interface Point {
  x: number;
  y: number;
}

export interface Box {
  left: number;
  top: number;
  right: number;
  bottom: number;
}

export interface DropGroup extends Box {
  id: string;
  columnId: string;
  strip: Box;
  tabs: readonly (Box & { id: string })[];
}

/** What a drag can meet: everything that can be seen of the canvas. */
export interface DropField {
  canvas: Box;
  arrangement: Arrangement;
  /**
   * A stack is not stored as such: it is the set of groups here that have the same columnId.
   */
  groups: readonly DropGroup[];
  source: Pick<PaneDrop, 'kind'> & { id: string; groupId: string; tabWidth: number };
}

type Side = PaneDrop['position'];

/** A group that makes room: it moves away from that side of it, or is cut off there. */
interface Room {
  groupId: string;
  side: Side;
  space: number;
}

export interface DropTarget {
  drop: PaneDrop;
  /** Where the pane will be. */
  area: Box;
  rooms: readonly Room[];
  /** The drop is beside a whole column. */
  isWhole: boolean;
  /** The pointer when this was last meant. */
  point: Point;
}

/** Above the canvas, where a group can be split upwards. */
const ABOVE_BAND = 56;
const RIGHT_ZONE = 24;
const SLACK = 6;
const EDGE_TOLERANCE = 4;
/**
 * Measured from the last point where the current target was meant. A move that is too short leaves
 * that point alone, so several small moves in one direction add up and do switch.
 */
const MIN_TRAVEL = 12;
const MAX_TAB_SPACE = 160;

const isWithin = ({ x, y }: Point, { left, top, right, bottom }: Box, slack = 0) =>
  x >= left - slack && x <= right + slack && y >= top - slack && y <= bottom + slack;
const spansX = ({ x }: Point, { left, right }: Box) => x >= left && x <= right;
const spansY = ({ y }: Point, { top, bottom }: Box) => y >= top && y <= bottom;
/**
 * Whether two edges count as touching: 804 after 800 gives 4 and does; a gap of 10 does not. The
 * lower bound allows for an overlap by rounding.
 */
const follows = (gap: number) => gap >= -1 && gap <= 5;
const isSame = (one: number, other: number) => Math.abs(one - other) <= 1;
const clip = (box: Box, { left, top, right, bottom }: Box): Box => ({
  left: Math.max(box.left, left),
  top: Math.max(box.top, top),
  right: Math.min(box.right, right),
  bottom: Math.min(box.bottom, bottom),
});

/** Neighbours share an edge: a drop before one of them is one after the other. */
function snapToNeighbour(groups: readonly DropGroup[], group: DropGroup, position: Side, pointer: Point) {
  // For "before", the neighbour must also span the pointer's height, which picks the right group
  // out of a stack on the left. Before a group at 404 thus becomes after the one that ends at 400.
  const neighbour =
    position === 'before'
      ? groups.find((one) => one !== group && follows(group.left - one.right) && spansY(pointer, one))
      : position === 'above'
        ? groups.find(
            (one) =>
              one !== group &&
              follows(group.top - one.bottom) &&
              isSame(one.left, group.left) &&
              isSame(one.right, group.right),
          )
        : undefined;
  // Nothing touches the group on that side, for example at the left edge of the canvas, so the
  // position stays as wanted.
  if (!neighbour) return { group, position };
  return { group: neighbour, position: position === 'before' ? ('after' as const) : ('below' as const) };
}

/** The preview of a drop covers what is beneath: whoever stays on it means it. */
function isOnPreview({ canvas, groups }: DropField, { drop, area, isWhole }: DropTarget, pointer: Point): boolean {
  // The area of such a drop is the entire group. If it held the pointer, its edges could no longer
  // be reached to split it.
  if (drop.position === 'inside') return false;
  const target = groups.find(({ id, tabs }) => id === drop.targetId || tabs.some((tab) => tab.id === drop.targetId));
  // The slack around a preview must not reach into a foreign place: a tab preview holds only
  // within its strip, a split only within its group. A preview beside a whole column may lie over
  // two columns, so the canvas is its limit.
  const limit = drop.targetKind === 'tab' ? target?.strip : isWhole ? canvas : target;
  const { left, top, right, bottom } = area;
  const grown = { left: left - SLACK, top: top - SLACK, right: right + SLACK, bottom: bottom + SLACK };
  return limit !== undefined && isWithin(pointer, clip(grown, limit));
}

/**
 * What letting go at the pointer would do; undefined for nothing. `current` is what shows: it stays until the pointer
 * clearly means something else.
 */
export function resolveDropTarget(field: DropField, pointer: Point, current?: DropTarget): DropTarget | undefined {
  const { canvas, arrangement, groups, source } = field;
  // With the canvas at 100, the band reaches from 44 up to the edge: 80 counts and 30 does not.
  // The 0 excludes positions outside the window.
  const isAbove =
    pointer.y < canvas.top && pointer.y >= Math.max(0, canvas.top - ABOVE_BAND) && spansX(pointer, canvas);
  const isAtRight =
    pointer.x >= canvas.right - RIGHT_ZONE && pointer.x <= canvas.right + EDGE_TOLERANCE && spansY(pointer, canvas);
  if (!isAbove && !isAtRight && !isWithin(pointer, canvas)) return undefined;

  // Groups that are scrolled out of view must not count as the last one, or appending would go
  // beside a group nobody sees.
  const visible = groups.filter(({ left, right }) => right > canvas.left && left < canvas.right);
  // On equal right edges the earlier group stays, so a stack is represented by its first one here.
  const last = visible.reduce<DropGroup | undefined>(
    (most, one) => (most && most.right >= one.right ? most : one),
    undefined,
  );
  if (!last) return undefined;
  const isAppending = isAtRight || (arrangement === 'carousel' && pointer.x >= last.right && isWithin(pointer, canvas));
  const columnOf = ({ columnId }: DropGroup) => groups.filter((one) => one.columnId === columnId);
  // Prefers a group that is not the source's, as a drop on the own group is often refused. A
  // column with only the source falls back to that one.
  const otherOf = (column: readonly DropGroup[]) => column.find(({ id }) => id !== source.groupId) ?? column[0];

  // An exact hit goes first; the second search with tolerance catches a pointer in the gap between
  // two groups. Above the canvas, the first search takes only groups that touch its top.
  const hit = isAppending
    ? otherOf(columnOf(last))
    : (groups.find((one) => (isAbove ? one.top <= canvas.top + 1 && spansX(pointer, one) : isWithin(pointer, one))) ??
      groups.find((one) => isWithin(pointer, one, EDGE_TOLERANCE)));
  if (!hit) return undefined;

  // Only panes go between tabs. A dragged group over a strip gets the meaning of the group below
  // it. The slack lets the pointer slip a little under the strip.
  const isOverStrip =
    !isAbove && !isAppending && source.kind === 'pane' && pointer.y <= hit.strip.bottom + SLACK && spansX(pointer, hit);
  const size = { left: hit.left, top: hit.top, width: hit.right - hit.left, height: hit.bottom - hit.top };
  const zone = dropPosition('group', pointer.x, pointer.y, size);

  // The preview of a split can cover the strip of its group. Without this exception it would hold
  // the pointer there and the tabs could not be reached.
  const leavesForStrip =
    isOverStrip && current?.drop.targetKind === 'group' && ['above', 'below'].includes(current.drop.position);
  if (current && !isAbove && !isAppending && !leavesForStrip && isOnPreview(field, current, pointer)) {
    return { ...current, point: pointer };
  }

  // Inside the canvas the upper zone of a group means "inside"; splitting upwards needs the band
  // above the canvas. That keeps the space just below the tabs from splitting the group.
  const next = isOverStrip
    ? tabTarget(field, hit, pointer)
    : groupTarget(
        field,
        hit,
        isAppending ? 'after' : isAbove ? 'above' : zone === 'above' ? 'inside' : zone,
        pointer,
        isAbove,
      );
  const isUnchanged =
    current !== undefined &&
    next?.drop.targetId === current.drop.targetId &&
    next.drop.position === current.drop.position &&
    next.isWhole === current.isWhole;
  // The spread keeps the same drop, area and rooms and renews only the point. The caller sees the
  // identical drop object and leaves the preview as it is.
  if (isUnchanged) return { ...current, point: pointer };
  // Without a current target the distance is infinite, so the first meaning shows at once.
  const travelled = current ? Math.hypot(pointer.x - current.point.x, pointer.y - current.point.y) : Infinity;
  return travelled < MIN_TRAVEL && !isAbove && !isAppending && !isOverStrip ? current : next;
}

/** Between two tabs of a strip. */
function tabTarget({ source }: DropField, group: DropGroup, pointer: Point): DropTarget | undefined {
  const others = group.tabs.filter(({ id }) => id !== source.id);
  // The first tab whose middle is right of the pointer takes the pane before it. If there is none,
  // the pane goes after the last one.
  const next = others.find(({ left, right }) => (left + right) / 2 > pointer.x);
  const tab = next ?? others.at(-1);
  // A strip without other tabs takes the pane as the group does.
  if (!tab) return undefined;
  const position = next ? 'before' : 'after';
  const space = Math.min(MAX_TAB_SPACE, source.tabWidth);
  const left = next ? tab.left : tab.right + LAYOUT_GAP;
  const drop = { kind: 'pane', sourceId: source.id, targetKind: 'tab', targetId: tab.id, position } as const;
  const area = { left, right: left + space, top: tab.top, bottom: tab.bottom };
  // No rooms are listed, because showDropPreview works out from the area which tabs move aside.
  return { drop, area, rooms: [], isWhole: false, point: pointer };
}

function groupTarget(
  { groups, source }: DropField,
  hit: DropGroup,
  wanted: Side,
  pointer: Point,
  isAboveCanvas: boolean,
): DropTarget | undefined {
  const snapped = isAboveCanvas ? { group: hit, position: wanted } : snapToNeighbour(groups, hit, wanted, pointer);
  const { position } = snapped;
  const column = groups.filter(({ columnId }) => columnId === snapped.group.columnId);
  const isBeside = position === 'before' || position === 'after';
  // A drop beside a stack concerns the whole column, so another of its groups can stand for it.
  // This is what lets the only tab of a stacked group leave its stack: the target is then not its
  // own group.
  const group = (isBeside && column.length > 1 && column.find(({ id }) => id !== source.groupId)) || snapped.group;

  const isOwn = group.id === source.groupId;
  // On its own group only a pane with other tabs next to it has something to do, namely to split
  // off. Moving the group onto itself or the pane into its own group would change nothing.
  if (isOwn && (source.kind === 'group' || position === 'inside' || group.tabs.length === 1)) return undefined;

  const top = Math.min(...column.map((one) => one.top));
  const bottom = Math.max(...column.map((one) => one.bottom));
  const extentOf = (one: DropGroup) => groups.filter(({ columnId }) => columnId === one.columnId);
  // The column on the right shares in making room only if it starts and ends at the same heights,
  // as the area spans both. A left neighbour needs no search here, since "before" has already been
  // turned into "after" it.
  const neighbour =
    position === 'after'
      ? groups.find((one) => {
          const others = extentOf(one);
          return (
            follows(one.left - group.right) &&
            isSame(Math.min(...others.map((other) => other.top)), top) &&
            isSame(Math.max(...others.map((other) => other.bottom)), bottom)
          );
        })
      : undefined;

  const [width, height] = [group.right - group.left, group.bottom - group.top];
  const drop: PaneDrop = {
    kind: source.kind,
    sourceId: source.id,
    targetKind: 'group',
    targetId: group.id,
    position,
  };
  const result = (area: Box, rooms: Room[], isWhole: boolean) => ({ drop, area, rooms, isWhole, point: pointer });
  if (position === 'inside') return result(group, [], false);
  if (!isBeside) {
    // In a group from 100 to 900 the space is 400, so a drop below shows from a gap after 500 down
    // to 900.
    const space = height / 2;
    const area =
      position === 'above'
        ? { ...group, bottom: group.top + space - LAYOUT_GAP }
        : { ...group, top: group.bottom - space + LAYOUT_GAP };
    return result(area, [{ groupId: group.id, side: position, space }], false);
  }
  const roomsOf = (ones: readonly DropGroup[], side: Side, space: number) =>
    ones.map(({ id }) => ({ groupId: id, side, space }));
  if (neighbour) {
    // Each side gives a third. Columns at 404 to 800 and 804 to 1200 give 132 each, so the area
    // runs from 668 to 936, less a gap at both ends.
    const [own, next] = [width / 3, (neighbour.right - neighbour.left) / 3];
    const area = {
      left: group.right - own + LAYOUT_GAP,
      right: neighbour.left + next - LAYOUT_GAP,
      top,
      bottom,
    };
    return result(area, [...roomsOf(column, 'after', own), ...roomsOf(extentOf(neighbour), 'before', next)], true);
  }
  // Without a matching neighbour the column alone gives up half its width: one from 804 to 1200
  // gives 198.
  const space = width / 2;
  const edges =
    position === 'before'
      ? { left: group.left, right: group.left + space - LAYOUT_GAP }
      : { left: group.right - space + LAYOUT_GAP, right: group.right };
  return result({ ...edges, top, bottom }, roomsOf(column, position, space), column.length > 1);
}
