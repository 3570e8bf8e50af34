/*
 * Sends an event about the opening, then asks the sessions window to show the saved view.
 */
import { countBucket, logFailure, type PluginSdk, trackEvent } from '@vorn/kernel';
import { savedItemsObject, sessionsWindowObject } from '@vorn/plugin-work-sessions/contracts';

export const SAVED_VIEW_KEY = 'vorn.work-sessions/saved';

/** Shows what was saved, in place of the open session. */
export function openSavedPage(sdk: PluginSdk, source: 'sidebar' | 'toast-view' | 'palette'): void {
  const items = sdk.domainObjects.get(savedItemsObject)?.getState().items ?? [];
  // Five items from three sessions go into the buckets as 5 and 3, since the set drops repeated
  // session ids.
  trackEvent(sdk, 'saved-page-opened', {
    source,
    itemCount: countBucket(items.length),
    sessionCount: countBucket(new Set(items.map(({ workSessionId }) => workSessionId)).size),
  });
  sdk.domainObjects
    .get(sessionsWindowObject)
    ?.methods.showView({ view: SAVED_VIEW_KEY })
    .catch(logFailure(sdk, 'Could not show what is saved'));
}
