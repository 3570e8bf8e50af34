/*
 * Sets up the session list in a window: it starts the visible order, registers the commands, puts
 * the list into the left sidebar and hands over legacy pins. The list and the commands share one
 * search value, so a command can open the search that the list shows.
 */
import type { PluginSdk, Value } from '@vorn/kernel';
import { handOverLegacyPins } from '../legacy/handOver';
import { registerSessionListCommands } from './registerSessionListCommands';
import { SessionList } from './view/SessionList';
import { visibleSessionOrder } from './visibleSessionOrder';
import { effectiveFocus, focusMatches } from '../window/windowFocus';
import { sessionsWindowObject, workSessionsObject, workSessionsPlugin, workspacesObject } from '../../contracts';

/** The live sessions inside the window's focus, pinned ones first. */
function newestSessions({ domainObjects }: PluginSdk): string[] {
  // An object that is not there counts as having no workspaces, no sessions or no focus, so the
  // result is an empty list and not an error.
  const { workspaces = [] } = domainObjects.get(workspacesObject)?.getState() ?? {};
  const { workSessions = [] } = domainObjects.get(workSessionsObject)?.getState() ?? {};
  const focus = effectiveFocus(domainObjects.get(sessionsWindowObject)?.getState().focus ?? null, workspaces);
  return workSessions
    .filter(({ archived, workspaceId }) => !archived && focusMatches(workspaceId, focus))
    .toSorted((one, other) => Number(other.pinned) - Number(one.pinned) || other.updatedAt - one.updatedAt)
    .map(({ id }) => id);
}

export function registerSessionList(sdk: PluginSdk, search: Value<boolean>): void {
  // Passed as a function, so sessions and focus are read when it is called and not at
  // registration.
  visibleSessionOrder.begin(() => newestSessions(sdk));
  registerSessionListCommands(sdk, search);
  sdk.extensions.implement(workSessionsPlugin.leftSidebar['work-sessions'], () => <SessionList search={search} />);
  handOverLegacyPins(sdk);
}
