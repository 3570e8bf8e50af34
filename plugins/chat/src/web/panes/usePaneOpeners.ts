/*
 * Gives chat views functions that open a plan or a subagent in a pane beside them. Both build on
 * one shared opener, which takes the work session from the composer's place and adds it to each
 * request. Where something needed is missing, the hooks return undefined instead of a function, so
 * callers can tell beforehand that nothing can be opened.
 */
import { messageOf } from '@vorn/kernel';
import { useDomainObject } from '@vorn/kernel/react';
import {
  chatRef,
  parentChatMetadata,
  PLAN_PANE_KIND,
  type PlanAnchor,
  planPaneMetadata,
  SUBAGENT_PANE_KIND,
  subagentPaneId,
} from '@vorn/plugin-chat/contracts';
import { type PaneOpenInput, panesObject } from '@vorn/plugin-work-sessions/contracts';
import { toast } from '@vorn/ui';
import { useOptionalComposerPlace } from '../composer/composerContext';

type PaneToOpen = Omit<PaneOpenInput, 'workSessionId'>;

/** Opens a pane beside the chat; undefined where the chat stands in no work session. */
function usePaneOpener(): { chatId: string | null; open: (pane: PaneToOpen) => void } | undefined {
  const panes = useDomainObject(panesObject);
  const { workSessionId, chatId = null } = useOptionalComposerPlace() ?? {};
  if (!panes || !workSessionId) return undefined;
  return {
    chatId,
    open: (pane) =>
      void panes.methods.open({ ...pane, workSessionId }).catch((error: unknown) => {
        // Callers do not wait for the opening, so a failure is told here. An empty message becomes
        // undefined, which leaves the description out.
        toast.error('Could not open the pane', { description: messageOf(error, '') || undefined });
      }),
  };
}

/**
 * Needs a chat id besides the work session, because the pane refers to the chat whose plan it
 * shows.
 */
export function usePlanPaneOpener(): ((anchor: PlanAnchor) => void) | undefined {
  const opener = usePaneOpener();
  if (!opener?.chatId) return undefined;
  const object = chatRef(opener.chatId);
  return (anchor) => opener.open({ kind: PLAN_PANE_KIND, title: 'Plan', object, metadata: planPaneMetadata(anchor) });
}

/**
 * Works without a chat id too: the pane refers to the child, and the parent is only noted in the
 * metadata. The pane id is derived from the child's.
 */
export function useSubagentPaneOpener(): ((childSessionId: string, title: string) => void) | undefined {
  const opener = usePaneOpener();
  if (!opener) return undefined;
  return (childSessionId, title) =>
    opener.open({
      kind: SUBAGENT_PANE_KIND,
      paneId: subagentPaneId(childSessionId),
      title,
      object: chatRef(childSessionId),
      metadata: parentChatMetadata(opener.chatId),
    });
}
