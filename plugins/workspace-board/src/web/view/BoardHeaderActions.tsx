/*
 * Draws the two buttons that add a column and clear the board. Both go through one button
 * component that takes a reason instead of a disabled flag: a reason makes the button inert and is
 * shown in its tooltip. The reasons are derived from the current board on each render, and the
 * work itself is left to the board's actions.
 */
import { Button, Tooltip, TooltipContent, TooltipTrigger } from '@vorn/ui';
import { Eraser, type LucideIcon, Plus } from 'lucide-react';
import { useId } from 'react';
import { boardCardCount, MAX_BOARD_COLUMNS } from '../../contracts';
import { useBoard, useBoardServices } from '../services';

interface BoardHeaderButtonProps {
  icon: LucideIcon;
  /**
   * Stays the accessible name even when the tooltip shows the reason in its place.
   */
  label: string;
  /** Why it can't be used now. */
  disabledReason?: string | undefined;
  onClick: () => void;
}

/**
 * `aria-disabled` only announces the state and doesn't stop clicks, so the click handler has to
 * check for a reason itself.
 */
function BoardHeaderButton({ icon: Icon, label, disabledReason, onClick }: BoardHeaderButtonProps) {
  // Ties the button to its hidden reason; unique for each button, as both may be disabled at once.
  const reasonId = useId();
  return (
    <Tooltip>
      <TooltipTrigger
        render={
          <Button
            variant="ghost"
            size="icon-sm"
            aria-label={label}
            // Still reached by the keyboard and the pointer, so that the reason can be known.
            aria-disabled={disabledReason !== undefined || undefined}
            aria-describedby={disabledReason === undefined ? undefined : reasonId}
            onClick={() => disabledReason === undefined && onClick()}
            className="text-muted-foreground aria-disabled:opacity-50"
          />
        }
      >
        <Icon />
        {disabledReason !== undefined && (
          <span id={reasonId} className="sr-only">
            {disabledReason}
          </span>
        )}
      </TooltipTrigger>
      <TooltipContent side="bottom">{disabledReason ?? label}</TooltipContent>
    </Tooltip>
  );
}

/** The buttons beside the view's title. */
export function BoardHeaderActions() {
  const { store, actions } = useBoardServices();
  const board = useBoard(store);
  return (
    <>
      <BoardHeaderButton
        icon={Plus}
        label="Add column"
        disabledReason={
          board.columns.length >= MAX_BOARD_COLUMNS
            ? `A board can have at most ${MAX_BOARD_COLUMNS} columns`
            : undefined
        }
        onClick={actions.addColumnFromView}
      />
      <BoardHeaderButton
        icon={Eraser}
        label="Clear board"
        disabledReason={boardCardCount(board) === 0 ? 'The board is already empty' : undefined}
        onClick={actions.requestClearBoard}
      />
    </>
  );
}
