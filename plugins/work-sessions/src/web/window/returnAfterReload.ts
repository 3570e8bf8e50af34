import { useDomainObject } from '@vorn/kernel/react';
import { sessionsWindowObject } from '@vorn/plugin-work-sessions/contracts';
import { useEffect } from 'react';
import { z } from 'zod';

/** In the storage that ends with the window: a new one begins with nothing open. */
const SHOWN_KEY = 'vorn.work-sessions.shown';
const Shown = z.object({ activeWorkSessionId: z.string().nullable(), view: z.string().nullable() });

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

/** Has the window come back to what it shows. What has crashed is gone by then, or it would crash after each reload. */
export function useReturnAfterReload(): void {
  const sessionsWindow = useDomainObject(sessionsWindowObject);
  useEffect(() => {
    const keepShown = () => {
      try {
        sessionStorage.setItem(SHOWN_KEY, JSON.stringify(Shown.parse(sessionsWindow?.getState())));
      } catch {
        // Without storage the window begins anew.
      }
    };
    addEventListener('pagehide', keepShown);
    return () => removeEventListener('pagehide', keepShown);
  }, [sessionsWindow]);
}
