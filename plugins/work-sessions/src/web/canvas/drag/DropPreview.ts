/*
 * Draws what people see during a drag: a ghost at the pointer and a preview box where the drop
 * would go. Both are elements appended to the body and placed in window coordinates, without going
 * through React. The preview also marks groups or tabs of the canvas with data attributes and a
 * CSS property so that they make room. Whoever shows a preview must call the function it answers
 * before showing the next, or the marks and the box stay behind.
 */
import { LAYOUT_GAP } from '@vorn/plugin-work-sessions/contracts';
import type { Box, DropField, DropTarget, Point } from './resolveDropTarget';

const GHOST_DISTANCE = 14;
const WINDOW_MARGIN = 8;

function floatingElement(className: string, qaId: string): HTMLElement {
  const element = document.createElement('div');
  element.className = className;
  element.dataset['qaId'] = qaId;
  element.ariaHidden = 'true';
  // Being inert keeps the element out of hit testing and focus, so it does not become the target
  // of the pointer it lies under.
  element.inert = true;
  return element;
}

function textElement(tag: 'span' | 'small', text: string): HTMLElement {
  const element = document.createElement(tag);
  element.textContent = text;
  if (tag === 'span') element.className = 'max-w-full truncate';
  return element;
}

/** A small tab that follows the pointer. */
export class DragGhost {
  readonly title: string;
  readonly #element = floatingElement('pane-drag-ghost', 'chat-pane-drag-preview');

  constructor(tab: Element | null, tabCount: number | undefined) {
    this.title = tab?.querySelector('[role=tab]')?.textContent || 'Pane group';
    const icon = tab?.querySelector('svg')?.cloneNode(true);
    if (icon) this.#element.append(icon);
    this.#element.append(textElement('span', this.title));
    if (tabCount !== undefined)
      this.#element.append(textElement('small', `${tabCount} ${tabCount === 1 ? 'tab' : 'tabs'}`));
    document.body.append(this.#element);
  }

  moveTo({ x, y }: Point): void {
    // The size can be read because the constructor has already put the element into the document.
    const { offsetWidth, offsetHeight } = this.#element;
    // In a window 1000 wide, a ghost of 120 has room 880: a pointer at 990 gives min(1004, 872),
    // so 872. The outer max wins when the ghost is larger than the window, which keeps its left or
    // top edge visible.
    const place = (at: number, room: number) =>
      Math.max(WINDOW_MARGIN, Math.min(at + GHOST_DISTANCE, room - WINDOW_MARGIN));
    const left = place(x, innerWidth - offsetWidth);
    const top = place(y, innerHeight - offsetHeight);
    this.#element.style.transform = `translate(${left}px, ${top}px) rotate(-2deg)`;
  }

  remove(): void {
    this.#element.remove();
  }
}

/** Shows where a drop goes, and lets its neighbours make room. Answers how to undo that. */
export function showDropPreview(
  canvas: HTMLElement,
  { canvas: bounds, groups, source }: DropField,
  { drop, area, rooms }: DropTarget,
  title: string,
): () => void {
  const marked: HTMLElement[] = [];
  // Each marked element is noted, so the undo reaches exactly those even if the canvas has changed
  // since.
  const makeRoom = (element: HTMLElement | null, name: 'dropRoom' | 'tabRoom', value: string, space: number) => {
    if (!element) return;
    element.dataset[name] = value;
    element.style.setProperty('--pane-drop-space', `${space}px`);
    marked.push(element);
  };
  const find = (name: string, id: string) => canvas.querySelector<HTMLElement>(`[${name}="${CSS.escape(id)}"]`);
  for (const { groupId, side, space } of rooms) makeRoom(find('data-pane-group-id', groupId), 'dropRoom', side, space);

  const preview = floatingElement('pane-drop-preview', 'chat-pane-drop-preview');
  const icon = drop.targetKind === 'tab' && find('data-pane-tab', source.id)?.querySelector('svg')?.cloneNode(true);
  if (icon) preview.append(icon);
  preview.append(textElement('span', title));
  let limits: Box = bounds;
  if (drop.targetKind === 'tab') {
    preview.dataset['inStrip'] = 'true';
    const group = groups.find(({ tabs }) => tabs.some(({ id }) => id === drop.targetId));
    if (group) limits = group.strip;
    for (const { id, left } of group?.tabs ?? []) {
      // Tabs from the insertion point on move aside by the preview's width and a gap; the pixel of
      // tolerance absorbs fractional positions. The dragged tab itself gets no mark.
      if (id !== source.id && left >= area.left - 1)
        makeRoom(find('data-pane-tab', id), 'tabRoom', 'true', area.right - area.left + LAYOUT_GAP);
    }
  } else preview.append(textElement('small', drop.position === 'inside' ? 'Add to tab group' : 'Split here'));
  // Cuts the box to the strip for a tab drop, otherwise to the canvas. An area from 350 to 450 in
  // a strip that ends at 400 shows as 50 wide.
  const left = Math.max(area.left, limits.left);
  const top = Math.max(area.top, limits.top);
  Object.assign(preview.style, {
    left: `${left}px`,
    top: `${top}px`,
    width: `${Math.min(area.right, limits.right) - left}px`,
    height: `${Math.min(area.bottom, limits.bottom) - top}px`,
  });
  document.body.append(preview);

  return () => {
    preview.remove();
    // Clears both marks on each element, since the list does not say which of them was set.
    for (const element of marked) {
      delete element.dataset['dropRoom'];
      delete element.dataset['tabRoom'];
      element.style.removeProperty('--pane-drop-space');
    }
  };
}
