import { hostServicesOf, type PluginSdk } from '@vorn/kernel';
import { panesObject, replacedSessions, workSessionsObject } from '@vorn/plugin-work-sessions/contracts';
import { closedPaneKey, draftsObject, DraftsState, type DraftText, paneChatId } from '../../contracts';
import { chatPluginGuard } from '../callers';
import { saveSoon } from '../saveSoon';
import { changeAgent, changeDrafts, draftsOfReplaced } from './changeDrafts';

const requireChatPlugin = chatPluginGuard('Only vorn.chat keeps composer drafts.');

/**
 * Keeps what people typed and did not send, for every window and over the program's end. Answers what changes a draft on
 * the disk, too.
 */
export function provideDrafts(sdk: PluginSdk): (change: DraftText) => void {
  const store = hostServicesOf(sdk).storage.kv({ namespace: 'drafts', defaults: { state: { drafts: {} } as unknown } });
  const saver = saveSoon(sdk, () => void store.set({ state: object.state }));
  const keep = (state: DraftsState) => {
    if (state === object.state) return;
    object.setState(state);
    saver.soon();
  };

  const object = sdk.domainObjects.provide(draftsObject, (context) => ({
    initialState: DraftsState.catch({ drafts: {} }).parse(store.get('state')),
    methods: {
      setText({ atOnce, ...draft }, caller) {
        requireChatPlugin(caller);
        if (atOnce) return change(draft);
        return keep(changeDrafts(context.state, draft));
      },
      setAgent({ place, agent }, caller) {
        requireChatPlugin(caller);
        keep(changeAgent(context.state, place, agent));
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
        const texts = object.state.drafts[workSessionId]?.panes ?? {};
        if (!texts[pane.id]) return;
        const place = closedPaneKey(paneChatId(pane));
        const text = [texts[place], texts[pane.id]].filter(Boolean).join('\n');
        const kept = changeDrafts(object.state, { workSessionId, paneId: place, text });
        keep(changeDrafts(kept, { workSessionId, paneId: pane.id, text: '' }));
      }),
  });

  sdk.domainObjects.track(workSessionsObject, {
    added(workSessions) {
      keep(draftsOfReplaced(object.state, replacedSessions(workSessions.getState().workSessions)));
      workSessions.subscribe((state) => {
        const known = new Set(state.workSessions.map(({ id }) => id));
        const drafts = Object.entries(object.state.drafts);
        const kept = drafts.filter(([id]) => known.has(id));
        if (kept.length < drafts.length) keep({ ...object.state, drafts: Object.fromEntries(kept) });
      });
    },
  });
  return change;
}
