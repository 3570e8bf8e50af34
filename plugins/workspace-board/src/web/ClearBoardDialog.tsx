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
import { boardCardCount } from '../contracts';
import type { TrackBoardEvent } from './boardActions';
import type { BoardStore } from './createBoardStore';
import { useBoard } from './services';

interface ClearBoardDialogProps {
  store: BoardStore;
  track: TrackBoardEvent;
  onClose: () => void;
}

export function ClearBoardDialog({ store, track, onClose }: ClearBoardDialogProps) {
  const count = boardCardCount(useBoard(store));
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
