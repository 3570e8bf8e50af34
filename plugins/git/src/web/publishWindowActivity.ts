/*
 * Reports the folder of the open session and the window's visibility to the pull requests object.
 * Any change in the four followed objects or in visibility runs publish, which rebuilds the report
 * and sends it only if it differs from the last.
 */
import type { PluginSdk } from '@vorn/kernel';
import { sessionsWindowObject, workSessionsObject, workspacesObject } from '@vorn/plugin-work-sessions/contracts';
import { pullRequestsObject, workSessionDirectory } from '../contracts';

/** Tells whose pull request this window shows, so that it is looked up first. */
export function publishWindowActivity({ domainObjects, windowId = 'main', onDispose }: PluginSdk): void {
  let sent: string | undefined;

  function publish(): void {
    const pullRequests = domainObjects.get(pullRequestsObject);
    // Forgetting the last report makes sure that the object gets one when it is back, even an
    // unchanged one.
    if (!pullRequests) return void (sent = undefined);
    const openId = domainObjects.get(sessionsWindowObject)?.getState().activeWorkSessionId;
    const session = openId ? domainObjects.get(workSessionsObject)?.lookup(openId) : null;
    const workspaces = domainObjects.get(workspacesObject)?.getState().workspaces ?? [];
    const directory = session ? workSessionDirectory(session, workspaces) : undefined;
    const visible = document.visibilityState !== 'hidden';
    const activity = { windowId, directories: directory === undefined ? [] : [directory], visible };
    const text = JSON.stringify(activity);
    if (text === sent) return undefined;
    // Set before the call, so that events during the call don't send the same report twice.
    sent = text;
    // A late failure clears only its own text; a newer report that went out meanwhile stays
    // remembered.
    pullRequests.methods.setActive(activity).catch(() => {
      // Sent again with the next change.
      if (sent === text) sent = undefined;
    });
    return undefined;
  }

  for (const followed of [sessionsWindowObject, workSessionsObject, workspacesObject, pullRequestsObject]) {
    domainObjects.track(followed as typeof workspacesObject, {
      added(handle) {
        handle.subscribe(publish);
        publish();
      },
      removed: publish,
    });
  }
  document.addEventListener('visibilitychange', publish);
  onDispose(() => document.removeEventListener('visibilitychange', publish));
}
