/*
 * Ties the selection to its menu entries and to the delete dialog, and returns both as nodes for
 * the caller to place. The sessions to delete live in state here, apart from the selection,
 * because the dialog must outlast it.
 */
import type { WorkSession } from '@vorn/plugin-work-sessions/contracts';
import { type ReactNode, useState } from 'react';
import type { SessionActivities } from '../../activity/sessionActivity';
import { BulkDeleteDialog } from './BulkDeleteDialog';
import { SelectionActionsMenu } from './SelectionActionsMenu';

interface SelectionActionsOptions {
  sessions: readonly WorkSession[];
  selectedIds: ReadonlySet<string>;
  activities: SessionActivities;
  clearSelection: () => void;
}

/** What can be done to the selected sessions: entries for a menu, and the question before they are deleted. */
export function useSelectionActions({ sessions, selectedIds, activities, clearSelection }: SelectionActionsOptions): {
  menuItems: ReactNode;
  dialog: ReactNode;
} {
  const [deleteTargets, setDeleteTargets] = useState<readonly WorkSession[] | null>(null);
  // Resolves the ids before the selection is cleared, as the dialog could not find them
  // afterwards. An id without a session is dropped.
  const askToDelete = () => {
    const byId = new Map(sessions.map((session) => [session.id, session]));
    setDeleteTargets([...selectedIds].flatMap((id) => byId.get(id) ?? []));
    clearSelection();
  };
  return {
    menuItems: (
      <SelectionActionsMenu {...{ sessions, selectedIds, activities }} onDone={clearSelection} onDelete={askToDelete} />
    ),
    dialog: <BulkDeleteDialog targets={deleteTargets} onClose={() => setDeleteTargets(null)} />,
  };
}
