/*
 * Returns a ref callback that observes the content's height and animates its parent from the old
 * height to the new one, until the content is detached.
 */
import { useCallback } from 'react';

/** Lets the element around the given one take on a new height in one movement, whatever changed within. */
export function useSmoothHeight() {
  return useCallback((content: HTMLElement | null) => {
    const frame = content?.parentElement;
    if (!content || !frame) return undefined;
    let height: number | undefined;
    let movement: Animation | undefined;
    const observer = new ResizeObserver(() => {
      // The first report only records a height. Later, a change from 200 to 300 animates 200px to
      // 300px; if another comes halfway, the movement starts from the height the frame shows at
      // that moment, so it does not jump.
      const before = movement?.playState === 'running' ? frame.offsetHeight : height;
      height = content.offsetHeight;
      if (before === undefined || before === height || matchMedia('(prefers-reduced-motion: reduce)').matches) return;
      movement?.cancel();
      movement = frame.animate([{ height: `${before}px` }, { height: `${height}px` }], {
        duration: 200,
        easing: 'cubic-bezier(0.32, 0.72, 0, 1)',
      });
    });
    observer.observe(content);
    return () => {
      observer.disconnect();
      movement?.cancel();
    };
  }, []);
}
