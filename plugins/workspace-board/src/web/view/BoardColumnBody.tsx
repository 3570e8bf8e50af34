/*
 * Draws one column, its header above its cards, and takes the sessions that are dropped on it.
 * While a session is over the column, the pointer's height is turned into a position among the
 * shown cards, where a placeholder is drawn. On the drop that position is worked out again without
 * the dropped card, translated to an index among all sessions of the column, hidden ones included,
 * and given to the store. The new order comes back through the `column` prop; no copy of it is
 * kept here.
 */
import { useObjectRefDrop } from '@vorn/kernel/react';
import { type Workspace, type WorkSessionParts, workSessionType } from '@vorn/plugin-work-sessions/contracts';
import { mergeClasses } from '@vorn/ui';
import { type DragEvent, Fragment, memo, type RefObject, useCallback, useRef, useState } from 'react';
import { useBoardServices } from '../services';
import { BoardCard } from './BoardCard';
import { BoardColumn } from './BoardColumn';
import { boardColumnHeadingId, boardDropIndex, type BoardViewColumn, insertionIndex } from './cards';
import { CardDropPlaceholder } from './dropPlaceholders';
import type { ColumnHeaderDrag } from './useColumnStripDrag';

interface BoardColumnBodyProps {
  column: BoardViewColumn;
  index: number;
  /** Of columns. */
  count: number;
  workspaces: readonly Workspace[];
  renderers: WorkSessionParts;
  open: (workSessionId: string) => void;
  /**
   * Whether the column itself is dragged, not one of its cards.
   */
  isDragged: boolean;
  headerProps: ColumnHeaderDrag;
  /**
   * The same ref for all columns, so its value outlasts a card that is unmounted in one column and
   * mounted in another.
   */
  lastReachedRef: RefObject<string | undefined>;
}

/** A column with its cards. */
export const BoardColumnBody = memo(function BoardColumnBody({
  column,
  index,
  count,
  workspaces,
  renderers,
  open,
  isDragged,
  headerProps,
  lastReachedRef,
}: BoardColumnBodyProps) {
  const { store, track } = useBoardServices();
  const list = useRef<HTMLDivElement>(null);
  // From 0, above the first card, to `cards.length`, below the last; undefined while there is no
  // gap to show.
  const [placeholder, setPlaceholder] = useState<number>();
  // The card whose drag began in this column. The reset below runs while rendering; it can't loop,
  // since its condition fails once the value is undefined.
  const [draggedCard, setDraggedCard] = useState<string>();
  // A card that has gone to another column never hears the end of its drag, and may come back.
  if (draggedCard !== undefined && !column.cards.some(({ id }) => id === draggedCard)) setDraggedCard(undefined);
  // Keeps its identity between renders, as the state setter passed for the start of a drag does.
  const clearDraggedCard = useCallback(() => setDraggedCard(undefined), []);

  // Looks only at direct children that carry a card's id, so the hint in an empty column is not
  // counted.
  const positionAt = ({ clientY }: DragEvent, exceptId?: string) => {
    const cards = [...(list.current?.querySelectorAll(':scope > [data-board-card]') ?? [])];
    const others = cards.filter((card) => card.getAttribute('data-board-card') !== exceptId);
    return insertionIndex(others, clientY, 'y');
  };
  const { isOver, props: dropProps } = useObjectRefDrop({
    accepts: [workSessionType],
    onOver: (event) => setPlaceholder(positionAt(event)),
    onLeave: () => setPlaceholder(undefined),
    onDrop([ref], event) {
      if (!ref) return;
      const visibleIds = column.cards.map(({ id }) => id);
      const { sessionIds } = column;
      // The dropped card is left out on both sides. With x, y, z shown and x dropped just below y,
      // the position is 1, the card before it is y, and the index is 1 in the list without x,
      // which gives y, x, z. Counting x as well would put it one place too low.
      store.place(ref.id, column.id, boardDropIndex({ sessionIds, visibleIds }, positionAt(event, ref.id), ref.id));
      track('board-session-placed', { source: 'drag' });
    },
  });

  return (
    <section
      data-board-column={column.id}
      data-qa-id="workspace-board-column"
      aria-labelledby={boardColumnHeadingId(column.id)}
      {...dropProps}
      className={mergeClasses(
        'group/column flex min-h-0 w-72 shrink-0 flex-col rounded-lg bg-state-hover',
        isOver && 'bg-state-selected',
        isDragged && 'opacity-50',
      )}
    >
      <BoardColumn {...{ column, index, count, headerProps }} />
      <div ref={list} className="flex min-h-0 flex-1 flex-col gap-2 overflow-y-auto px-2 pt-px pb-2">
        {column.cards.map((workSession, at) => (
          <Fragment key={workSession.id}>
            {placeholder === at && <CardDropPlaceholder />}
            <BoardCard
              {...{ workSession, renderers, open, lastReachedRef }}
              workspace={workspaces.find(({ id }) => id === workSession.workspaceId)}
              isDragged={draggedCard === workSession.id}
              onDragStart={setDraggedCard}
              onDragEnd={clearDraggedCard}
            />
          </Fragment>
        ))}
        {placeholder === column.cards.length && <CardDropPlaceholder />}
        {column.cards.length === 0 && placeholder === undefined && (
          <p className="py-5 text-center text-muted-foreground">Drop sessions here</p>
        )}
      </div>
    </section>
  );
});
