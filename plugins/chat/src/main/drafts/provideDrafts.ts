import { hostServicesOf, openRepairedStore, type PluginSdk } from '@vorn/kernel';
import { panesObject, replacedSessions, workSessionsObject } from '@vorn/plugin-work-sessions/contracts';
import {
  closedPaneAgentKey,
  closedPaneKey,
  draftsObject,
  DraftsState,
  type DraftText,
  paneChatId,
} from '../../contracts';
import { chatPluginGuard } from '../callers';
import { saveSoon } from '../saveSoon';
import { addToDraft, changeDrafts, changeEntry, draftsOfReplaced, leaveAnswers } from './changeDrafts';

const requireChatPlugin = chatPluginGuard('Only vorn.chat keeps composer drafts.');

/**
 * Keeps what people typed and did not send, for every window and over the program's end. Answers what changes a draft on
 * the disk, too.
 */
export function provideDrafts(sdk: PluginSdk): (change: DraftText) => void {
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

  const object = sdk.domainObjects.provide(draftsObject, (context) => ({
    initialState: leaveAnswers(DraftsState.parse(store.get('state'))),
    methods: {
      setText({ atOnce, ...draft }, caller) {
        requireChatPlugin(caller);
        if (atOnce) return change(draft);
        return keep(changeDrafts(context.state, draft));
      },
      setAgent({ place, agent }, caller) {
        requireChatPlugin(caller);
        keep(changeEntry(context.state, 'agents', place, agent));
      },
      setUnfinished({ place, ...unfinished }, caller) {
        requireChatPlugin(caller);
        keep(changeEntry(context.state, 'unfinished', place, unfinished.text === '' ? undefined : unfinished));
      },
    },
  }));

  const change = (draft: DraftText) => {
    keep(changeDrafts(object.state, draft));
    saver.now();
  };

  sdk.domainObjects.track(panesObject, {
    added: (panes) =>
      void panes.on('closed', ({ workSessionId, pane }) => {
        const text = object.state.drafts[workSessionId]?.panes?.[pane.id];
        if (!text) return;
        const place = closedPaneKey(paneChatId(pane));
        const kept = addToDraft(object.state, { workSessionId, paneId: place, text });
        keep(changeDrafts(kept, { workSessionId, paneId: pane.id, text: '' }));
        const agent = object.state.agents?.[pane.id];
        // With a chat the agent is kept by that.
        if (agent === undefined) return;
        const moved = changeEntry(object.state, 'agents', closedPaneAgentKey(workSessionId), agent);
        keep(changeEntry(moved, 'agents', pane.id, undefined));
      }),
  });

  sdk.domainObjects.track(workSessionsObject, {
    added(workSessions) {
      keep(draftsOfReplaced(object.state, replacedSessions(workSessions.getState().workSessions)));
      // Only deleted ones are done with: of sessions whose folder cannot be read, nobody knows at the moment.
      workSessions.on('deleted', ({ workSession: { id } }) => {
        const { [id]: deleted, ...drafts } = object.state.drafts;
        if (deleted) keep({ ...object.state, drafts });
      });
    },
  });
  return change;
}
