import { useThreadViewportStore } from '@assistant-ui/react';
import { useLayoutEffect, useRef } from 'react';
import { useSessionRecord } from '../../runtime/thread/sessionExtras';
import { leaveEnd } from '../scrolling';
import { scrollToMessage } from '../scrollToMessage';

/** Who takes back messages sees the end of what is left; who brings them all back is where these begin again. */
export function useRevertPlace(ids: readonly string[]): void {
  const store = useThreadViewportStore({ optional: true });
  const revertedId = useSessionRecord()?.revert?.messageID;
  const count = useRef(ids.length);
  const takenBack = useRef(revertedId);
  useLayoutEffect(() => {
    const viewport = store?.getState().element.viewport;
    // The kit gets earlier messages then. It would think that the way to them had grown, and scroll up by all that is gone
    // at the end. So it hears first where the view is now.
    if (ids.length < count.current) viewport?.dispatchEvent(new Event('scroll'));
    count.current = ids.length;

    takenBack.current = revertedId ?? takenBack.current;
    const first = takenBack.current;
    if (revertedId !== undefined || first === undefined || !ids.includes(first)) return;
    takenBack.current = undefined;
    if (!viewport || !store?.getState().isAtBottom) return;
    // Else the view would follow to the end of the chat.
    leaveEnd(viewport);
    scrollToMessage(viewport, first);
  }, [store, ids, revertedId]);
}
