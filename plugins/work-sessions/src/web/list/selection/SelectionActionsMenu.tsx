import type { WorkSession } from '@vorn/plugin-work-sessions/contracts';
import { useState } from 'react';
import { useLastVisited } from '../../activity/activityTracking';
import { lastVisitedAt } from '../../activity/LastVisitedStore';
import { type SessionActivities, sessionRowActions, sessionRowState } from '../../activity/sessionActivity';
import { BulkActionsBar } from './BulkActionsBar';

interface SelectionActionsMenuProps {
  sessions: readonly WorkSession[];
  selectedIds: ReadonlySet<string>;
  activities: SessionActivities;
  onDone: () => void;
  onDelete: () => void;
}

/** What can be done to the selected sessions, as they are now. */
export function SelectionActionsMenu({ sessions, selectedIds, activities, ...handlers }: SelectionActionsMenuProps) {
  const visited = useLastVisited();
  // An action clears the selection at once, while the menu is still closing.
  const [chosenIds] = useState(selectedIds);
  const targets = sessions
    .filter(({ id }) => chosenIds.has(id))
    .map((session) => {
      const state = sessionRowState(activities[session.id], lastVisitedAt(visited, session));
      return { session, canArchive: sessionRowActions(session.archived, state).canArchive };
    });
  return <BulkActionsBar targets={targets} {...handlers} />;
}
