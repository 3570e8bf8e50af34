import { useDomainObject, useSdk } from '@vorn/kernel/react';
import { tellFailure } from '@vorn/plugin-shell/contracts';
import {
  activateTabInLayout,
  type Layout,
  panesObject,
  serializeLayout,
  type SessionPanes,
  workSessionsObject,
} from '@vorn/plugin-work-sessions/contracts';
import { useLayoutEffect, useMemo, useRef, useState } from 'react';
import { type LayoutKindOf, reconcilePaneLayout, saveSessionLayout } from '../../panes/sessionPanes';
import { LayoutSaveQueue } from './LayoutSaveQueue';
import { followStoredPanes, hasSamePlaces, type LocalLayout } from './localLayout';

export interface LayoutActions {
  /** Shows a new layout at once and stores it soon. */
  changeLayout(change: (layout: Layout) => Layout): void;
  activatePane(paneId: string): void;
  /** Stores now what waits to be stored. */
  flush(): void;
}

/** The layout that the canvas of a session shows. */
export function useSessionLayout(
  workSessionId: string,
  stored: SessionPanes,
  layoutKindOf: LayoutKindOf,
): { layout: Layout; actions: LayoutActions } {
  const panes = useDomainObject(panesObject);
  const sdk = useSdk();
  const sessions = useDomainObject(workSessionsObject);
  const storedLayout = useMemo(() => reconcilePaneLayout(stored, layoutKindOf), [stored, layoutKindOf]);
  const [local, setLocal] = useState<LocalLayout>();
  const current = useMemo(() => {
    const followed = local && followStoredPanes(local, stored);
    const isStored = followed && !followed.sent && serializeLayout(followed.layout) === serializeLayout(storedLayout);
    return isStored ? undefined : followed;
  }, [local, stored, storedLayout]);
  if (current !== local) setLocal(current);
  const layout = current?.layout ?? storedLayout;

  const send = (next: Layout) => {
    // A session that was deleted while its layout waited has nothing to be stored in.
    const isDeleted = () => sessions?.lookup(workSessionId) === null;
    if (!panes || isDeleted()) return;
    setLocal((known) => known && { ...known, sent: { layout: next, text: serializeLayout(next) } });
    saveSessionLayout(panes, workSessionId, next).catch((error: unknown) => {
      setLocal((known) => (known?.layout === next ? undefined : known));
      if (isDeleted()) return;
      tellFailure(sdk, 'Could not save the layout', 'The panes went back to where they were.')(error);
    });
  };

  // The actions stay the same for as long as the canvas, so that a new layout draws again only what it changed.
  const latest = useRef({ layout, stored, current, panes, send });
  latest.current = { layout, stored, current, panes, send };
  const [{ queue, actions }] = useState(() => {
    const saveQueue = new LayoutSaveQueue((next) => latest.current.send(next));
    const changeLayout: LayoutActions['changeLayout'] = (change) => {
      const shown = latest.current;
      const next = change(shown.layout);
      if (!shown.panes || serializeLayout(next) === serializeLayout(shown.layout)) return;
      const changed = { base: shown.stored, ...shown.current, layout: next };
      latest.current = { ...shown, layout: next, current: changed };
      setLocal(changed);
      // At once, not with the layout: what is done next, by key or elsewhere, is done to the active pane.
      const paneId = next.activePaneId;
      if (paneId === '' || paneId === shown.layout.activePaneId) return;
      shown.panes.methods.activate({ workSessionId, paneId }).catch((error: unknown) => {
        setLocal((known) => (known?.layout === next ? undefined : known));
        tellFailure(sdk, 'Could not show the pane', 'Nothing changed.')(error);
      });
    };
    const activatePane = (paneId: string) => changeLayout((shown) => activateTabInLayout(shown, paneId));
    return { queue: saveQueue, actions: { changeLayout, activatePane, flush: () => saveQueue.flush() } };
  });

  useLayoutEffect(() => {
    // Which pane is active was sent already. Sent once more with the layout, it would undo what has opened since.
    const isActivation =
      current && !current.sent && hasSamePlaces(serializeLayout(current.layout), serializeLayout(storedLayout));
    if (!current || isActivation || current.sent?.layout === current.layout) queue.drop();
    else queue.schedule(current.layout);
  }, [current, storedLayout, queue]);
  // Also when the canvas is hidden.
  useLayoutEffect(() => () => queue.flush(), [queue]);

  return { layout, actions };
}
