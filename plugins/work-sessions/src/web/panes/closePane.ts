import type { PaneKindImplementation } from '@vorn/plugin-work-sessions/contracts';
import { type PanesHandle, sessionPanesOf } from './sessionPanes';

/** Closes a pane unless its kind refuses. Answers whether it was closed; `onClosing` hears as soon as nobody refuses. */
export async function closePaneIfAllowed(
  panes: PanesHandle,
  workSessionId: string,
  paneId: string,
  implementationOf: (kind: string) => PaneKindImplementation | undefined,
  onClosing?: (closing: Promise<unknown>) => void,
): Promise<boolean> {
  const pane = sessionPanesOf(panes.getState(), workSessionId).panes.find(({ id }) => id === paneId);
  if (!pane) return false;
  try {
    if ((await implementationOf(pane.kind)?.canClose?.({ workSessionId, pane })) === false) return false;
  } catch {
    // A check that is broken must not keep the pane open for ever.
  }
  const closing = panes.methods.close({ workSessionId, paneId });
  onClosing?.(closing);
  return (await closing).closed;
}
