import { createValue } from '@vorn/kernel';
import { useValue } from '@vorn/kernel/react';
import { useEffect, useState } from 'react';

type StartHandler = (paneKindId?: string) => void;

let handler: StartHandler | undefined;

/** The New Session page takes requests to start while it is shown. Answers what ends that. */
export function registerLauncherStartHandler(next: StartHandler): () => void {
  handler = next;
  return () => {
    if (handler === next) handler = undefined;
  };
}

/** Starts a session as the New Session page would; false when the page is not shown. */
export function requestLauncherStart(paneKindId?: string): boolean {
  handler?.(paneKindId);
  return handler !== undefined;
}

const requested = createValue(0);
let served = 0;

/** Asks the New Session page, now or when it comes, to take the keyboard focus. */
export const requestLauncherFocus = (): void => requested.set((count) => count + 1);

/** What nobody has served by then ends with the plugin. */
export function forgetLauncherFocusRequests(): void {
  served = requested.get();
}

/** 0 until the focus was asked for, then a number that changes with each request. */
export function useLauncherFocusRequest(): number {
  const current = useValue(requested);
  const [servedBefore] = useState(() => served);
  useEffect(() => void (served = current), [current]);
  return current > servedBefore ? current : 0;
}
