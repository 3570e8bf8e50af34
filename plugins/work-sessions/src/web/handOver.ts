import type { PluginSdk } from '@vorn/kernel';
import { workSessionsObject, workspacesObject } from '@vorn/plugin-work-sessions/contracts';
import { followDomainObject } from './followDomainObject';

const ACTIVE_KEY = 'vorn-ui.active-workspace';
const ACTIVE_DONE_KEY = 'vorn.workspaces.legacy-active-handed-over';
const PINS_KEY = 'vorn-ui.session-list-pins:v1';
const PINS_DONE_KEY = 'vorn.work-sessions.legacy-pins-handed-over';

/** Where storage refuses every access, there is nothing to hand over. */
function readStored(key: string): string | null {
  try {
    return localStorage.getItem(key);
  } catch {
    return null;
  }
}

function readLegacyPins(): string[] {
  try {
    const pins: unknown = JSON.parse(readStored(PINS_KEY) ?? '[]');
    return Array.isArray(pins) ? pins.filter((pin) => typeof pin === 'string') : [];
  } catch {
    return [];
  }
}

/** An earlier version kept pins in the window. They move to the sessions once, and count as moved when they have. */
export function handOverLegacyPins(sdk: PluginSdk): void {
  const pins = new Set(readLegacyPins());
  if (pins.size === 0 || readStored(PINS_DONE_KEY) !== null) return;
  let hasStarted = false;
  followDomainObject(sdk, workSessionsObject, () => {
    const sessions = sdk.domainObjects.get(workSessionsObject);
    const pinned = sessions
      ?.getState()
      .workSessions.filter(({ id, chatIds }) => [id, ...chatIds].some((one) => pins.has(one)));
    if (hasStarted || !sessions || !pinned?.length) return;
    hasStarted = true;
    const missing = pinned.filter((session) => !session.pinned);
    void Promise.all(missing.map(({ id }) => sessions.methods.setPinned({ id, pinned: true }))).then(
      () => localStorage.setItem(PINS_DONE_KEY, '1'),
      () => void (hasStarted = false),
    );
  });
}

/** The same for the workspace that was active, unless another one is by now. */
export function handOverLegacyActiveWorkspace(sdk: PluginSdk): void {
  const id = readStored(ACTIVE_KEY);
  if (!id || readStored(ACTIVE_DONE_KEY) !== null) return;
  let isDone = false;
  followDomainObject(sdk, workspacesObject, () => {
    const workspaces = sdk.domainObjects.get(workspacesObject);
    const state = workspaces?.getState();
    const isKnown = state?.workspaces.some((workspace) => workspace.id === id);
    if (isDone || !state || (state.activeId === null && !isKnown)) return;
    isDone = true;
    localStorage.setItem(ACTIVE_DONE_KEY, '1');
    if (state.activeId === null) workspaces?.methods.setActive({ id }).catch(() => {});
  });
}
