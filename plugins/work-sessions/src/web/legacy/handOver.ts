/*
 * Moves pins, the active workspace and the panes of sessions from local storage into the domain
 * objects. Each of the three reads its old key, stops if its done key is set, and otherwise
 * follows the objects it needs until there is something to act on. A flag in the closure keeps
 * later calls of the same callback from starting the work twice, and the done key does so for
 * later windows. The old entries themselves are left in storage.
 */
import { type DomainObjectHandle, logFailure, type PluginSdk } from '@vorn/kernel';
import {
  type PaneOpenInput,
  panesObject,
  type WorkSession,
  workSessionsObject,
  workspacesObject,
} from '@vorn/plugin-work-sessions/contracts';
import { z } from 'zod';
import { followDomainObject } from '../followDomainObject';

const ACTIVE_KEY = 'vorn-ui.active-workspace';
const ACTIVE_DONE_KEY = 'vorn.workspaces.legacy-active-handed-over';
const PINS_KEY = 'vorn-ui.session-list-pins:v1';
const PINS_DONE_KEY = 'vorn.work-sessions.legacy-pins-handed-over';
const PANES_KEY = 'vorn-ui:right-panel-state:v3';
const PANES_DONE_KEY = 'vorn.work-sessions.origin-panes-handed-over';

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
    // Entries that are not strings are dropped one by one; the other pins survive.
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
    // A pin may hold the id of a session or of one of its chats; either one pins the session.
    const pinned = sessions
      ?.getState()
      .workSessions.filter(({ id, chatIds }) => [id, ...chatIds].some((one) => pins.has(one)));
    // While no session matches a pin, nothing is marked, and a later change of the sessions gets
    // another try.
    if (hasStarted || !sessions || !pinned?.length) return;
    hasStarted = true;
    const missing = pinned.filter((session) => !session.pinned);
    // The done key is written only after every call has succeeded, or at once if all matches were
    // pinned already. A failure lowers the flag so that the next callback tries again.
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
    // With no active workspace and an unknown id this waits, since the list may still grow. If
    // another workspace is active, the hand-over counts as done and changes nothing.
    if (isDone || !state || (state.activeId === null && !isKnown)) return;
    isDone = true;
    // Marked before setActive answers, so a failure there is logged and not tried again.
    localStorage.setItem(ACTIVE_DONE_KEY, '1');
    if (state.activeId === null)
      workspaces?.methods.setActive({ id }).catch(logFailure(sdk, 'Could not take over the active workspace'));
  });
}

const PLAN_KIND = 'vorn.chat/plan';

/** What the earlier kinds are called now. */
const PANE_KINDS: Readonly<Record<string, string>> = {
  'browser.browser': 'vorn.browser/browser',
  'files.files': 'vorn.files/files',
  'git.changes': 'vorn.git/changes',
  'notebook.notebook': 'vorn.notebook/notebook',
  'terminal.terminal': 'vorn.terminal/terminal',
  'vorn-ui.plan': PLAN_KIND,
  'vorn-ui.subagent': 'vorn.chat/subagent',
};

/** The pane of a session's first chat, which opens by itself. */
const agentPaneId = (workSessionId: string) => `agent:${workSessionId}`;

/**
 * An empty string or a value of another type becomes undefined and does not fail the object around
 * it.
 */
const Text = z.string().min(1).optional().catch(undefined);

/**
 * Only the two ids can make a tab invalid; a bad title, icon or metadata falls back to nothing.
 */
const LegacyTab = z.object({
  instanceId: z.string().min(1),
  definitionId: z.string(),
  title: Text,
  iconKey: Text,
  metadata: z.record(z.string(), z.unknown()).catch({}),
});

/**
 * Tabs stay unknown here and are checked one at a time later, so a damaged one does not cost the
 * session its others.
 */
const LegacyPanel = z.object({
  tabs: z.array(z.unknown()).catch([]),
  chatPaneOpen: z.unknown().optional(),
  activeTabId: Text,
  arrangement: z.unknown().optional(),
  layoutJson: Text,
  planAnchorCallId: Text,
  planNewestAnchorCallIdAtOpen: Text,
});
type LegacyPanel = z.infer<typeof LegacyPanel>;

const LegacyPanels = z.object({ state: z.object({ bySessionId: z.record(z.string(), z.unknown()) }) });

function readLegacyPanels(): Record<string, unknown> {
  try {
    // A missing key is read as null, which the schema refuses, so absent and damaged storage both
    // end as an empty record.
    return LegacyPanels.parse(JSON.parse(readStored(PANES_KEY) ?? 'null')).state.bySessionId;
  } catch {
    return {};
  }
}

/**
 * Keeps the entries whose value is a string: { directory: '/x', size: 4 } becomes { directory:
 * '/x' }, and an undefined anchor disappears.
 */
const textsOf = (record: Record<string, unknown>) =>
  Object.fromEntries(Object.entries(record).filter((entry): entry is [string, string] => typeof entry[1] === 'string'));

/** The panes that a session had, as they are opened now. */
function convertLegacyPanel(panel: LegacyPanel, { id: workSessionId, title }: WorkSession): PaneOpenInput[] {
  const { planAnchorCallId, planNewestAnchorCallIdAtOpen } = panel;
  const anchors = textsOf({ planAnchorCallId, planNewestAnchorCallIdAtOpen });
  const panes = panel.tabs.flatMap((given): PaneOpenInput[] => {
    const tab = LegacyTab.safeParse(given).data;
    // A tab that failed the check and a kind that is not in the table both end without a kind and
    // give no pane.
    const kind = tab && PANE_KINDS[tab.definitionId];
    if (!kind) return [];
    // The anchors belong to the panel, not to a tab, so they are added to plan panes only, and win
    // over metadata of the same name.
    const metadata = { ...textsOf(tab.metadata), ...(kind === PLAN_KIND && anchors) };
    const { instanceId: paneId, iconKey } = tab;
    return [{ workSessionId, paneId, kind, title: tab.title ?? 'Pane', ...(iconKey && { iconKey }), metadata }];
  });
  // Only an explicit false leaves out the chat pane; a panel that says nothing gets it, in first
  // place.
  if (panel.chatPaneOpen === false) return panes;
  return [
    { workSessionId, paneId: agentPaneId(workSessionId), kind: 'vorn.chat/agent', title, metadata: {} },
    ...panes,
  ];
}

async function reopenLegacyPanes(
  { methods }: DomainObjectHandle<typeof panesObject>,
  panel: LegacyPanel,
  workSession: WorkSession,
): Promise<void> {
  const { id: workSessionId } = workSession;
  const opened = convertLegacyPanel(panel, workSession);
  const ids = opened.flatMap(({ paneId }) => paneId ?? []);
  // The earlier active tab may not have been converted, in which case the first pane takes its
  // role. With no pane at all the function stops before closing anything, so the agent pane stays.
  const activePaneId = ids.find((id) => id === panel.activeTabId) ?? ids[0];
  if (!activePaneId) return;
  // One at a time, in the order of the tabs, and without activating any, since the active pane is
  // set once below.
  for (const pane of opened) await methods.open({ ...pane, activate: false });
  const ownId = agentPaneId(workSessionId);
  // Closed after the others are open, so the session is not left without panes in between.
  if (!ids.includes(ownId)) await methods.close({ workSessionId, paneId: ownId });
  // A stored layout carries the active pane along; without one it has to be activated separately.
  if (panel.layoutJson) await methods.setLayout({ workSessionId, layout: panel.layoutJson, activePaneId });
  else await methods.activate({ workSessionId, paneId: activePaneId });
  if (panel.arrangement === 'carousel') await methods.setArrangement({ workSessionId, arrangement: 'carousel' });
}

/** The same for the panes beside a session's chat. Sessions that have got others by now keep those. */
export function handOverLegacyPanes(sdk: PluginSdk): void {
  const panels = readStored(PANES_DONE_KEY) === null ? readLegacyPanels() : {};
  if (Object.keys(panels).length === 0) return;
  let isDone = false;
  const handOver = () => {
    const panes = sdk.domainObjects.get(panesObject);
    const sessions = sdk.domainObjects.get(workSessionsObject)?.getState().workSessions ?? [];
    // Looks at own keys only, so an inherited property name cannot pass for a stored session.
    const known = sessions.filter(({ id }) => Object.hasOwn(panels, id));
    // Both objects must be there and at least one stored session known before the one attempt is
    // used up.
    if (isDone || !panes || known.length === 0) return;
    isDone = true;
    // Set before any pane opens, so another window does not start over while this one is still
    // working.
    localStorage.setItem(PANES_DONE_KEY, '1');
    for (const session of known) {
      const panel = LegacyPanel.safeParse(panels[session.id]).data;
      const current = panes.getState().byWorkSession[session.id];
      // Untouched means no entry yet, or no saved layout and just the agent pane. A second pane or
      // a saved layout keeps the session as it is.
      const isUntouched =
        !current ||
        (current.layout === null && current.panes.length === 1 && current.panes[0]?.id === agentPaneId(session.id));
      if (!panel || !isUntouched) continue;
      // Not awaited, so the sessions proceed side by side and a failure in one is logged without
      // stopping the rest.
      reopenLegacyPanes(panes, panel, session).catch((error: unknown) => {
        const message = error instanceof Error ? error.message : String(error);
        sdk.logger.warn(`Could not reopen origin's panes of work session ${session.id}: ${message}`);
      });
    }
  };
  // Either object may become available last, so the same callback follows both.
  followDomainObject(sdk, workSessionsObject, handOver);
  followDomainObject(sdk, panesObject, handOver);
}
