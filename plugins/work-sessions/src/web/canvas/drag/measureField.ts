/*
 * Reads the places of the canvas, its visible groups, their strips and their tabs from the DOM,
 * and answers a function that gives them again at a later moment. The layout is read once; later
 * calls only compare scroll offsets with those at the start and shift the stored boxes. So it must
 * run before a preview makes groups or tabs move, and a window resize makes its result stale.
 */
import type { Arrangement } from '@vorn/plugin-work-sessions/contracts';
import type { Box, DropField, DropGroup } from './resolveDropTarget';

const boxOf = (element: Element): Box => {
  const { left, top, right, bottom } = element.getBoundingClientRect();
  return { left, top, right, bottom };
};

/**
 * Content moves left when its scroller goes right, hence the subtraction: 30 scrolled takes a box
 * from 100 to 70.
 */
const shift = <T extends Box>(box: T, by: number): T => ({ ...box, left: box.left - by, right: box.right - by });

interface Scroller {
  element: Element;
  start: number;
}

const scrollerAt = (element: Element | null | undefined): Scroller | undefined =>
  element ? { element, start: element.scrollLeft } : undefined;
const scrolled = (scroller: Scroller | undefined) => (scroller ? scroller.element.scrollLeft - scroller.start : 0);

/** The element of a strip that scrolls its tabs. */
export const tabScroller = (group: Element | null | undefined) =>
  group?.querySelector('[data-slot="tabs-list"]')?.parentElement;

/**
 * Measures once what a drag can meet. What is answered gives the places as they are now: only scrolling moves them, and
 * what makes room for a preview counts as if it had stayed.
 */
export function measureField(
  canvas: HTMLElement,
  arrangement: Arrangement,
  { kind, element }: { kind: 'pane' | 'group'; element: HTMLElement },
): () => DropField {
  const groupElement = element.closest<HTMLElement>('[data-pane-group-id]');
  const groupId = groupElement?.dataset['paneGroupId'] ?? '';
  // For a pane the id is that of its tab, for a group that of the group itself. The groupId names
  // in both cases where the drag came from.
  const source = {
    kind,
    id: kind === 'group' ? groupId : (element.dataset['paneTab'] ?? ''),
    groupId,
    tabWidth: element.getBoundingClientRect().width,
  };
  const track = scrollerAt(canvas.querySelector('[data-carousel-track]'));
  const measured = [...canvas.querySelectorAll<HTMLElement>('[data-pane-group-id]')]
    .filter((one) => one.checkVisibility())
    .map((one) => {
      const column = one.closest<HTMLElement>('[data-column-id]');
      // A group without a strip element uses its own box as the strip.
      const group: DropGroup = {
        ...boxOf(one),
        id: one.dataset['paneGroupId'] ?? '',
        columnId: column?.dataset['columnId'] ?? '',
        strip: boxOf(one.querySelector('[data-pane-group-tabs]') ?? one),
        tabs: [...one.querySelectorAll<HTMLElement>('[data-pane-tab]')].map((tab) => ({
          ...boxOf(tab),
          id: tab.dataset['paneTab'] ?? '',
        })),
      };
      return { group, tabs: scrollerAt(tabScroller(one)), isOnTrack: track?.element.contains(one) === true };
    });
  const bounds = boxOf(canvas);
  return () => ({
    canvas: bounds,
    arrangement,
    source,
    groups: measured.map(({ group, tabs, isOnTrack }) => {
      const byTrack = isOnTrack ? scrolled(track) : 0;
      // Tabs move with the track and with their own strip. After 100 on the track and 20 in the
      // strip, the group and its strip are shifted by 100, the tabs by 120.
      const byTabs = byTrack + scrolled(tabs);
      if (byTrack === 0 && byTabs === 0) return group;
      const moved = shift(group, byTrack);
      return { ...moved, strip: shift(group.strip, byTrack), tabs: group.tabs.map((tab) => shift(tab, byTabs)) };
    }),
  });
}
