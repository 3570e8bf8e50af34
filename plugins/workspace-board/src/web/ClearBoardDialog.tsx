/*
 * Asks before the whole board is emptied; agreeing closes the dialog, clears the store and reports
 * how many cards there were.
 */
import { QuestionDialog } from '@vorn/ui';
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
  // The handler keeps the count of the render it was made in, so the event still carries the
  // number from before the clear.
  const count = boardCardCount(useBoard(store));
  const clear = () => {
    onClose();
    store.clear();
    track('board-cleared', { cards: count });
  };
  return (
    <QuestionDialog
      title="Clear the board?"
      description={`This takes ${count === 1 ? 'the session' : `all ${count} sessions`} off the board. Your columns and the sessions themselves are kept.`}
      onClose={onClose}
      answers={[{ label: 'Clear board', variant: 'destructive', run: clear }]}
    />
  );
}
