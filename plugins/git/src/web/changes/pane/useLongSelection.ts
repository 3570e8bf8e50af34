import type { CodeViewHandle } from '@pierre/diffs/react';
import { type RefObject, useEffect } from 'react';

/** What is drawn above and below the view. */
const BESIDE_VIEW = 200;

/**
 * Keeps the lines that the mouse has gone over drawn until it is pressed again: the browser copies only those, also where it
 * has marked more.
 */
export function useLongSelection(
  view: RefObject<CodeViewHandle<undefined, undefined> | null>,
  container: RefObject<HTMLElement | null>,
): void {
  useEffect(() => {
    const list = container.current;
    const drawn = view.current?.getInstance()?.config;
    if (!list || !drawn) return undefined;
    const stop = new AbortController();
    const { signal } = stop;
    let pressedAt: number | undefined;
    const press = ({ target }: Event) => {
      // The list itself is pressed at its scroll bar.
      pressedAt = target === list ? undefined : list.scrollTop;
      drawn.overscrollSize = BESIDE_VIEW;
    };
    const onScroll = () => {
      if (pressedAt === undefined) return;
      drawn.overscrollSize = Math.max(drawn.overscrollSize, BESIDE_VIEW + Math.abs(list.scrollTop - pressedAt));
    };
    list.addEventListener('pointerdown', press, { signal });
    list.addEventListener('scroll', onScroll, { signal });
    for (const end of ['pointerup', 'pointercancel'])
      window.addEventListener(end, () => void (pressedAt = undefined), { signal });
    return () => stop.abort();
  }, [view, container]);
}
