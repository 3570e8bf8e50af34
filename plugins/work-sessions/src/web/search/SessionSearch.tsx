/*
 * Shows a dialog that searches sessions and workspaces and opens the one chosen. The query and the
 * scope live in the inner menu, while the caller holds whether the dialog is open. Each change of
 * either runs findSessions over the current state, and the resulting groups are drawn as a list. A
 * choice first closes the dialog, then goes to the session through the window object or passes the
 * workspace to the caller.
 */
import { useDomainObject, useDomainState, useSdk } from '@vorn/kernel/react';
import { tellFailure } from '@vorn/plugin-shell/contracts';
import {
  sessionsWindowObject,
  type WorkSession,
  workSessionsObject,
  workSessionsPlugin,
} from '@vorn/plugin-work-sessions/contracts';
import {
  CommandPalette,
  formatRelativeTime,
  ToggleGroup,
  ToggleGroupItem,
  useTickingNow,
  VirtualCommand,
  VirtualCommandInput,
  VirtualCommandList,
} from '@vorn/ui';
import { Folder, MessageSquare } from 'lucide-react';
import { useMemo, useState } from 'react';
import { flushSync } from 'react-dom';
import { displayColor } from '../workspaces/displayColor';
import { useWorkspaceContext } from '../workspaces/useWorkspaceContext';
import { findSessions, type FoundEntry, nothingFoundText, type SearchScope, searchScopes } from './findSessions';

/**
 * One shared array, since a new one on each render would make the memo below search again while
 * there is no state yet.
 */
const NO_SESSIONS: readonly WorkSession[] = [];

/**
 * Keeps its own width up to a limit, so a long place is cut off and the label takes the remaining
 * room.
 */
const Place = ({ children }: { children: string | undefined }) => (
  <span className="max-w-36 flex-none truncate text-xs text-muted-foreground">{children}</span>
);

/**
 * An entry carries either a session or a workspace. The workspace decides the icon, and only a
 * session has a time.
 */
function FoundRow({ label, place, session, workspace }: FoundEntry) {
  // Renders again every 30 seconds, so the relative times do not go stale while the dialog stays
  // open.
  const now = useTickingNow(30_000);
  return (
    <>
      {workspace ? <Folder style={{ color: displayColor(workspace.color) }} /> : <MessageSquare />}
      <span className="min-w-0 flex-1 truncate">{label}</span>
      <Place>{place}</Place>
      {session && (
        <span className="flex-none text-xs text-muted-foreground tabular-nums">
          {formatRelativeTime(session.updatedAt, now)}
        </span>
      )}
    </>
  );
}

interface SearchMenuProps {
  onOpenSession: (workSessionId: string) => void;
  onOpenWorkspace: (workspaceId: string) => void;
}

function SearchMenu({ onOpenSession, onOpenWorkspace }: SearchMenuProps) {
  const sessions = useDomainState(workSessionsObject, (state) => state.workSessions) ?? NO_SESSIONS;
  const { workspaces } = useWorkspaceContext();
  const [query, setQuery] = useState('');
  // The toggle group may report an empty choice when the pressed scope is clicked. The handler
  // below ignores that, so one scope is always chosen.
  const [scope, setScope] = useState<SearchScope>('all');
  const groups = useMemo(
    () => findSessions({ query, scope, sessions, workspaces }),
    [query, scope, sessions, workspaces],
  );
  // The `search` string joins scope and query, so it changes with either of them, also when the
  // person only switches the scope.
  return (
    <VirtualCommand
      label="Search sessions and workspaces"
      groups={groups}
      search={`${scope} ${query}`}
      onSelect={({ session, workspace }) => {
        if (session) onOpenSession(session.id);
        else if (workspace) onOpenWorkspace(workspace.id);
      }}
      renderEntry={(entry) => <FoundRow {...entry} />}
    >
      <VirtualCommandInput value={query} onValueChange={setQuery} placeholder="Search sessions and workspaces" />
      <ToggleGroup<SearchScope>
        aria-label="Search in"
        size="sm"
        spacing={1}
        value={[scope]}
        onValueChange={([next]) => next && setScope(next)}
        className="px-2 pt-2"
      >
        {Object.entries(searchScopes).map(([value, label]) => (
          <ToggleGroupItem key={value} value={value}>
            {label}
          </ToggleGroupItem>
        ))}
      </ToggleGroup>
      <VirtualCommandList
        empty={nothingFoundText(query, scope)}
        className="m-1.5 h-[24.75rem] max-h-[calc(round(down,50vh-2.75rem,2rem)+2.75rem)]"
      />
    </VirtualCommand>
  );
}

/**
 * The dialog never closes by itself: it asks through `onClose`, and the caller answers with a new
 * `isOpen`.
 */
interface SessionSearchProps {
  isOpen: boolean;
  onClose: () => void;
  onFocusWorkspace: (workspaceId: string) => void;
}

/** Finds any session or workspace. What is in the dialog is made anew each time it opens, so it always begins empty. */
export function SessionSearch({ isOpen, onClose, onFocusWorkspace }: SessionSearchProps) {
  const sdk = useSdk();
  // May still be undefined, hence the optional call below.
  const sessionWindow = useDomainObject(sessionsWindowObject);
  return (
    <CommandPalette
      open={isOpen}
      onOpenChange={(willOpen) => !willOpen && onClose()}
      title="Search"
      description="Search sessions and workspaces"
      showCloseButton
      closedBy={workSessionsPlugin.commands['search-work-sessions'].key}
      className="top-1/2 -translate-y-1/2"
    >
      <SearchMenu
        onOpenSession={(workSessionId) => {
          // Only a dialog that closes lets the keyboard go along to the session.
          flushSync(onClose);
          // The flush above has already rendered the closed dialog at this point. A session that
          // cannot be opened is therefore told separately, not in the dialog.
          sessionWindow?.methods
            .openWorkSession({ workSessionId })
            .catch(tellFailure(sdk, 'Could not open the session'));
        }}
        onOpenWorkspace={(workspaceId) => {
          onClose();
          onFocusWorkspace(workspaceId);
        }}
      />
    </CommandPalette>
  );
}
