/*
 * Holds the media of viewer panes in memory and publishes just a revision for each viewer, so that
 * windows learn of a change and fetch the items themselves. Media may arrive before their pane: a
 * timer then keeps them for a while. Once the pane is open the timer ends, and from then on the
 * media go when the pane does. They also go when the budget for all viewers runs out.
 */
import type { DomainObjectHandle, PluginSdk } from '@vorn/kernel';
import { panesObject } from '@vorn/plugin-work-sessions/contracts';
import { MEDIA_PANE_KIND, mediaViewerKey, mediaViewersObject } from '../../contracts';
import { chatPluginGuard } from '../callers';
import { ViewerItems } from './ViewerItems';

/** How long media wait for the pane that is to show them. */
const GRACE_MS = 60_000;
const requireChatPlugin = chatPluginGuard('Only vorn.chat shows media.');

/** Keeps what media viewer panes show: too large for the pane's record, and gone with the pane. */
export function provideMediaViewers(sdk: PluginSdk): void {
  const stored = new ViewerItems();
  // A key in here is still awaited, and dropClosed spares it. So a timer that ends has to take its
  // key out.
  const graceTimers = new Map<string, NodeJS.Timeout>();
  let panes: DomainObjectHandle<typeof panesObject> | undefined;
  // One count for all viewers. A viewer that was dropped and is shown again thus gets a number it
  // has not had.
  let revision = 0;

  const openKeys = (): Set<string> =>
    new Set(
      Object.entries(panes?.getState().byWorkSession ?? {}).flatMap(([workSessionId, session]) =>
        session.panes.map(({ id }) => mediaViewerKey({ workSessionId, paneId: id })),
      ),
    );

  function endGrace(key: string): void {
    clearTimeout(graceTimers.get(key));
    graceTimers.delete(key);
  }

  function drop(keys: readonly string[]): void {
    for (const key of keys) {
      endGrace(key);
      stored.delete(key);
    }
    const { viewers } = object.state;
    // Without this check, dropping nothing would still set a new state.
    if (!keys.some((key) => Object.hasOwn(viewers, key))) return;
    object.setState({ viewers: Object.fromEntries(Object.entries(viewers).filter(([key]) => !keys.includes(key))) });
  }

  function startGrace(key: string): void {
    // Showing again starts the wait anew; the older timer would otherwise cut it short.
    endGrace(key);
    const timer = setTimeout(() => {
      graceTimers.delete(key);
      if (!openKeys().has(key)) drop([key]);
    }, GRACE_MS);
    // The wait alone doesn't keep the process running.
    graceTimers.set(key, timer.unref());
  }

  const object = sdk.domainObjects.provide(mediaViewersObject, (context) => ({
    initialState: { viewers: {} },
    methods: {
      show({ items, ...address }, caller) {
        requireChatPlugin(caller);
        const key = mediaViewerKey(address);
        // `put` only names the viewers that have to go. They keep their media until `drop` below
        // takes them out of the store and the state together.
        const overBudget = stored.put(key, items);
        revision++;
        context.update(({ viewers }) => ({ viewers: { ...viewers, [key]: { revision } } }));
        drop(overBudget);
        if (!openKeys().has(key)) startGrace(key);
        return { revision };
      },
      items(address, caller) {
        requireChatPlugin(caller);
        // Reading also marks the viewer as used last, so it is among the later ones to lose its
        // media.
        const items = stored.get(mediaViewerKey(address));
        return items ? [...items] : null;
      },
      discard(address, caller) {
        requireChatPlugin(caller);
        const key = mediaViewerKey(address);
        // With its pane open the viewer keeps its media, whatever a window asks.
        if (!openKeys().has(key)) drop([key]);
      },
    },
  }));

  /** Those whose pane closed. One that is still awaited keeps its media. */
  function dropClosed(): void {
    const open = openKeys();
    // The pane has come, so its wait ends. Were the timer left, its key would still count as
    // awaited after the pane closed.
    for (const key of open) endGrace(key);
    drop(stored.keys().filter((key) => !open.has(key) && !graceTimers.has(key)));
  }

  sdk.domainObjects.track(panesObject, {
    added(handle) {
      panes = handle;
      handle.subscribe(dropClosed);
      // This drops the media even when the viewer is still awaited, which dropClosed would not do.
      handle.on('closed', ({ workSessionId, pane }) => drop([mediaViewerKey({ workSessionId, paneId: pane.id })]));
      for (const [workSessionId, session] of Object.entries(handle.getState().byWorkSession)) {
        for (const { id: paneId, kind } of session.panes) {
          // Left open in the last run, whose media are gone.
          if (kind !== MEDIA_PANE_KIND || stored.has(mediaViewerKey({ workSessionId, paneId }))) continue;
          // What stays open is closed at the next start.
          handle.methods.close({ workSessionId, paneId }).catch(() => {});
        }
      }
    },
    removed: () => void (panes = undefined),
  });
  // Timers left running would still change the state after the plugin has gone.
  sdk.onDispose(() => {
    for (const key of graceTimers.keys()) endGrace(key);
  });
}
