/*
 * Implements three commands: one flips the search value, one opens the next session that waits for
 * the person, and one pins or unpins the open session. The last two start from the session open in
 * the window and do nothing when they find no target. Failed calls are logged, so the commands
 * themselves do not reject for them.
 */
import { logFailure, type PluginSdk, type Value } from '@vorn/kernel';
import { sessionsWindowObject, workSessionsObject, workSessionsPlugin } from '@vorn/plugin-work-sessions/contracts';
import { attentionSessionIds } from '../activity/activityTracking';
import { nextCandidateAfter } from '../shortcuts/steps';
import { visibleSessionOrder } from './visibleSessionOrder';

/** The commands of the session list: its search, who waits for the person, and what stays at its top. */
export function registerSessionListCommands(sdk: PluginSdk, search: Value<boolean>): void {
  const { commands } = workSessionsPlugin;
  const { domainObjects, extensions } = sdk;
  // A function, because the open session changes between one command and the next.
  const openId = () => domainObjects.get(sessionsWindowObject)?.getState().activeWorkSessionId;
  extensions.implement(commands['search-work-sessions'], () => search.set((isOpen) => !isOpen));
  extensions.implement(commands['next-attention-work-session'], async () => {
    const ids = visibleSessionOrder.get();
    // Candidates come from the visible order, so the steps follow the list as it is shown.
    const workSessionId = nextCandidateAfter(ids, attentionSessionIds(sdk, ids), openId());
    if (workSessionId)
      await domainObjects
        .get(sessionsWindowObject)
        ?.methods.openWorkSession({ workSessionId })
        .catch(logFailure(sdk, 'Could not open the session'));
  });
  extensions.implement(commands['toggle-pin-work-session'], async () => {
    const sessions = domainObjects.get(workSessionsObject);
    const session = sessions?.lookup(openId() ?? '');
    // An archived session keeps its pin as it is.
    if (!session || session.archived) return;
    await sessions?.methods
      .setPinned({ id: session.id, pinned: !session.pinned })
      .catch(logFailure(sdk, 'Could not pin or unpin the session'));
  });
}
