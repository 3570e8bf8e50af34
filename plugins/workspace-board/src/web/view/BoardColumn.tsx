/*
 * Draws the header of one board column and turns what the user does there into calls on the board
 * store. The header has two modes: heading, count and menu, or a field while the column is being
 * named. Naming starts here, from the menu or a double click, or elsewhere, when the shared
 * `pendingColumnNaming` value holds this column's id. Deletion goes through a question if the
 * column has sessions, and happens at once if it has none.
 */
import {
  Button,
  DropdownMenu,
  DropdownMenuContent,
  DropdownMenuItem,
  DropdownMenuSeparator,
  DropdownMenuTrigger,
  QuestionDialog,
  RenameField,
} from '@vorn/ui';
import { ArrowLeft, ArrowRight, Ellipsis, Pencil, Trash2 } from 'lucide-react';
import { useEffect, useRef, useState } from 'react';
import { useBoardServices } from '../services';
import { useValue } from '@vorn/kernel/react';
import { boardColumnHeadingId, type BoardViewColumn, formatSessionCount } from './cards';
import type { ColumnHeaderDrag } from './useColumnStripDrag';

const MAX_LABEL_LENGTH = 40;

interface DeleteColumnDialogProps {
  column: BoardViewColumn;
  onConfirm: () => void;
  onClose: () => void;
}

function DeleteColumnDialog({
  column: { label, sessionIds, cards, deleteDestination },
  onConfirm,
  onClose,
}: DeleteColumnDialogProps) {
  // Counts every session id of the column, while `cards` has just the shown ones. With two ids and
  // one card the question says “its 2 sessions (1 not shown)”, so that nobody takes the visible
  // cards for all that will move.
  const { length } = sessionIds;
  const hidden = length - cards.length;
  return (
    <QuestionDialog
      title={`Delete ${label}?`}
      description={`This moves ${length === 1 ? 'its session' : `its ${length} sessions`}${hidden > 0 ? ` (${hidden} not shown)` : ''} to “${deleteDestination}”. The sessions themselves are not deleted.`}
      onClose={onClose}
      answers={[{ label: 'Delete column', variant: 'destructive', run: onConfirm }]}
    />
  );
}

interface BoardColumnProps {
  column: BoardViewColumn;
  /**
   * Counts from 0 in the order of the board; 0 rules out a move to the left, `count - 1` one to
   * the right.
   */
  index: number;
  /** Of columns. */
  count: number;
  headerProps: ColumnHeaderDrag;
}

/** A column's header: its name, how many sessions it shows, and what can be done with it. */
export function BoardColumn({ column, index, count, headerProps }: BoardColumnProps) {
  const { store, pendingColumnNaming } = useBoardServices();
  const [isRenaming, setRenaming] = useState(false);
  const [isAsking, setAsking] = useState(false);
  // Also searched for an input when the menu closes: if the rename field is already there,
  // `finalFocus` answers false, so that the focus isn't taken from the field.
  const header = useRef<HTMLElement>(null);
  // The button is not mounted while the column is named, so the field gets this ref, not an
  // element, to hand the keyboard to once the button is back.
  const menuButton = useRef<HTMLButtonElement>(null);
  const { id, label } = column;

  // One value serves the whole board, so at most one column is asked for its name this way.
  const isNew = useValue(pendingColumnNaming) === id;
  const isNaming = isRenaming || isNew;
  // Ends both causes of naming, as either one left over would keep the field open. The shared
  // value is cleared only if it names this column; otherwise the end of a rename here would also
  // end the naming of another column.
  const endNaming = () => {
    setRenaming(false);
    if (isNew) pendingColumnNaming.set(null);
  };
  // A new column may lie beyond the visible part of the strip. With `nearest` nothing scrolls if
  // it is already in view.
  useEffect(() => {
    if (isNew) header.current?.scrollIntoView({ block: 'nearest', inline: 'nearest' });
  }, [isNew]);

  // Used by the question's answer and, for an empty column, by the menu directly.
  const remove = () => {
    setAsking(false);
    store.deleteColumn(id);
  };

  return (
    <header
      ref={header}
      draggable={!isNaming}
      onDragStart={(event) => headerProps.onDragStart(event, id)}
      onDragEnd={headerProps.onDragEnd}
      className="flex h-10 flex-none items-center gap-1.5 pr-2 pl-3"
    >
      {/* Names the column also while its name is edited. */}
      <h2
        id={boardColumnHeadingId(id)}
        onDoubleClick={() => setRenaming(true)}
        className={isNaming ? 'sr-only' : 'min-w-0 truncate font-medium'}
      >
        {label}
      </h2>
      {isNaming ? (
        <RenameField
          aria-label={`Rename column ${label}`}
          name={label}
          maxLength={MAX_LABEL_LENGTH}
          onRename={(next) => store.renameColumn(id, next)}
          onDone={endNaming}
          keyboardAfter={menuButton}
          className="-ml-1 h-6 px-1"
        />
      ) : (
        <>
          <span
            aria-label={formatSessionCount(column.cards.length)}
            role="note"
            className="text-muted-foreground tabular-nums"
          >
            {column.cards.length}
          </span>
          <span className="ml-auto opacity-0 group-[:hover:not(:has([data-board-card]:hover))]/column:opacity-100 focus-within:opacity-100 has-[[data-popup-open]]:opacity-100">
            <DropdownMenu>
              <DropdownMenuTrigger
                ref={menuButton}
                render={<Button variant="ghost" size="icon-xs" aria-label={`Column actions for ${label}`} />}
              >
                <Ellipsis />
              </DropdownMenuTrigger>
              <DropdownMenuContent align="end" finalFocus={() => !header.current?.querySelector('input')}>
                <DropdownMenuItem onClick={() => setRenaming(true)}>
                  <Pencil />
                  Rename
                </DropdownMenuItem>
                <DropdownMenuSeparator />
                <DropdownMenuItem disabled={index === 0} onClick={() => store.moveColumn(id, index - 1)}>
                  <ArrowLeft />
                  Move left
                </DropdownMenuItem>
                <DropdownMenuItem disabled={index === count - 1} onClick={() => store.moveColumn(id, index + 1)}>
                  <ArrowRight />
                  Move right
                </DropdownMenuItem>
                <DropdownMenuSeparator />
                <DropdownMenuItem
                  variant="destructive"
                  disabledReason={count === 1 ? 'A board keeps at least one column' : undefined}
                  onClick={() => (column.sessionIds.length === 0 ? remove() : setAsking(true))}
                >
                  <Trash2 />
                  Delete
                </DropdownMenuItem>
              </DropdownMenuContent>
            </DropdownMenu>
          </span>
        </>
      )}
      {isAsking && <DeleteColumnDialog column={column} onConfirm={remove} onClose={() => setAsking(false)} />}
    </header>
  );
}
