import { type PluginSdk, type StateOf } from '@vorn/kernel';
import { paneKindPoint, panesObject } from '../../contracts';
import type { WorkSessionStore } from './WorkSessionStore';

/** Until a chat names it, a session is known by what it began with. A chat itself says no more than the list does. */
export function noteFirstPanes(sdk: PluginSdk, store: WorkSessionStore): void {
  const isChat = (kind: string) =>
    sdk.extensions.list(paneKindPoint).find(({ key }) => key === kind)?.metadata.layoutKind === 'agent';
  const note = ({ byWorkSession }: StateOf<typeof panesObject>) => {
    for (const { id, titleSource, firstPaneTitle = '' } of store.list) {
      const first = titleSource === 'default' ? byWorkSession[id]?.panes[0] : undefined;
      const title = first && !isChat(first.kind) ? first.title : '';
      if (title !== firstPaneTitle) store.change(id, { firstPaneTitle: title });
    }
  };
  sdk.domainObjects.track(panesObject, {
    added(panes) {
      note(panes.getState());
      sdk.onDispose(panes.subscribe(note));
    },
  });
}
