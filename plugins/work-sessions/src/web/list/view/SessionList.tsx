/*
 * Renders the body of the sidebar: the entries at the top, then the filter bar and the session
 * rows. Sessions, workspaces, activities and plugin contributions are combined with the stored
 * view options into sections, and these are flattened into the entries that SessionRows draws.
 * Folding is held per section key in component state; the archive's is also written out and read
 * back when that state is set up.
 */
import type { Value } from '@vorn/kernel';
import { ContributionView, useContributions, useDomainState, useSdk, useValue } from '@vorn/kernel/react';
import { tellFailure } from '@vorn/plugin-shell/contracts';
import {
  sessionsWindowObject,
  type WorkSession,
  workSessionListActionPoint,
  workSessionsObject,
} from '@vorn/plugin-work-sessions/contracts';
import { useSheetLeaves } from '@vorn/ui';
import { Search, SquarePen } from 'lucide-react';
import { useEffect, useMemo, useRef, useState } from 'react';
import { useSessionActivities } from '../../activity/activityTracking';
import { paneRequests } from '../../keyboard/giveKeyboard';
import { SavedLink } from './SavedLink';
import { useCurrentSessionsView } from '../../window/sessionsViews';
import { startNewSession } from '../../window/startNewSession';
import { useSetFocus } from '../../window/useSetFocus';
import { effectiveFocus } from '../../window/windowFocus';
import { useWorkspaceContext } from '../../workspaces/useWorkspaceContext';
import { groupSessionList } from '../model/groupSessionList';
import { buildListEntries, filterEmptyText, listEmptyText } from '../model/listEntries';
import { effectiveShow, readArchivedExpanded, type SessionListView, writeArchivedExpanded } from '../model/listView';
import { usePullRequestFacet, useSessionGroupings, useSessionListView } from '../useListSources';
import { ListEntry } from './ListEntry';
import { SessionListViewMenu } from './SessionListViewMenu';
import { SessionRows } from './SessionRows';
import { useSteadyActivities } from './useSteadyActivities';
import { WorkspaceFilter } from './WorkspaceFilter';

/**
 * One shared array, so the fallback keeps its identity between renders and does not make the memos
 * below run again.
 */
const NO_SESSIONS: readonly WorkSession[] = [];
const ARCHIVED = 'archived';

/** Which sections are folded. The archive is, unless it was left open or is what the list is filtered to. */
function useCollapsedSections(status: SessionListView['status']) {
  const archiveCollapsed = () => status !== 'archived' && !readArchivedExpanded();
  const [collapsed, setCollapsed] = useState<ReadonlyMap<string, boolean>>(
    () => new Map([[ARCHIVED, archiveCollapsed()]]),
  );
  const [statusBefore, setStatusBefore] = useState(status);
  // Sets state during the render rather than in an effect, so React renders again before the old
  // fold of the archive is painted. Storing the new status is what ends the loop: otherwise each
  // render would find a change again. Other sections keep their folds.
  if (status !== statusBefore) {
    setStatusBefore(status);
    setCollapsed(new Map(collapsed).set(ARCHIVED, archiveCollapsed()));
  }
  const collapse = (keys: readonly string[], isCollapsed: boolean) => {
    // The last entry for a key wins in a Map, so the given keys are overridden and the rest stay.
    // From {a: true, c: true}, collapse(['a', 'b'], false) makes {a: false, c: true, b: false}.
    setCollapsed(new Map([...collapsed, ...keys.map((key) => [key, isCollapsed] as const)]));
    // Folding or unfolding all sections comes through here too, and so changes what is remembered
    // whenever the archive is among them.
    if (keys.includes(ARCHIVED)) writeArchivedExpanded(!isCollapsed);
  };
  return { collapsed, collapse };
}

const startOfToday = () => new Date().setHours(0, 0, 0, 0);

/** The day, which also changes while nothing happens in the list. */
function useToday(): number {
  const [today, setToday] = useState(startOfToday);
  useEffect(() => {
    // Setting an equal number changes nothing for React, so these ticks regroup the list only once
    // the local date has turned.
    const timer = setInterval(() => setToday(startOfToday()), 30_000);
    return () => clearInterval(timer);
  }, []);
  return today;
}

/** In a narrow window the list covers the page, and goes once the person is led to another one or to another pane. */
function LeavingSheet() {
  const shown = useDomainState(sessionsWindowObject, (state) => state.view ?? state.activeWorkSessionId);
  // A change in either part changes the string, so a new pane request counts even when the same
  // session stays open. Reading both values in a component of its own keeps such a change from
  // rendering the whole list again.
  useSheetLeaves(`${shown} ${useValue(paneRequests)}`);
  return null;
}

/** The body of the sidebar: all sessions, and the way to a new one. */
export function SessionList({ search }: { search: Value<boolean> }) {
  const sdk = useSdk();
  const windowFocus = useDomainState(sessionsWindowObject, (state) => state.focus) ?? null;
  const isViewShown = useCurrentSessionsView() !== undefined;
  const openId = useDomainState(sessionsWindowObject, (state) => state.activeWorkSessionId) ?? null;
  // While one of the views is shown no row is active, even if a session is still recorded as open.
  const activeId = isViewShown ? null : openId;
  const sessions = useDomainState(workSessionsObject, (state) => state.workSessions) ?? NO_SESSIONS;
  const { workspaces } = useWorkspaceContext();
  const activities = useSessionActivities(sessions);
  const list = useRef<HTMLElement>(null);
  const newSession = useRef<HTMLButtonElement>(null);
  // Sections are built from this result, while the rows are given the activities directly. What a
  // row shows therefore does not wait for what decides its place.
  const sortedBy = useSteadyActivities(list, activities);
  const groupings = useSessionGroupings();
  const pullRequests = usePullRequestFacet();
  const listActions = useContributions(workSessionListActionPoint);
  const { view: stored, update, reset } = useSessionListView();

  const focus = effectiveFocus(windowFocus, workspaces);
  // The options as they apply now. Without a source of pull request states the filter counts as
  // 'all', since the menu does not offer it then and a stored choice could hide sessions with no
  // way to see why. The stored value is left alone and applies again once a source is there.
  const view = useMemo<SessionListView>(
    () => ({ ...stored, focus, pullRequest: pullRequests ? stored.pullRequest : 'all' }),
    [stored, focus, pullRequests],
  );
  const { collapsed, collapse } = useCollapsedSections(view.status);
  const today = useToday();

  const sections = useMemo(() => {
    const input = { sessions, activities: sortedBy, workspaces, view, pullRequests, groupings, now: today };
    const all = groupSessionList(input);
    // Pinned sections go first, and both halves keep their order: [A, P, B] with P pinned becomes
    // [P, A, B].
    return [...all.filter(({ tone }) => tone === 'pinned'), ...all.filter(({ tone }) => tone !== 'pinned')];
  }, [sessions, sortedBy, workspaces, view, pullRequests, groupings, today]);
  const entries = useMemo(
    () => buildListEntries(sections, { collapsed, emptyLabel: filterEmptyText(view) ?? 'No sessions yet' }),
    [sections, collapsed, view],
  );
  const show = useMemo(() => effectiveShow(view), [view]);
  const setFocus = useSetFocus();

  const keys = sections.map(({ key }) => key);
  return (
    <div className="flex min-h-0 flex-1 flex-col text-sm">
      <LeavingSheet />
      <nav aria-label="Session actions" className="flex flex-col gap-px px-2">
        <ListEntry
          ref={newSession}
          icon={SquarePen}
          onClick={() => void startNewSession(sdk).catch(tellFailure(sdk, 'Could not start a new session'))}
        >
          New session
        </ListEntry>
        <ListEntry icon={Search} onClick={() => search.set(true)}>
          Search
        </ListEntry>
        <SavedLink />
      </nav>
      <section ref={list} aria-label="Sessions" className="flex min-h-0 flex-1 flex-col">
        <div className="mx-2 mt-3.5 mb-0.5 flex h-7.5 items-center gap-0.5">
          <WorkspaceFilter value={focus} onValueChange={setFocus} />
          <SessionListViewMenu
            view={view}
            groupings={groupings}
            pullRequestFilterAvailable={pullRequests !== undefined}
            onViewChange={update}
            onReset={() => {
              // The focus shown here comes from the window's state and not from the stored view,
              // so resetting the view alone would leave it set.
              reset();
              setFocus(null);
            }}
            canCollapse={keys.length > 0}
            allCollapsed={keys.length > 0 && keys.every((key) => collapsed.get(key))}
            onCollapseAll={() => collapse(keys, true)}
            onExpandAll={() => collapse(keys, false)}
          />
          {listActions.map((action) => (
            <ContributionView key={action.key} contribution={action} />
          ))}
        </div>
        <SessionRows
          {...{ entries, sessions, activities, show, activeId }}
          onToggle={(key, isExpanded) => collapse([key], isExpanded)}
          withoutRows={newSession}
          viewKey={JSON.stringify([view.focus, view.grouping, view.ordering, view.status, view.pullRequest])}
        >
          {sections.length === 0 && (
            <p className="px-2.5 py-2 text-muted-foreground">{listEmptyText(view, workspaces, groupings)}</p>
          )}
        </SessionRows>
      </section>
    </div>
  );
}
