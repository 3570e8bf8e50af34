/*
 * Draws the list entries as session rows, section headers and empty-section labels, all inside one
 * context menu trigger. Pointer and touch events bubble up to that trigger, where the id of the
 * row under them is stored; the menu below is then built from that id or from the selection. Which
 * row is being renamed and which one has the details card are held here in the same way, so rows
 * only receive flags and callbacks. While mounted, it also publishes the order of its unarchived
 * rows through `visibleSessionOrder`.
 */
import { useDomainObject, useSdk } from '@vorn/kernel/react';
import { tellFailure } from '@vorn/plugin-shell/contracts';
import { sessionsWindowObject, type WorkSession } from '@vorn/plugin-work-sessions/contracts';
import { ContextMenu, ContextMenuContent, ContextMenuTrigger } from '@vorn/ui';
import {
  type MouseEvent,
  type ReactNode,
  type RefObject,
  type TouchEvent,
  useCallback,
  useEffect,
  useMemo,
  useState,
} from 'react';
import { useLastVisited } from '../../activity/activityTracking';
import { lastVisitedAt } from '../../activity/LastVisitedStore';
import { baseSessionActivity, type SessionActivities, sessionRowState } from '../../activity/sessionActivity';
import { useShortcutHintLabels } from '../../shortcuts/shortcutHints';
import { useWorkspaceContext } from '../../workspaces/useWorkspaceContext';
import { SessionItemMenu } from '../actions/SessionItemMenu';
import { useSessionActions } from '../actions/useSessionActions';
import type { SessionListEntry } from '../model/listEntries';
import type { RowExtra } from '../model/listView';
import { SelectionHint } from '../selection/SelectionHint';
import { useSelectionActions } from '../selection/useSelectionActions';
import { useSessionSelection } from '../selection/useSessionSelection';
import { useDecorations } from '../row/SessionDecorations';
import { SessionItemDetails } from '../row/SessionItemDetails';
import { SessionListItem } from '../row/SessionListItem';
import { visibleSessionOrder } from '../visibleSessionOrder';
import { WorkspaceGroupHeader } from './WorkspaceGroupHeader';
import { SessionInbox } from './SessionInbox';
import { useKeyboardInRows } from './useKeyboardInRows';
import { useOpenIntent } from './useOpenIntent';
import { useRowDetails } from './useRowDetails';

/**
 * The dialogs stand beside the menu content, not in it, so they do not go away with the content
 * when the menu closes. The caller keys this by session id, so state from one session's actions is
 * not carried over to the next.
 */
function RowContextMenu({ session, onRename }: { session: WorkSession; onRename: () => void }) {
  const actions = useSessionActions(session);
  return (
    <>
      <ContextMenuContent>
        <SessionItemMenu {...{ session, actions, onRename }} />
      </ContextMenuContent>
      {actions.dialogs}
    </>
  );
}

const EmptySectionRow = ({ label }: { label: string }) => (
  <div className="flex h-7.5 items-center pl-8 text-muted-foreground">{label}</div>
);

interface SessionRowsProps {
  entries: readonly SessionListEntry[];
  sessions: readonly WorkSession[];
  activities: SessionActivities;
  show: readonly RowExtra[];
  activeId: string | null;
  /**
   * `isExpanded` is the state the section has at the moment of the press, not the one it should
   * get.
   */
  onToggle: (sectionKey: string, isExpanded: boolean) => void;
  viewKey: string;
  /** Has the keyboard after the last row, when that goes. */
  withoutRows: RefObject<HTMLElement | null>;
  /** Stands below the rows, or in their place. */
  children?: ReactNode;
}

/** The rows of the list, with one context menu and one card of details for all of them. */
export function SessionRows({
  entries,
  sessions,
  activities,
  show,
  activeId,
  onToggle,
  viewKey,
  withoutRows,
  children,
}: SessionRowsProps) {
  const sdk = useSdk();
  const sessionWindow = useDomainObject(sessionsWindowObject);
  const { workspaces } = useWorkspaceContext();
  const visited = useLastVisited();
  const sessionsById = useMemo(() => new Map(sessions.map((session) => [session.id, session])), [sessions]);
  const hasDecorations = useDecorations('row').length > 0;
  // The `pr` extra takes part only while something decorates rows; the other extras pass through
  // unchanged.
  const shown = useMemo(() => show.filter((extra) => extra !== 'pr' || hasDecorations), [show, hasDecorations]);

  // Archived rows are left out here but kept in `rowOrder` below. A header, row `a` and archived
  // row `b` give `['a']` here and `['a', 'b']` there, so selection and keyboard handling reach `b`
  // while shortcut hints do not.
  const visibleIds = useMemo(
    () => entries.flatMap((entry) => (entry.kind === 'row' && !entry.archived ? [entry.id] : [])),
    [entries],
  );
  // The cleanup puts back `undefined`, which makes `visibleSessionOrder.get` fall back to the
  // order that holds without a list. Without it, commands would keep walking through rows that are
  // no longer shown.
  useEffect(() => {
    visibleSessionOrder.set(visibleIds);
    return () => visibleSessionOrder.set(undefined);
  }, [visibleIds]);
  const hints = useShortcutHintLabels('work-session', visibleIds);

  const rowOrder = useMemo(() => entries.flatMap((entry) => (entry.kind === 'row' ? [entry.id] : [])), [entries]);
  const { selectedIds, clear: clearSelection, selectRow, selectAll, extend } = useSessionSelection(rowOrder, activeId);
  const keyboard = useKeyboardInRows(rowOrder, withoutRows);
  const selectionActions = useSelectionActions({ sessions, selectedIds, activities, clearSelection });

  const [renamingId, setRenaming] = useState<string>();
  // `id` outlives the closing of the menu: only `isOpen` changes then. `RowContextMenu` therefore
  // stays mounted, and a dialog opened from it can remain.
  const [menu, setMenu] = useState({ id: '', isOpen: false, isForSelection: false });
  const details = useRowDetails();
  const intendToOpen = useOpenIntent();
  // `details` is a new object on each render, but its functions are stable. Depending on the
  // functions keeps the callbacks below stable too.
  const { point, leave } = details;
  const onPointTitle = useCallback(
    (id: string | undefined, element: Element) => {
      if (id === undefined) leave();
      else point({ id, element });
    },
    [point, leave],
  );
  const { close: closeDetails } = details;
  const open = useCallback(
    (workSessionId: string) => {
      // The card and the selection go at once, without waiting for the window. If the window
      // object is not there yet, the optional call skips the request and its failure message
      // alike.
      closeDetails();
      clearSelection();
      sessionWindow?.methods.openWorkSession({ workSessionId }).catch(tellFailure(sdk, 'Could not open the session'));
    },
    [sdk, sessionWindow, closeDetails, clearSelection],
  );

  const renderEntry = (entry: SessionListEntry) => {
    if (entry.kind === 'header') {
      const { section, isExpanded } = entry;
      return <WorkspaceGroupHeader {...{ section, isExpanded }} onToggle={() => onToggle(section.key, isExpanded)} />;
    }
    if (entry.kind === 'empty-section') {
      return <EmptySectionRow label={entry.label} />;
    }
    const session = sessionsById.get(entry.id);
    // An entry can name a session that `sessions` does not hold; it then draws nothing.
    if (!session) return null;
    // A session without a tracked activity gets one derived from the session itself, as the
    // details card does further down.
    const activity = activities[session.id] ?? baseSessionActivity(session);
    return (
      <SessionListItem
        {...{ session, activity, workspaces, open, selectRow, intendToOpen, onPointTitle, setRenaming }}
        show={shown}
        state={sessionRowState(activity, lastVisitedAt(visited, session))}
        hint={hints.get(session.id)}
        isActive={session.id === activeId}
        isSelected={selectedIds.has(session.id)}
        isRenaming={session.id === renamingId}
        isMenuOpen={menu.isOpen && session.id === menu.id}
      />
    );
  };

  /** The menu that opens next is for the row, or for all that are selected with it. */
  const noteRow = (event: (MouseEvent | TouchEvent) & { preventBaseUIHandler: () => void }) => {
    // The event may start on any element inside a row, so the row is looked up among the
    // ancestors.
    const row = event.target instanceof Element && event.target.closest<HTMLElement>('[data-session-row]');
    const id = row && row.dataset.sessionRow;
    // Between rows there is nothing to act on, so the trigger's own handler is held back and no
    // menu opens for this event.
    if (!id) return event.preventBaseUIHandler();
    const isSelected = selectedIds.has(id);
    // A touch may only scroll.
    if (!isSelected && event.type === 'contextmenu') clearSelection();
    // With `a` and `b` selected, a right click on `b` gives the menu for the selection. On `c` it
    // clears the selection and gives the menu of `c` alone. If only `a` is selected, `a` gets its
    // ordinary row menu, as the size is not above 1.
    setMenu((before) => ({ ...before, id, isForSelection: isSelected && selectedIds.size > 1 }));
  };

  // Looked up on each render, so the row menu and the card disappear when their session leaves
  // `sessions`.
  const menuSession = sessionsById.get(menu.id);
  const explained = details.row && sessionsById.get(details.row.id);
  return (
    <ContextMenu
      onOpenChange={(isOpen) => {
        // Opening or closing the menu also drops a card that is still waiting to open, so the two
        // do not overlap.
        closeDetails();
        setMenu((before) => ({ ...before, isOpen }));
      }}
    >
      <div {...keyboard} className="contents">
        <ContextMenuTrigger
          className="flex min-h-0 flex-1 flex-col"
          onContextMenu={noteRow}
          // A finger that rests opens the menu without that event.
          onTouchStart={noteRow}
        >
          <SessionInbox
            {...{ entries, renderEntry, activeId, viewKey, selectAll, clearSelection }}
            extendSelection={extend}
          >
            {children}
          </SessionInbox>
        </ContextMenuTrigger>
        {selectedIds.size > 0 && <SelectionHint count={selectedIds.size}>{selectionActions.menuItems}</SelectionHint>}
        {selectionActions.dialog}
        {menu.isForSelection && <ContextMenuContent>{selectionActions.menuItems}</ContextMenuContent>}
        {menuSession && !menu.isForSelection && (
          <RowContextMenu key={menu.id} session={menuSession} onRename={() => setRenaming(menuSession.id)} />
        )}
        {explained && details.row && (
          <SessionItemDetails
            session={explained}
            activity={activities[explained.id] ?? baseSessionActivity(explained)}
            workspaces={workspaces}
            anchor={details.row.element}
            isOpen={details.isOpen}
            onClose={details.close}
            onPointerEnter={details.stay}
            onPointerLeave={details.leave}
          />
        )}
      </div>
    </ContextMenu>
  );
}
