/*
 * Forks a chat up to a message and opens the copy in a tab, telling the caller each phase. A
 * missing handle and a rejected call both come out as undefined, which leads to a toast and the
 * answer false.
 */
import type { DomainObjectHandle } from '@vorn/kernel';
import { AGENT_PANE_KIND, chatRef } from '@vorn/plugin-chat/contracts';
import type { panesObject, workSessionsObject } from '@vorn/plugin-work-sessions/contracts';
import { toast } from '@vorn/ui';

export type ForkPhase = 'forking' | 'opening';

interface ForkRequest {
  workSessions: DomainObjectHandle<typeof workSessionsObject> | undefined;
  panes: DomainObjectHandle<typeof panesObject> | undefined;
  workSessionId: string;
  chatId: string;
  messageId: string;
  /**
   * Gets 'forking', then 'opening', then null; when the fork fails, null follows 'forking'
   * directly.
   */
  onPhase(phase: ForkPhase | null): void;
}

/** Opens a copy of the chat up to the message beside it. Answers whether that went well; it never fails. */
export async function forkChatFromMessage(request: ForkRequest): Promise<boolean> {
  const { workSessions, panes, workSessionId, chatId, messageId, onPhase } = request;
  try {
    onPhase('forking');
    const fork = await workSessions?.methods.forkChat({ id: workSessionId, chatId, messageId }).catch(() => undefined);
    if (!fork) {
      toast.error('Could not fork the chat.');
      return false;
    }
    onPhase('opening');
    // A fork that cannot be opened is not undone: the new chat exists, though the answer is false.
    const pane = await panes?.methods
      .open({ workSessionId, kind: AGENT_PANE_KIND, object: chatRef(fork.id), placement: 'tab' })
      .catch(() => undefined);
    if (!pane) toast.error('Could not open the forked chat.');
    return pane !== undefined;
  } finally {
    onPhase(null);
  }
}
