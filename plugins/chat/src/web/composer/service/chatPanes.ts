import type { PluginSdk } from '@vorn/kernel';
import { AGENT_PANE_KIND, chatRef } from '@vorn/plugin-chat/contracts';
import {
  panesObject,
  sessionsWindowObject,
  workSessionsObject,
  workspacesObject,
} from '@vorn/plugin-work-sessions/contracts';

type Sdk = Pick<PluginSdk, 'domainObjects'>;

/** The session that the window shows. */
export const activeWorkSession = ({ domainObjects }: Sdk): string | undefined =>
  domainObjects.get(sessionsWindowObject)?.getState().activeWorkSessionId ?? undefined;

/** Answers the pane that shows a chat of the session: the active one, else the first, else a new one. */
export async function showChatPane(sdk: Sdk, workSessionId: string): Promise<string | undefined> {
  const panes = sdk.domainObjects.get(panesObject);
  if (!panes) return undefined;
  const chatPane = () => {
    const session = panes.getState().byWorkSession[workSessionId];
    const chats = session?.panes.filter(({ kind }) => kind === AGENT_PANE_KIND) ?? [];
    return { first: chats[0], active: chats.find(({ id }) => id === session?.activePaneId) };
  };
  const { first, active } = chatPane();
  if (active) return active.id;
  const window = sdk.domainObjects.get(sessionsWindowObject);
  if (window && workSessionId === activeWorkSession(sdk)) {
    // What is typed until the pane is there is for it.
    await window.methods.openPane({ kind: AGENT_PANE_KIND, ...(first && { paneId: first.id }) });
    return first?.id ?? chatPane().active?.id;
  }
  if (!first) return (await panes.methods.open({ workSessionId, kind: AGENT_PANE_KIND })).id;
  await panes.methods.activate({ workSessionId, paneId: first.id });
  return first.id;
}

/** Makes a session with a chat in its first pane, in the active workspace unless another one, or none, is named. */
export async function createChatSession({ domainObjects }: Sdk, workspaceId?: string | null): Promise<string> {
  const workSessions = domainObjects.get(workSessionsObject)?.methods;
  if (!workSessions) throw new Error("Work sessions aren't available.");
  const activeWorkspace = domainObjects.get(workspacesObject)?.getState().activeId ?? null;
  const { id: workSessionId } = await workSessions.create({
    workspaceId: workspaceId === undefined ? activeWorkspace : workspaceId,
  });
  try {
    const chat = await workSessions.createChat({ id: workSessionId });
    const pane = { workSessionId, kind: AGENT_PANE_KIND, object: chatRef(chat.id) };
    await domainObjects.get(panesObject)?.methods.open(pane);
  } catch (error) {
    // An empty session that nobody asked for would stay in the list.
    await workSessions.remove({ id: workSessionId }).catch(() => {});
    throw error;
  }
  return workSessionId;
}
