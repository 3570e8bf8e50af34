import type { CodeViewHandle } from '@pierre/diffs/react';
import { pressedKey } from '@vorn/kernel/keys';
import { insidesOfDiff, insidesOfView } from '@vorn/ui/diffs/insides';
import { type RefObject, useEffect } from 'react';
import { shownLines } from './shownLines';

/** What is drawn above and below the view. */
const BESIDE_VIEW = 200;

/**
 * The browser copies only lines that are drawn, also where it has marked more. So those that the mouse has gone over are kept
 * until it begins another selection, and after Ctrl+A the file tells its lines itself.
 */
export function useLongSelection(
  view: RefObject<CodeViewHandle<undefined, undefined> | null>,
  container: RefObject<HTMLElement | null>,
): void {
  useEffect(() => {
    const list = container.current;
    const instance = view.current?.getInstance();
    if (!list || !instance) return undefined;
    const drawn = instance.config;
    insidesOfView(instance).getFitPerfectlyOverscroll = () => drawn.overscrollSize;
    const stop = new AbortController();
    const { signal } = stop;
    let pressedAt: number | undefined;
    let clicked: Element | null = null;
    const press = ({ target, button, shiftKey }: MouseEvent) => {
      // At its scroll bar the list itself is pressed. That, the menu and Shift begin no other selection.
      if (target === list || button !== 0 || shiftKey) return;
      pressedAt = list.scrollTop;
      drawn.overscrollSize = BESIDE_VIEW;
      clicked = (target as Element).closest('diffs-container');
    };
    /** After a click into selected words the browser has no place in the file, and would select the whole pane. */
    const selectFile = (event: KeyboardEvent) => {
      const lines = clicked?.shadowRoot?.querySelector('pre');
      if (pressedKey(event) !== 'KeyA' || !(event.ctrlKey || event.metaKey) || !lines?.isConnected) return;
      event.preventDefault();
      getSelection()?.selectAllChildren(lines);
    };
    const onScroll = () => {
      if (pressedAt === undefined) return;
      drawn.overscrollSize = Math.max(drawn.overscrollSize, BESIDE_VIEW + Math.abs(list.scrollTop - pressedAt));
    };
    const copy = (event: ClipboardEvent) => {
      const shadowRoots = instance.items.flatMap(({ element }) => element?.shadowRoot ?? []);
      const start = getSelection()?.getComposedRanges({ shadowRoots })[0]?.startContainer;
      // What is selected with the mouse begins within a line.
      const isAll = start instanceof HTMLPreElement;
      const file = isAll && instance.items.find(({ element }) => element?.shadowRoot?.contains(start));
      if (!file || file.type !== 'diff') return;
      event.preventDefault();
      const expansions = insidesOfDiff(file).hunksRenderer.getExpandedHunksMap();
      event.clipboardData?.setData('text/plain', shownLines(file.item.fileDiff, expansions).join('\n'));
    };
    list.addEventListener('pointerdown', press, { signal });
    list.addEventListener('scroll', onScroll, { signal });
    list.addEventListener('keydown', selectFile, { signal });
    list.addEventListener('copy', copy, { signal });
    for (const end of ['pointerup', 'pointercancel'])
      window.addEventListener(end, () => void (pressedAt = undefined), { signal });
    return () => stop.abort();
  }, [view, container]);
}
