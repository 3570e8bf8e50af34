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
      const request = reveals.take(chatId);
      if (request) void showSavedPlace(request, viewport).then(request.resolve);
      return undefined;
    };
    serve();
    return reveals.subscribe(serve);
  }, [reveals, chatId, viewport, isComplete]);
}
