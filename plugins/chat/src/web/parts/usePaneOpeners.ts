/*
 * Gives components functions that open a plan, a subagent's chat or media in a pane of the current
 * work session. Each hook returns undefined when its conditions do not hold, so a caller can tell
 * before a click whether opening is possible. The plan and subagent hooks share one opener, which
 * adds the work session and reports failures itself; the media hook hands its work to
 * openMediaViewerPane and passes that promise on.
 */
import { messageOf } from '@vorn/kernel';
import { useContextKey, useDomainObject } from '@vorn/kernel/react';
import {
  chatRef,
  mediaViewersObject,
  parentChatMetadata,
  PLAN_PANE_KIND,
  type PlanAnchor,
  planPaneMetadata,
  SUBAGENT_PANE_KIND,
  subagentPaneId,
} from '@vorn/plugin-chat/contracts';
import { type PaneOpenInput, panesObject } from '@vorn/plugin-work-sessions/contracts';
import { toast, useIsOnCoveringPage } from '@vorn/ui';
import { useOptionalComposerPlace } from '../common/composerContext';
import type { GalleryItem } from './media/galleryItems';
import { openMediaViewerPane } from './media/openMediaViewerPane';

type PaneToOpen = Omit<PaneOpenInput, 'workSessionId'>;

/** Opens a pane beside the chat; undefined where the chat stands in no work session. */
function usePaneOpener(): { chatId: string | null; open: (pane: PaneToOpen) => void } | undefined {
  const panes = useDomainObject(panesObject);
  const { workSessionId, chatId = null } = useOptionalComposerPlace() ?? {};
  if (!panes || !workSessionId) return undefined;
  return {
    chatId,
    // Nothing is returned to the caller: a failed opening ends in a toast, and an empty message
    // leaves out the description.
    open: (pane) =>
      void panes.methods.open({ ...pane, workSessionId }).catch((error: unknown) => {
        toast.error('Could not open the pane', { description: messageOf(error, '') || undefined });
      }),
  };
}

export function usePlanPaneOpener(): ((anchor: PlanAnchor) => void) | undefined {
  const opener = usePaneOpener();
  // The pane's object is the chat itself, so a work session without a chat id is not enough here.
  if (!opener?.chatId) return undefined;
  const object = chatRef(opener.chatId);
  return (anchor) => opener.open({ kind: PLAN_PANE_KIND, title: 'Plan', object, metadata: planPaneMetadata(anchor) });
}

export function useSubagentPaneOpener(): ((childSessionId: string, title: string) => void) | undefined {
  const opener = usePaneOpener();
  // Unlike a plan, a subagent's pane refers to the child session, so a null chat id is accepted
  // and passed on as the parent.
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

/** Shows media in a pane beside the chat, and answers whether that worked. */
export function useMediaPaneOpener():
  | ((items: readonly GalleryItem[], chosenId: string) => Promise<boolean>)
  | undefined {
  const panes = useDomainObject(panesObject);
  const viewers = useDomainObject(mediaViewersObject);
  const { workSessionId, chatId = null } = useOptionalComposerPlace() ?? {};
  // From a window of its own the pane would open in the main window, maybe behind.
  const isSecondary = useContextKey('kernel/secondaryWindow');
  const isCovered = useIsOnCoveringPage();
  // This check follows every hook call, so the order of hooks stays the same whichever condition
  // fails.
  if (!panes || !viewers || !workSessionId || isSecondary || isCovered) return undefined;
  return (items, chosenId) => openMediaViewerPane({ panes, viewers, workSessionId, chatId }, items, chosenId);
}
