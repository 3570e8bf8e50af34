/*
 * Derives a map from session id to pull request state out of three domain objects, and keeps it in
 * one value. Each object is followed as it comes, changes and goes, and every such event computes
 * the whole map anew.
 */
import { createValue, type PluginSdk } from '@vorn/kernel';
import { type WorkSessionFacet, workSessionsObject, workspacesObject } from '@vorn/plugin-work-sessions/contracts';
import { pullRequestsObject, workSessionDirectory } from '../../contracts';

/** The state of each session's pull request, by which the session list filters. */
export function createPullRequestFacet({ domainObjects }: Pick<PluginSdk, 'domainObjects'>): WorkSessionFacet {
  const states = createValue<Readonly<Record<string, string>>>({});

  function read(): Record<string, string> {
    const byDirectory = domainObjects.get(pullRequestsObject)?.getState().byDirectory ?? {};
    const workspaces = domainObjects.get(workspacesObject)?.getState().workspaces ?? [];
    const sessions = domainObjects.get(workSessionsObject)?.getState().workSessions ?? [];
    return Object.fromEntries(
      sessions.flatMap((session) => {
        const directory = workSessionDirectory(session, workspaces);
        // Sessions without a folder or a known pull request get no key at all, rather than an
        // empty state.
        const state = directory === undefined ? undefined : byDirectory[directory]?.snapshot.pullRequest?.state;
        return state ? [[session.id, state]] : [];
      }),
    );
  }
  function update(): void {
    const next = read();
    const ids = Object.keys(next);
    // Equal counts plus equal values suffice: a replaced id reads undefined in the earlier map,
    // which never equals a state.
    const isSame = (before: Readonly<Record<string, string>>) =>
      ids.length === Object.keys(before).length && ids.every((id) => next[id] === before[id]);
    // Handing back the earlier object keeps its identity when an update changed no state.
    states.set((before) => (isSame(before) ? before : next));
  }

  for (const followed of [pullRequestsObject, workSessionsObject, workspacesObject]) {
    domainObjects.track(followed as typeof workspacesObject, {
      added(handle) {
        handle.subscribe(update);
        update();
      },
      removed: update,
    });
  }
  return states;
}
