/*
 * Works out which sessions wait for the person and records which ones were seen. Registration
 * installs the permission reveal, feeds it the chats and puts a stored LastVisitedStore in place
 * of the first one. The main window then marks visits, while secondary windows reload the store
 * when storage changes. Hooks serve components and plain functions serve commands; both judge
 * attention by chats without the requests still held back.
 */
import type { PluginSdk } from '@vorn/kernel';
import { useDomainState } from '@vorn/kernel/react';
import { chatsObject } from '@vorn/plugin-core/contracts';
import { navigationObject } from '@vorn/plugin-shell/contracts';
import {
  rootChatOf,
  sessionsWindowObject,
  type WorkSession,
  workSessionsObject,
  workSessionsViewPoint,
} from '@vorn/plugin-work-sessions/contracts';
import { useMemo, useSyncExternalStore } from 'react';
import { followDomainObject } from '../followDomainObject';
import { hasSessionsView } from '../hasSessionsView';
import { LAST_VISITED_KEY, type LastVisited, lastVisitedAt, LastVisitedStore } from './LastVisitedStore';
import { currentPermissionReveal, hideUnrevealedPermissions, installPermissionReveal } from './permissionReveal';
import {
  aggregateSessionActivity,
  type Chats,
  collectSessionActivities,
  needsAttention,
  type SessionActivities,
  sessionChats,
} from './sessionActivity';

/**
 * Works from memory until registration replaces it. Hooks read this variable when they render, so
 * a component rendered earlier stays with the old store until it renders again.
 */
let visited = new LastVisitedStore();

/**
 * One shared object, so the fallback keeps its identity and memoized results aren't computed anew
 * on each render.
 */
const NO_CHATS: Chats = {};

export const useLastVisited = (): LastVisited => useSyncExternalStore(visited.subscribe, visited.snapshot);

export function useRevealedChats(): Chats {
  const chats = useDomainState(chatsObject, (state) => state.chats) ?? NO_CHATS;
  const reveal = currentPermissionReveal();
  // The set is replaced on a change, not altered, so its identity can serve as the snapshot.
  const shown = useSyncExternalStore(reveal.subscribe, () => reveal.shown);
  return useMemo(() => hideUnrevealedPermissions(chats, shown), [chats, shown]);
}

export function useSessionActivities(sessions: readonly WorkSession[]): SessionActivities {
  const chats = useRevealedChats();
  return useMemo(() => collectSessionActivities(sessions, chats), [sessions, chats]);
}

type Objects = Pick<PluginSdk['domainObjects'], 'get'>;

/**
 * The counterpart of useRevealedChats outside components: it reads the state once and subscribes
 * to nothing.
 */
const revealedChats = (objects: Objects): Chats =>
  hideUnrevealedPermissions(objects.get(chatsObject)?.getState().chats ?? NO_CHATS, currentPermissionReveal().shown);

/** Those of the sessions that wait for the person, in the given order. */
export function attentionSessionIds({ domainObjects }: PluginSdk, orderedIds: readonly string[]): string[] {
  const sessions = domainObjects.get(workSessionsObject)?.getState().workSessions ?? [];
  const activities = collectSessionActivities(sessions, revealedChats(domainObjects));
  return orderedIds.filter((id) => needsAttention(activities[id]));
}

/** The chats of a session that wait for the person. They show what their subagents ask, too. */
export function askingChatIds(objects: Objects, workSessionId: string): string[] {
  const session = objects.get(workSessionsObject)?.lookup(workSessionId);
  const chats = revealedChats(objects);
  const own = session ? sessionChats([session], chats).get(workSessionId) : undefined;
  // Ids are mapped one by one and not made unique, so two waiting chats under the same root give
  // that root twice.
  return own?.filter(({ activity }) => needsAttention(activity)).map(({ id }) => rootChatOf(chats, id)) ?? [];
}

/** The session that the person sees in this window now, or undefined. */
export function viewedWorkSessionId(sdk: PluginSdk): string | undefined {
  const state = sdk.domainObjects.get(sessionsWindowObject)?.getState();
  const place = sdk.domainObjects.get(navigationObject)?.getState().windows[sdk.windowId ?? 'main'];
  // A window without a navigation entry counts as being at '/'. A sessions view in place of the
  // session means that no session is seen, even if one is active.
  const isHome = (place?.path ?? '/') === '/' && !hasSessionsView(sdk, state?.view);
  return (isHome && state?.activeWorkSessionId) || undefined;
}

/** What finishes before the person's eyes never shows as unread. */
function markLastVisited(sdk: PluginSdk, store: LastVisitedStore): void {
  // The session seen at the last call, which tells arriving at a session from staying there.
  let viewedId: string | undefined;
  const record = () => {
    const id = viewedWorkSessionId(sdk);
    const session = sdk.domainObjects
      .get(workSessionsObject)
      ?.getState()
      .workSessions.find((one) => one.id === id);
    // Forgetting the id makes a return to the same session count as a new visit.
    if (!session) {
      viewedId = undefined;
      return;
    }
    const chats = sdk.domainObjects.get(chatsObject)?.getState().chats ?? NO_CHATS;
    const own = sessionChats([session], chats).get(session.id) ?? [];
    const { completedAt } = aggregateSessionActivity(session, own);
    // On arrival the later of the clock and the last completion is marked. With the clock at 100
    // and a completion at 120 it marks 120, or the finished work would still look newer than the
    // visit.
    if (viewedId !== session.id) {
      viewedId = session.id;
      store.mark(session.id, Math.max(Date.now(), completedAt ?? 0));
    } else if (completedAt !== undefined && completedAt > (lastVisitedAt(store.snapshot(), session) ?? -Infinity)) {
      // While the person stays, only a newer completion moves the time: after 120, one at 150
      // marks 150.
      store.mark(session.id, completedAt);
    }
  };
  // What is seen depends on the view, the navigation, the active session and the chats, so a
  // change in any of them runs `record` again. Repeated calls are harmless, since it compares with
  // what it already knows.
  sdk.extensions.subscribe(workSessionsViewPoint, record);
  for (const definition of [sessionsWindowObject, navigationObject, chatsObject]) {
    followDomainObject(sdk, definition, record);
  }
  // Who sends a first prompt and goes on elsewhere at once has not seen what comes of it, but wants to know.
  followDomainObject(sdk, workSessionsObject, record, (sessions) => {
    const stops = [
      sessions.on('created', ({ workSession: { id, createdAt } }) => store.mark(id, createdAt)),
      sessions.on('deleted', ({ workSession: { id } }) => store.forget(id)),
    ];
    return () => stops.forEach((stop) => stop());
  });
}

/**
 * Merely reading `localStorage` can throw when the browser denies it; the store then works from
 * memory.
 */
function windowStorage(): Storage | undefined {
  try {
    return localStorage;
  } catch {
    return undefined;
  }
}

/** Follows what the agents do and what the person has seen of it. */
export function registerActivityTracking(sdk: PluginSdk): void {
  // Must come before the chats are followed, because the callback syncs this reveal. When the
  // chats object is gone, it syncs with no chats, which drops held and shown requests.
  const reveal = installPermissionReveal(sdk);
  followDomainObject(sdk, chatsObject, () =>
    reveal.sync(sdk.domainObjects.get(chatsObject)?.getState().chats ?? NO_CHATS),
  );

  const store = new LastVisitedStore(windowStorage());
  visited = store;
  // Each save writes the whole record, so a second writing window could overwrite times that it
  // hadn't read.
  if (!sdk.context.get('kernel/secondaryWindow')) {
    markLastVisited(sdk, store);
    return;
  }
  // The main window writes; the others read what it wrote.
  const onStorage = ({ key }: StorageEvent) => {
    // The browser sends this event to the other windows of the origin, not to the one that wrote.
    if (key === LAST_VISITED_KEY) store.reload();
  };
  window.addEventListener('storage', onStorage);
  sdk.onDispose(() => window.removeEventListener('storage', onStorage));
}
