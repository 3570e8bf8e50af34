import type { Pane } from '@vorn/plugin-work-sessions/contracts';
import { createContext, useContext } from 'react';
import type { PaneKindCatalog, PaneKindEntry } from '../panes/paneKinds';
import type { PoppedOutPanes } from './layout/poppedOutPanes';
import type { LayoutActions } from './layout/useSessionLayout';

interface CanvasActions extends LayoutActions {
  launchPane(kind: PaneKindEntry, groupId: string): void;
  /** Gives a pane a window of its own. */
  popOut(paneId: string): void;
  focusPoppedOut(paneId: string): void;
  dock(paneId: string): void;
}

/** What the parts of a session's canvas share. It changes only when panes, their kinds or their windows do. */
export interface CanvasContextValue {
  workSessionId: string;
  panes: ReadonlyMap<string, Pane>;
  kinds: PaneKindCatalog;
  /** Undefined where panes cannot have windows of their own. */
  poppedOut: PoppedOutPanes | undefined;
  actions: CanvasActions;
}

export const CanvasContext = createContext<CanvasContextValue | undefined>(undefined);

export function useCanvas(): CanvasContextValue {
  const canvas = useContext(CanvasContext);
  if (!canvas) throw new Error('useCanvas must be used inside the canvas of a session.');
  return canvas;
}
