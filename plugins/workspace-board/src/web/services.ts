import type { Toast } from '@vorn/plugin-shell/contracts';
import { createContext, use, useSyncExternalStore } from 'react';
import type { createBoardActions, TrackBoardEvent } from './boardActions';
import type { BoardStore } from './createBoardStore';
import type { Value } from '@vorn/kernel';

/** What the views of the board share in a window. */
export interface BoardServices {
  store: BoardStore;
  track: TrackBoardEvent;
  /** Shows a toast. */
  tell(toast: Pick<Toast, 'level' | 'title' | 'description'>): void;
  actions: ReturnType<typeof createBoardActions>;
  /** The column that was just added here, until its name field has opened. */
  pendingColumnNaming: Value<string | null>;
  /** Whether a board in a window of its own asks before it is cleared. */
  clearDialogOpen: Value<boolean>;
}

export const BoardServicesContext = createContext<BoardServices | undefined>(undefined);

export function useBoardServices(): BoardServices {
  const services = use(BoardServicesContext);
  if (!services) throw new Error('The board is shown outside its plugin.');
  return services;
}

export const useBoard = ({ subscribe, snapshot }: BoardStore) => useSyncExternalStore(subscribe, snapshot);
