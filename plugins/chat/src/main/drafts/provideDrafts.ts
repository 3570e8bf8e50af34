import type { PluginSdk } from '@vorn/kernel';
import { workSessionsObject } from '@vorn/plugin-work-sessions/contracts';
import { draftsObject } from '../../contracts';
import { requireChatPlugin } from '../callers';
import { changeDrafts } from './changeDrafts';

/** Keeps what people typed and did not send, for every window, until the program ends. */
export function provideDrafts(sdk: PluginSdk): void {
  const object = sdk.domainObjects.provide(draftsObject, (context) => ({
    initialState: { drafts: {} },
    methods: {
      setText(change, caller) {
        requireChatPlugin(caller, 'Only vorn.chat keeps composer drafts.');
        context.update((state) => changeDrafts(state, change));
      },
    },
  }));

  sdk.domainObjects.track(workSessionsObject, {
    added: (workSessions) =>
      void workSessions.subscribe((state) => {
        const known = new Set(state.workSessions.map(({ id }) => id));
        const drafts = Object.entries(object.state.drafts);
        const kept = drafts.filter(([id]) => known.has(id));
        if (kept.length < drafts.length) object.setState({ ...object.state, drafts: Object.fromEntries(kept) });
      }),
  });
}
