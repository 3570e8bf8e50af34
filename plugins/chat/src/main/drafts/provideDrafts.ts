import { hostServicesOf, type PluginSdk } from '@vorn/kernel';
import { panesObject, workSessionsObject } from '@vorn/plugin-work-sessions/contracts';
import { closedPaneKey, draftsObject, DraftsState, paneChatId } from '../../contracts';
import { requireChatPlugin } from '../callers';
import { saveSoon } from '../saveSoon';
import { changeDrafts } from './changeDrafts';

/** Keeps what people typed and did not send, for every window and over the program's end. */
export function provideDrafts(sdk: PluginSdk): void {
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
      setText({ atOnce, ...change }, caller) {
        requireChatPlugin(caller, 'Only vorn.chat keeps composer drafts.');
        keep(changeDrafts(context.state, change));
        if (atOnce) saver.now();
      },
    },
  }));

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
    added: (workSessions) =>
      void workSessions.subscribe((state) => {
        const known = new Set(state.workSessions.map(({ id }) => id));
        const drafts = Object.entries(object.state.drafts);
        const kept = drafts.filter(([id]) => known.has(id));
        if (kept.length < drafts.length) keep({ ...object.state, drafts: Object.fromEntries(kept) });
      }),
  });
}
