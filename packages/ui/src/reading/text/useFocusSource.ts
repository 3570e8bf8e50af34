/*
 * Registers the pane around the view as a source for Focus, and reports when its availability
 * changes. The registered callbacks read the newest source through a ref, so a render with new
 * callbacks needs no new registration; only another service, session, pane or kind does.
 */
import { useEffect, useRef } from 'react';
import { useReadingContext } from '../readingContext';
import type { FocusEntryContext, FocusSource, ReadingTarget } from '../service';

interface PaneSource {
  kind: FocusSource['kind'];
  available: boolean;
  targetNearMiddle: () => ReadingTarget | null;
  reveal: (target: ReadingTarget) => void;
  entryContext: (target: ReadingTarget) => FocusEntryContext;
}

/** Lets the text of the pane around the view be read in Focus. */
export function useFocusSource(source: PaneSource): void {
  const { reading, workSessionId, paneId } = useReadingContext() ?? {};
  const { kind, available } = source;
  const latest = useRef(source);
  latest.current = source;
  useEffect(() => {
    // Outside a pane there is nothing to register under, so the hook stays idle.
    if (!reading || workSessionId === undefined || paneId === undefined) return undefined;
    return reading.focus.register({
      workSessionId,
      paneId,
      kind,
      available: () => latest.current.available,
      targetNearMiddle: () => latest.current.targetNearMiddle(),
      reveal: (target) => latest.current.reveal(target),
      entryContext: (target) => latest.current.entryContext(target),
    });
  }, [reading, workSessionId, paneId, kind]);
  // The registration holds only a getter, so a changed `available` has to be announced.
  useEffect(() => reading?.focus.changed(), [reading, available]);
}
