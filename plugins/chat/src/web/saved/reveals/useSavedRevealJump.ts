import { useEffect } from 'react';
import type { SavedRevealQueue } from './SavedRevealQueue';
import { showSavedPlace } from './showSavedPlace';

/** Shows in a transcript what the window is asked to show of its chat, as soon as all messages are there. */
export function useSavedRevealJump(
  reveals: SavedRevealQueue | undefined,
  chatId: string | null,
  viewport: HTMLElement | null,
  isComplete: boolean,
): void {
  useEffect(() => {
    if (!reveals || chatId === null || !viewport) return undefined;
    const serve = () => {
      if (!isComplete) return reveals.keepWaiting(chatId);
      // A tab behind another one has no size, and nowhere to scroll to.
      const request = viewport.clientHeight > 0 ? reveals.take(chatId) : undefined;
      if (request) void showSavedPlace(request, viewport).then(request.resolve);
      return undefined;
    };
    // Serves for the first time when it begins.
    const observer = new ResizeObserver(serve);
    observer.observe(viewport);
    const stop = reveals.subscribe(serve);
    return () => {
      observer.disconnect();
      stop();
    };
  }, [reveals, chatId, viewport, isComplete]);
}
