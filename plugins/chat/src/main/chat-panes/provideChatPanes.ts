/*
 * Works out the status and title of each chat pane from the chats, windows, auto-approve state and
 * panes, and writes the differences back. Any change in a followed object runs `updateBadges`,
 * which recomputes everything from the current states. `writePane` queues what differs; the write
 * changes the panes and so triggers another round, which ends once pane and wanted values agree.
 * Apart from that, `openAgentPanes` opens a first pane for sessions that the panes object has no
 * entry for.
 */
import { setImmediate } from 'node:timers/promises';
import {
  type DomainObjectDefinition,
  type DomainObjectHandle,
  kernelWindowsObject,
  messageOf,
  type PluginSdk,
} from '@vorn/kernel';
import { chatsObject, type PermissionRequest, SIGNED_IN_CONTEXT_KEY, toolPoint } from '@vorn/plugin-core/contracts';
import {
  type Pane,
  panesObject,
  type PaneStatus,
  type WorkSession,
  workSessionsObject,
} from '@vorn/plugin-work-sessions/contracts';
import {
  AGENT_PANE_KIND,
  agentPaneId,
  autoApproveMode,
  autoApproveObject,
  chatPanesObject,
  chatRef,
  shouldAutoApprove,
} from '../../contracts';
import { signInToolKeys } from '../auto-approve/provideAutoApprove';
import { badgeChatId, ChatTree, chatUnreadState, isInSight } from './paneStatus';
import { createHeldPanePermissions } from './createHeldPanePermissions';

/**
 * With no chats known, a busy pane loses its mark instead of turning unread, since its chat did
 * not finish.
 */
const NO_CHATS = { ready: false, chats: {} };

/** Keeps the badges and titles of chat panes, and opens the pane of a session that has a chat but was never shown. */
export function provideChatPanes(sdk: PluginSdk): void {
  let panes: DomainObjectHandle<typeof panesObject> | undefined;
  let chats: DomainObjectHandle<typeof chatsObject> | undefined;
  let workSessions: DomainObjectHandle<typeof workSessionsObject> | undefined;
  let windows: DomainObjectHandle<typeof kernelWindowsObject> | undefined;
  let autoApprove: DomainObjectHandle<typeof autoApproveObject> | undefined;

  const approvalSituation = () => ({
    mode: autoApprove?.getState().mode ?? 'manual',
    signedIn: sdk.context.get(SIGNED_IN_CONTEXT_KEY),
  });

  /** One question to the agent at a time for each chat, however many requests wait there. */
  const asked = new Map<string, Promise<PermissionRequest[]>>();
  function pendingRequests({ methods }: DomainObjectHandle<typeof chatsObject>, chatId: string) {
    const known = asked.get(chatId);
    if (known) return known;
    // Removed on failure too, so the next request asks afresh. A rejection reaches the held
    // permissions, which then let the request count.
    const requests = methods.permissionRequests({ id: chatId }).finally(() => asked.delete(chatId));
    asked.set(chatId, requests);
    return requests;
  }

  const heldPermissions = createHeldPanePermissions({
    autoAnswerPolicy: () => autoApproveMode({ ...approvalSituation(), hasSignInTools: signInToolKeys(sdk).size > 0 }),
    autoApproveHolding: () => autoApprove?.getState().holding ?? [],
    async willAutoAnswer(chatId, permissionId) {
      if (!chats) return false;
      const request = (await pendingRequests(chats, chatId)).find(({ id }) => id === permissionId);
      // No longer listed, so probably settled while the question was out. Saying no would flash
      // attention for it; this way it waits until it leaves the pending ids or its timer ends.
      if (!request) return true;
      const matchesSignInTool = request.toolKey !== undefined && signInToolKeys(sdk).has(request.toolKey);
      return shouldAutoApprove(request.metadata, { ...approvalSituation(), matchesSignInTool });
    },
    onChange: updateBadges,
  });

  /** What is on its way to the panes, by `<session>/<pane>`. */
  const written = new Map<string, string>();
  /** One after another, with a turn for others in between: when the agent is back, hundreds may have changed. */
  let paneWrites: Promise<unknown> = Promise.resolve();
  function writePane(workSessionId: string, pane: Pane, next: { status: PaneStatus | undefined; title: string }): void {
    const key = `${workSessionId}/${pane.id}`;
    if (pane.status === next.status && pane.title === next.title) {
      // Cancels a change that still waits. If a busy pane was to become attention and the chat is
      // busy again before that write ran, the pane already fits and the queued write finds its key
      // gone.
      written.delete(key);
      return;
    }
    // Null instead of undefined, because `JSON.stringify` would leave undefined out and a cleared
    // status would not show in the compared text.
    const change = { status: next.status ?? null, ...(pane.title !== next.title && { title: next.title }) };
    const text = JSON.stringify(change);
    if (!panes || written.get(key) === text) return;
    written.set(key, text);
    paneWrites = paneWrites.then(async () => {
      // A newer change for the same pane has its own place in the queue, so this older one is
      // skipped.
      if (!panes || written.get(key) !== text) return;
      await panes.methods
        .update({ workSessionId, paneId: pane.id, ...change })
        .catch((error: unknown) => sdk.logger.warn(`Could not update pane ${key}: ${messageOf(error)}`));
      // A newer change may have been noted during the update, and its entry must stay. Clearing
      // the entry after a failure lets the next round try again.
      if (written.get(key) === text) written.delete(key);
      await setImmediate();
    });
  }

  function updateBadges(): void {
    if (!panes) return;
    const { byWorkSession } = panes.getState();
    const tree = new ChatTree(chats?.getState() ?? NO_CHATS);
    const shown = Object.values(byWorkSession).flatMap((session) =>
      session.panes.flatMap((pane) => badgeChatId(pane) ?? []),
    );
    // One call with the chats of all panes: `sync` forgets every request that is not among the
    // chats it gets, so calling it pane by pane would lose the others.
    const uncounted = heldPermissions.sync(tree.withSubagents(shown));
    for (const [workSessionId, session] of Object.entries(byWorkSession)) {
      for (const pane of session.panes) {
        const chatId = badgeChatId(pane);
        // Undefined is a pane that shows no chat and is left alone. Null is a chat pane whose chat
        // is not known, which goes on, so that an old busy mark is cleared.
        if (chatId === undefined) continue;
        const next = chatUnreadState({
          chat: tree.chatAttentionState(chatId, uncounted),
          current: pane.status,
          // A function, because sight matters only for a chat that has just finished or is already
          // unread.
          isVisible: () => isInSight(workSessionId, session, pane.id, windows?.getState()),
          hasChat: tree.has(chatId),
        });
        // A subagent's pane keeps the name of its task.
        const title = pane.kind === AGENT_PANE_KIND ? tree.titleOf(chatId) : '';
        writePane(workSessionId, pane, { status: next, title: title || pane.title });
      }
    }
  }

  async function openAgentPanes(sessions: readonly WorkSession[]): Promise<void> {
    for (const { id, title, chatIds } of sessions) {
      const [rootChat] = chatIds;
      // Asked again for each session, since the panes may have changed or gone during the awaits.
      // An entry with no panes in it also counts as shown, so a pane that the person closed stays
      // closed.
      if (!panes || rootChat === undefined || Object.hasOwn(panes.getState().byWorkSession, id)) continue;
      await panes.methods
        .open({ workSessionId: id, paneId: agentPaneId(id), kind: AGENT_PANE_KIND, title, object: chatRef(rootChat) })
        .catch((error: unknown) =>
          sdk.logger.warn(`Could not open the agent pane of work session ${id}: ${messageOf(error)}`),
        );
      // Of hundreds of sessions nobody may have been shown: others have their turn in between.
      await setImmediate();
    }
  }

  /** Keeps a handle of the object while it is there; whatever changes there may change a badge. */
  function follow<Definition extends DomainObjectDefinition>(
    definition: Definition,
    keep: (handle: DomainObjectHandle<Definition> | undefined) => void,
  ): void {
    sdk.domainObjects.track(definition, {
      added(handle) {
        // Before `updateBadges`, which reads the variable that `keep` sets. The same order holds
        // on removal, so that a handle that is gone is not read.
        keep(handle);
        handle.subscribe(updateBadges);
        updateBadges();
      },
      removed() {
        keep(undefined);
        updateBadges();
      },
    });
  }

  sdk.domainObjects.provide(chatPanesObject, () => ({ initialState: {}, methods: {} }));
  sdk.onDispose(() => heldPermissions.dispose());
  follow(autoApproveObject, (handle) => (autoApprove = handle));
  follow(kernelWindowsObject, (handle) => (windows = handle));
  follow(chatsObject, (handle) => (chats = handle));
  follow(workSessionsObject, (handle) => {
    workSessions = handle;
    // Covers sessions made from now on; the call below covers those that are there already.
    handle?.on('created', ({ workSession }) => void openAgentPanes([workSession]));
    void openAgentPanes(handle?.getState().workSessions ?? []);
  });
  // Panes and sessions may appear in either order, so both try to open panes, and the one that
  // comes first finds nothing to do. `updateBadges` also returns early until this handle is set,
  // so the first real round sees the handles that came before it.
  follow(panesObject, (handle) => {
    panes = handle;
    void openAgentPanes(workSessions?.getState().workSessions ?? []);
  });
  // Signing in or out and a changed list of tools can alter the answer policy without any followed
  // object changing.
  sdk.context.subscribe(updateBadges);
  sdk.extensions.subscribe(toolPoint, updateBadges);
}
