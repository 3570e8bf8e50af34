import type { OverlayProps } from '@vorn/plugin-shell/contracts';
import {
  AlertDialog,
  AlertDialogAction,
  AlertDialogCancel,
  AlertDialogContent,
  AlertDialogDescription,
  AlertDialogFooter,
  AlertDialogHeader,
  AlertDialogTitle,
} from '@vorn/ui';
import { type ComponentType, useCallback, useSyncExternalStore } from 'react';
import type { BoardStore, TrackBoardEvent } from './BoardStore';

interface BoardServices {
  store: BoardStore;
  track: TrackBoardEvent;
}

function ClearBoardDialog({ store, track, onClose }: BoardServices & { onClose: () => void }) {
  const subscribe = useCallback((listener: () => void) => store.subscribe(listener), [store]);
  const { columns } = useSyncExternalStore(subscribe, () => store.snapshot());
  const count = columns.reduce((sum, { sessionIds }) => sum + sessionIds.length, 0);
  const clear = () => {
    onClose();
    store.clear();
    track('board-cleared', { cards: count });
  };
  return (
    <AlertDialog open onOpenChange={(isOpen) => !isOpen && onClose()}>
      <AlertDialogContent>
        <AlertDialogHeader>
          <AlertDialogTitle>Clear the board?</AlertDialogTitle>
          <AlertDialogDescription>
            This takes {count === 1 ? 'the session' : `all ${count} sessions`} off the board. Your columns and the
            sessions themselves are kept.
          </AlertDialogDescription>
        </AlertDialogHeader>
        <AlertDialogFooter>
          <AlertDialogCancel>Cancel</AlertDialogCancel>
          <AlertDialogAction variant="destructive" onClick={clear}>
            Clear board
          </AlertDialogAction>
        </AlertDialogFooter>
      </AlertDialogContent>
    </AlertDialog>
  );
}

/** Whether a board in a window of its own asks before it is cleared. */
interface ClearRequest {
  isOpen(): boolean;
  set(isOpen: boolean): void;
  subscribe(listener: () => void): () => void;
}

export function createClearRequest(): ClearRequest {
  const listeners = new Set<() => void>();
  let isOpen = false;
  return {
    isOpen: () => isOpen,
    set(next) {
      isOpen = next;
      for (const listener of listeners) listener();
    },
    subscribe(listener) {
      listeners.add(listener);
      return () => void listeners.delete(listener);
    },
  };
}

/** The same question twice: as a dialog of the shell, and for a board in a window where the shell shows none. */
export function createClearBoardDialogs(
  services: BoardServices,
  request: ClearRequest,
): { ClearBoardDialogContribution: ComponentType<OverlayProps>; DetachedClearBoardDialog: ComponentType } {
  return {
    ClearBoardDialogContribution: ({ close }) => <ClearBoardDialog {...services} onClose={close} />,
    DetachedClearBoardDialog() {
      const isOpen = useSyncExternalStore(request.subscribe, request.isOpen);
      return isOpen && <ClearBoardDialog {...services} onClose={() => request.set(false)} />;
    },
  };
}
