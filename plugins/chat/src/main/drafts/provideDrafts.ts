import { hostServicesOf, KernelError, openRepairedStore, type PluginSdk } from '@vorn/kernel';
import { panesObject, replacedSessions, workSessionsObject } from '@vorn/plugin-work-sessions/contracts';
import {
  closedPaneAgentKey,
  closedPaneKey,
  draftsObject,
  DraftsState,
  type DraftText,
  paneChatId,
  type SentPrompt,
} from '../../contracts';
import { chatPluginGuard } from '../callers';
import { saveSoon } from '../saveSoon';
import {
  addToDraft,
  changeDrafts,
  changeEntry,
  draftsOfReplaced,
  leaveAnswers,
  moveSent,
  takeFromDraft,
} from './changeDrafts';

const requireChatPlugin = chatPluginGuard('Only vorn.chat keeps composer drafts.');

/** Prompts that windows are handing over. */
export interface SentPrompts {
  /** Has one taken elsewhere, unless it is in its draft again. */
  take(id: string, take: (isStopped?: boolean) => void): void;
  /**
   * The person has stopped the agent. Those that were about to go to it at once go back into their drafts, and the others
   * will wait in the queue.
   */
  stopped(chatId: string): void;
}

/** Keeps what people typed and did not send, for every window and over the program's end. */
export function provideDrafts(sdk: PluginSdk): SentPrompts {
  const store = openRepairedStore<{ state: DraftsState }>(hostServicesOf(sdk).storage, {
    namespace: 'drafts',
    fields: { state: DraftsState },
    defaults: { state: { drafts: {} } },
  });
  const saver = saveSoon(sdk, () => void store.set({ state: object.state }));
  const keep = (state: DraftsState) => {
    if (state === object.state) return;
    object.setState(state);
    saver.soon();
  };

  /** What closed panes have left, and where. Of a long draft the last words may come only then. */
  const leftDrafts = new Map<string, Required<DraftText>>();

  const object = sdk.domainObjects.provide(draftsObject, (context) => ({
    initialState: leaveAnswers(DraftsState.parse(store.get('state'))),
    methods: {
      setText(draft, caller) {
        requireChatPlugin(caller);
        const { paneId = '', text } = draft;
        const left = leftDrafts.get(paneId);
        if (!left) return keep(changeDrafts(context.state, draft));
        if (text === '' || text === left.text) return;
        keep(changeDrafts(takeFromDraft(context.state, left), draft));
        leaveDraft(left.workSessionId, paneId, left.paneId);
      },
      keepSent({ id, left, ...words }, caller) {
        requireChatPlugin(caller);
        const closed = leftDrafts.get(words.paneId ?? '');
        if (closed) keep(changeEntry(context.state, 'sent', id, { ...words, paneId: closed.paneId }));
        else keep(changeEntry(changeDrafts(context.state, { ...words, text: left }), 'sent', id, words));
        saver.now();
      },
      showSent({ id, sentTo }, caller) {
        requireChatPlugin(caller);
        const words = context.state.sent?.[id];
        if (!words) return;
        const { workSessions = [] } = sdk.domainObjects.get(workSessionsObject)?.getState() ?? {};
        const session = workSessions.find(({ chatIds }) => chatIds.includes(sentTo.chatId));
        const isFirst = words.workSessionId === undefined && session;
        const place = isFirst && { workSessionId: session.id, paneId: closedPaneKey(sentTo.chatId) };
        keep(changeEntry(context.state, 'sent', id, { ...words, ...place, sentTo }));
      },
      returnSent({ prompts }, caller) {
        requireChatPlugin(caller);
        giveBack(prompts);
      },
      dropSent({ id }, caller) {
        requireChatPlugin(caller);
        drop(id);
      },
      setAgent({ place, agent }, caller) {
        requireChatPlugin(caller);
        keep(changeEntry(context.state, 'agents', place, agent));
      },
      setUnfinished({ place, ...unfinished }, caller) {
        requireChatPlugin(caller);
        keep(changeEntry(context.state, 'unfinished', place, unfinished.text === '' ? undefined : unfinished));
      },
      leaveAnswer({ place }, caller) {
        requireChatPlugin(caller);
        const { leftTo } = context.state.unfinished?.[place] ?? {};
        if (leftTo) putBack('unfinished', place, leftTo);
      },
    },
  }));

  const putBack = (kind: 'sent' | 'unfinished', id: string, draft: DraftText) => {
    keep(addToDraft(changeEntry(object.state, kind, id, undefined), draft, true));
    object.emit('returned', { ...draft, id });
  };

  const giveBack = (prompts: readonly SentPrompt[]) => {
    // Each goes above what is there, so the last one goes first.
    for (const { id, text } of prompts.toReversed()) {
      const words = object.state.sent?.[id];
      if (!words) continue;
      const { workSessionId, paneId } = words;
      putBack('sent', id, { ...(workSessionId && { workSessionId }), ...(paneId && { paneId }), text });
    }
    saver.now();
  };

  const drop = (id: string) => {
    keep(changeEntry(object.state, 'sent', id, undefined));
    saver.now();
  };

  /** A closed pane's words wait for its chat, or for the next new one. */
  const leaveDraft = (workSessionId: string, paneId: string, place: string) => {
    const text = object.state.drafts[workSessionId]?.panes?.[paneId] ?? '';
    leftDrafts.set(paneId, { workSessionId, paneId: place, text });
    if (text === '') return;
    const kept = addToDraft(object.state, { workSessionId, paneId: place, text });
    keep(changeDrafts(kept, { workSessionId, paneId, text: '' }));
    const agent = object.state.agents?.[paneId];
    // With a chat the agent is kept by that.
    if (agent === undefined) return;
    const moved = changeEntry(object.state, 'agents', closedPaneAgentKey(workSessionId), agent);
    keep(changeEntry(moved, 'agents', paneId, undefined));
  };

  sdk.domainObjects.track(panesObject, {
    added(panes) {
      panes.on('opened', ({ pane }) => void leftDrafts.delete(pane.id));
      panes.on('closed', ({ workSessionId, pane }) => {
        const place = closedPaneKey(paneChatId(pane));
        keep(moveSent(object.state, workSessionId, pane.id, place));
        leaveDraft(workSessionId, pane.id, place);
      });
    },
  });

  sdk.domainObjects.track(workSessionsObject, {
    added(workSessions) {
      keep(draftsOfReplaced(object.state, replacedSessions(workSessions.getState().workSessions)));
      // Only deleted ones are done with: of sessions whose folder cannot be read, nobody knows at the moment.
      workSessions.on('deleted', ({ workSession: { id } }) => {
        const { [id]: deleted, ...drafts } = object.state.drafts;
        if (deleted) keep({ ...object.state, drafts });
        for (const [key, { workSessionId }] of Object.entries(object.state.sent ?? {})) {
          if (workSessionId === id) drop(key);
        }
        for (const [place, { workSessionId, leftTo }] of Object.entries(object.state.unfinished ?? {})) {
          if ((workSessionId ?? leftTo?.workSessionId) === id)
            keep(changeEntry(object.state, 'unfinished', place, undefined));
        }
      });
    },
  });
  return {
    take(id, take) {
      // The person stopped the agent, or its window was taken for gone.
      const words = object.state.sent?.[id];
      if (!words) throw new KernelError('NOT_FOUND', 'The prompt is in its composer again.');
      take(words.isStopped);
      drop(id);
    },
    stopped(chatId) {
      const ofChat = Object.entries(object.state.sent ?? {}).filter(([, { sentTo }]) => sentTo?.chatId === chatId);
      const leaving = ofChat.filter(([, { sentTo }]) => !sentTo?.isWaiting);
      if (leaving.length > 0) giveBack(leaving.map(([id, { text }]) => ({ id, text })));
      for (const [id, words] of ofChat)
        if (words.sentTo?.isWaiting) keep(changeEntry(object.state, 'sent', id, { ...words, isStopped: true }));
    },
  };
}
