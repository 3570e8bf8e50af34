import { useDomainState } from '@vorn/kernel/react';
import { sessionsWindowObject } from '@vorn/plugin-work-sessions/contracts';
import { useEffect } from 'react';
import { z } from 'zod';

/** In the storage that ends with the window: a new one begins with nothing open. */
const SHOWN_KEY = 'vorn.work-sessions.shown';
const Shown = z.object({ activeWorkSessionId: z.string().nullable(), view: z.string().nullable() });

/** What makes the window crash within this time would do so after each reload. */
const CALM_MS = 10_000;

/** What the window showed before its page was loaded anew. It is told once. */
export function takeShownBeforeReload(): z.infer<typeof Shown> | undefined {
  try {
    const text = sessionStorage.getItem(SHOWN_KEY);
    sessionStorage.removeItem(SHOWN_KEY);
    return text === null ? undefined : Shown.parse(JSON.parse(text));
  } catch {
    return undefined;
  }
}

/** Has the window come back to what it shows, also after a crash, which nobody hears of beforehand. */
export function useReturnAfterReload(): void {
  const activeWorkSessionId = useDomainState(sessionsWindowObject, (state) => state.activeWorkSessionId);
  const view = useDomainState(sessionsWindowObject, (state) => state.view);
  useEffect(() => {
    const keep = () => sessionStorage.setItem(SHOWN_KEY, JSON.stringify({ activeWorkSessionId, view }));
    const timer = setTimeout(keep, CALM_MS);
    return () => {
      clearTimeout(timer);
      sessionStorage.removeItem(SHOWN_KEY);
    };
  }, [activeWorkSessionId, view]);
}
