import type { DomainObjectDefinition, PluginSdk } from '@vorn/kernel';
import {
  navigationObject,
  ReadingPreferencesStore,
  ReadingReports,
  TAKEOVER_SHOWN_CONTEXT_KEY,
} from '@vorn/plugin-shell/contracts';
import { panesObject } from './panes';
import { sessionsWindowObject } from './window';

interface ReadingProgramOptions {
  /** The key of the plugin's take-over that shows the reader. */
  takeover: string;
  /** The plugin's own context key that says whether there is something to read. */
  contextKey: string;
}

/** What the reader of `@vorn/ui/reading` needs of the program around it, for a plugin whose panes can be read. */
export function createReadingProgram(sdk: PluginSdk, { takeover, contextKey }: ReadingProgramOptions) {
  const { domainObjects, context } = sdk;
  const navigation = () => {
    const methods = domainObjects.get(navigationObject)?.methods;
    if (!methods) throw new Error('There is no frame to show the reader in.');
    return methods;
  };
  const follow = (definition: DomainObjectDefinition, listener: () => void) =>
    domainObjects.track(definition, {
      added(object) {
        object.subscribe(listener);
        listener();
      },
      removed: listener,
    });
  const preferences = new ReadingPreferencesStore(sdk);
  return {
    preferences,
    reports: new ReadingReports(sdk, preferences.get),
    /** The session that the window shows, unless a view stands in its place, and the pane that is active in it. */
    activePlace() {
      const { activeWorkSessionId: workSessionId = null, view = null } =
        domainObjects.get(sessionsWindowObject)?.getState() ?? {};
      if (workSessionId === null || view !== null) return undefined;
      const { byWorkSession = {} } = domainObjects.get(panesObject)?.getState() ?? {};
      return { workSessionId, paneId: byWorkSession[workSessionId]?.activePaneId ?? null };
    },
    onPlaceChange(listener: () => void): () => void {
      const ends = [sessionsWindowObject, panesObject].map((definition) => follow(definition, listener));
      return () => {
        for (const end of ends) void end();
      };
    },
    isSecondaryWindow: () => context.get('kernel/secondaryWindow'),
    openTakeover: async (input: { sessionId: number }) => navigation().openTakeover({ takeover, input }),
    closeTakeover: async () => navigation().closeTakeover({}),
    onTakeoverClosed(listener: () => void): () => void {
      let isShown = context.get(TAKEOVER_SHOWN_CONTEXT_KEY);
      const end = context.subscribe(() => {
        const wasShown = isShown;
        isShown = context.get(TAKEOVER_SHOWN_CONTEXT_KEY);
        if (wasShown && !isShown) listener();
      });
      return () => void end();
    },
    setAvailable: (isAvailable: boolean) => context.set(contextKey, isAvailable),
  };
}
