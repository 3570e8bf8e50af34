import { objectRef, type PluginSdk } from '@vorn/kernel';
import { chatType } from '@vorn/plugin-core/contracts';
import { tellFailure } from '@vorn/plugin-shell/contracts';
import { activeTabOf, findPaneWindow, panesObject } from '@vorn/plugin-work-sessions/contracts';
import { askingChatIds } from '../activity/activityTracking';
import { takeKeyboardAlong } from '../keyboard/takeKeyboardAlong';
import { layoutKindFrom } from './paneKinds';
import { reconcilePaneLayout, sessionPanesOf } from './sessionPanes';

/**
 * Who opens a session that waits for them comes to what is asked, also where the pane of that chat was closed or another
 * tab covers it.
 */
export function goToSession(sdk: PluginSdk, workSessionId: string, isPassing = false): void {
  const { domainObjects, extensions } = sdk;
  const panesHandle = domainObjects.get(panesObject);
  const session = sessionPanesOf(panesHandle?.getState(), workSessionId);
  const { panes, activePaneId } = session;
  const asking = isPassing ? [] : askingChatIds(domainObjects, workSessionId);
  const { groups } = reconcilePaneLayout(session, layoutKindFrom(extensions));
  const isAnyShown = groups.some((group) => {
    const object = panes.find(({ id }) => id === activeTabOf(group)?.id)?.object;
    return object?.type === chatType.id && asking.includes(object.id);
  });
  if (panesHandle && asking[0] !== undefined && !isAnyShown) {
    const opening = panesHandle.methods.openObject({ workSessionId, ref: objectRef(chatType, asking[0]) });
    opening.catch(tellFailure(sdk, 'Could not open the chat'));
    takeKeyboardAlong(
      workSessionId,
      opening.then((pane) => pane?.id),
    );
    return;
  }
  if (activePaneId === null) return;
  // Of a pane with a window of its own this one shows only where it is. The person goes on with the agent beside that.
  const elsewhere = panes.filter(({ id }) => findPaneWindow(sdk, workSessionId, id)).map(({ id }) => id);
  const agent = groups
    .map((group) => activeTabOf({ ...group, tabs: group.tabs.filter(({ id }) => !elsewhere.includes(id)) }))
    .find((tab) => tab?.kind === 'agent');
  if (!panesHandle || !agent || !elsewhere.includes(activePaneId))
    return takeKeyboardAlong(workSessionId, activePaneId);
  const activating = panesHandle.methods.activate({ workSessionId, paneId: agent.id });
  takeKeyboardAlong(
    workSessionId,
    activating.then(() => agent.id),
  );
}
