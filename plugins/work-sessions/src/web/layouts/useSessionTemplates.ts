/*
 * Binds the template functions to one session: capturing its layout, asking which panes a layout
 * leaves without a place, and applying it. Panes and closed chats are read afresh at each call, so
 * an answer given before a question to the user may differ from what apply finds afterwards. The
 * chats offered for reopening go through the same planning in the question and in the application.
 */
import { objectRef, type ObjectRef } from '@vorn/kernel';
import { useDomainObject, useSdk } from '@vorn/kernel/react';
import { type ChatRecord, chatsObject, chatType } from '@vorn/plugin-core/contracts';
import {
  type LayoutTemplate,
  openerForObject,
  type Pane,
  panesObject,
  type WorkSession,
} from '@vorn/plugin-work-sessions/contracts';
import { closePaneIfAllowed } from '../panes/closePane';
import { usePaneKinds } from '../panes/paneKinds';
import { sessionPanesOf } from '../panes/sessionPanes';
import { applyLayoutTemplate, captureLayoutTemplate, type ClosedPane, planTemplateApplication } from './templates';

/** The session's own chats that no pane shows, the newest first. */
function closedChats(
  { id, chatIds }: Pick<WorkSession, 'id' | 'chatIds'>,
  chats: Readonly<Record<string, ChatRecord>>,
  panes: readonly Pane[],
  kindFor: (ref: ObjectRef) => string | undefined,
): ClosedPane[] {
  const shown = new Set(panes.flatMap(({ object }) => (object?.type === chatType.id ? [object.id] : [])));
  const own = Object.values(chats).filter(({ workSessionId }) => workSessionId === id);
  // A chat may be listed by the session, name the session in its own record, or both; the set
  // keeps it once.
  const ids = new Set([...chatIds, ...own.map((chat) => chat.id)]);
  // Chats with a parent are dropped. One without a record stays and sorts as time 0: times 50,
  // none and 90 give 90, 50, none. The order matters because planning takes the first closed pane
  // of a fitting kind.
  return [...ids]
    .filter((chatId) => !shown.has(chatId) && !chats[chatId]?.parentId)
    .sort((one, other) => (chats[other]?.updatedAt ?? 0) - (chats[one]?.updatedAt ?? 0))
    .flatMap((chatId) => {
      const object = objectRef(chatType, chatId);
      const kind = kindFor(object);
      return kind === undefined ? [] : [{ kind, object }];
    });
}

/** What saved layouts do with the panes of a session. Undefined while those are not available. */
export function useSessionTemplates(workSession: WorkSession) {
  const sdk = useSdk();
  const panes = useDomainObject(panesObject);
  const chats = useDomainObject(chatsObject);
  const catalog = usePaneKinds();
  if (!panes) return undefined;
  const workSessionId = workSession.id;
  const kindFor = (ref: ObjectRef) => openerForObject(sdk.extensions, ref);
  const current = () => sessionPanesOf(panes.getState(), workSessionId);
  // Until the chats object is there, the ids listed in the session still count, only without times
  // or parents.
  const reopenable = () => closedChats(workSession, chats?.getState().chats ?? {}, current().panes, kindFor);
  return {
    capture: () => captureLayoutTemplate(current(), catalog),
    /** The panes for which a layout has no place. */
    unplacedIn: (template: LayoutTemplate) =>
      planTemplateApplication(template, current(), catalog, reopenable()).unplaced,
    canReopen: ({ object }: Pane) => object !== undefined && kindFor(object) !== undefined,
    apply(template: LayoutTemplate, closing: readonly Pane[]) {
      // What was opened since the question was asked is not closed unasked.
      const named = new Set(closing.map(({ id }) => id));
      return applyLayoutTemplate({
        panes,
        workSessionId,
        template,
        catalog,
        closed: reopenable(),
        // A false answer, for a pane not named or one that refuses, keeps the pane, and the layout
        // puts it in the extra group at the end.
        close: async ({ id }) =>
          named.has(id) &&
          closePaneIfAllowed(panes, workSessionId, id, (kind) => catalog.byKey.get(kind)?.implementation),
      });
    },
  };
}
