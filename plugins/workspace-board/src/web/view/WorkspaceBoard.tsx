/*
 * Shows the whole board as a strip of columns that scrolls sideways. It joins three sources, the
 * board from the store and the sessions and workspaces from the domain state, into view columns
 * narrowed to the focus, and hands each to a `BoardColumnBody`. Changes go to the store and come
 * back as a new board.
 */
import { useDomainState, useValue } from '@vorn/kernel/react';
import { type WorkSessionsViewProps, workSessionsObject, workspacesObject } from '@vorn/plugin-work-sessions/contracts';
import { Fragment, useCallback, useEffect, useMemo, useRef } from 'react';
import { ClearBoardDialog } from '../ClearBoardDialog';
import { useBoard, useBoardServices } from '../services';
import { BoardColumnBody } from './BoardColumnBody';
import { boardViewColumns } from './cards';
import { ColumnDropPlaceholder } from './dropPlaceholders';
import { useColumnStripDrag } from './useColumnStripDrag';

/** The question in a board that has a window of its own; the main window's frame shows it there. */
function OwnClearDialog() {
  const { store, track, clearDialogOpen } = useBoardServices();
  if (!useValue(clearDialogOpen)) return null;
  return <ClearBoardDialog {...{ store, track }} onClose={() => clearDialogOpen.set(false)} />;
}

export function WorkspaceBoard({ focus, openWorkSession, detached, renderers, keyboardRef }: WorkSessionsViewProps) {
  const { store } = useBoardServices();
  const board = useBoard(store);
  // While there is no list yet, it counts as empty below: the columns are shown, but without
  // cards.
  const workSessions = useDomainState(workSessionsObject, (state) => state.workSessions);
  const workspaces = useDomainState(workspacesObject, (state) => state.workspaces);
  // Each run makes new column objects, which the memoized column bodies take as a change. A drag
  // that only moves the placeholder therefore must not run it again.
  const columns = useMemo(
    () => boardViewColumns({ board, workSessions: workSessions ?? [], focus }),
    [board, workSessions, focus],
  );
  // The ids come from the board, yet the placeholder's index also fits `columns`, because
  // `boardViewColumns` keeps every column and their order.
  const { dragged, placeholder, stripProps, headerProps } = useColumnStripDrag(
    board.columns.map(({ id }) => id),
    (columnId, index) => store.moveColumn(columnId, index),
  );
  // The cards are drawn again only for what they show.
  const openLatest = useRef(openWorkSession);
  // The `void` matters: without it the effect would return the assigned function, and React would
  // call that as its cleanup.
  useEffect(() => void (openLatest.current = openWorkSession), [openWorkSession]);
  // Has one identity for the life of the board and looks up the current callback only when called,
  // so a new `openWorkSession` from the parent doesn't change the cards' props.
  const open = useCallback((workSessionId: string) => openLatest.current(workSessionId), []);

  const lastReachedRef = useRef<string>(undefined);

  return (
    <div
      ref={keyboardRef}
      role="region"
      aria-label="Workspace Board"
      tabIndex={-1}
      data-board-columns
      {...stripProps}
      className="on-tint relative outline-hidden flex size-full min-h-0 scroll-px-3 gap-3 overflow-x-auto overflow-y-hidden p-3 text-sm"
    >
      {columns.map((column, index) => (
        <Fragment key={column.id}>
          {placeholder === index && <ColumnDropPlaceholder />}
          <BoardColumnBody
            {...{ column, index, renderers, open, lastReachedRef }}
            count={columns.length}
            workspaces={workspaces ?? []}
            isDragged={dragged === column.id}
            headerProps={headerProps}
          />
        </Fragment>
      ))}
      {placeholder === columns.length && <ColumnDropPlaceholder />}
      {detached && <OwnClearDialog />}
    </div>
  );
}
