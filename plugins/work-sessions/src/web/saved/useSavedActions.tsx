/*
 * Opens, removes and restores saved items, and tells the person and the event log how it went.
 * Each action looks up the domain object when it runs and handles the rejection of its call there,
 * so a caller has nothing to catch for it. A removal offers an undo, which hands the removed item
 * back to the store.
 */
import { ageBucket, type PluginSdk, trackEvent } from '@vorn/kernel';
import { useContributions, useSdk } from '@vorn/kernel/react';
import {
  type SavedItem,
  savedItemsObject,
  savedSourcePoint,
  sessionsWindowObject,
} from '@vorn/plugin-work-sessions/contracts';
import { SavedToast, toast } from '@vorn/ui';
import { useMemo } from 'react';
import { presentationOf, type SavedSource } from './savedList';

/**
 * Places beyond this are all reported as this one.
 */
const HIGHEST_POSITION = 50;

function savedActions(sdk: PluginSdk, sources: readonly SavedSource[]) {
  const saved = () => sdk.domainObjects.get(savedItemsObject);
  const kindOf = (item: SavedItem) => {
    const presentation = presentationOf(item, sources);
    // A quote is also the fallback for a missing source, so the text decides here: an item without
    // any was saved as a whole chat.
    if (presentation === 'quote') return item.text === '' ? 'chat' : 'text';
    return presentation === 'bookmark' ? 'chat' : 'output';
  };
  const fail = (action: 'open' | 'remove' | 'restore', item: SavedItem, error: unknown) => {
    sdk.logger.warn(`Could not ${action} a saved item`, error);
    trackEvent(sdk, 'saved-action-failed', { action, kind: kindOf(item) });
  };

  async function restore(item: SavedItem): Promise<void> {
    trackEvent(sdk, 'saved-toast-action', { action: 'undo', kind: kindOf(item) });
    try {
      await saved()?.methods.restore({ item });
    } catch (error) {
      fail('restore', item, error);
      toast.error("Couldn't put this back in Saved");
    }
  }

  return {
    /** Goes to where the item was saved. `position`: its place in the list. */
    async open(item: SavedItem, position: number): Promise<void> {
      // Read before the reveal, which may itself change the active session and so make
      // `sameSession` true for an item from elsewhere.
      const activeId = sdk.domainObjects.get(sessionsWindowObject)?.getState().activeWorkSessionId;
      const source = sources.find(({ key }) => key === item.source)?.implementation;
      const outcome = await Promise.resolve(source?.reveal(item, { windowId: sdk.windowId ?? 'main' })).catch(
        (error: unknown) => fail('open', item, error),
      );
      // No source, a rejected reveal and a reveal without an outcome all end up here as undefined,
      // and count as unavailable.
      const resolved = outcome ?? 'unavailable';
      trackEvent(sdk, 'saved-item-opened', {
        kind: kindOf(item),
        ageBucket: ageBucket(Date.now() - item.createdAt),
        sameSession: item.workSessionId === activeId,
        resolved,
        position: Math.min(position, HIGHEST_POSITION),
      });
      if (resolved !== 'unavailable') return;
      toast.info("Couldn't find where this was saved", { description: 'The chat or passage may have been removed.' });
    },

    async remove(item: SavedItem): Promise<void> {
      const answer = await saved()
        ?.methods.remove({ id: item.id })
        .catch((error: unknown) => {
          fail('remove', item, error);
          toast.error("Couldn't remove this from Saved");
        });
      // Empty when the object is missing or the call failed; a failure has already been told in
      // the catch above.
      if (!answer) return;
      const age = ageBucket(Date.now() - item.createdAt);
      trackEvent(sdk, 'saved-item-removed', { kind: kindOf(item), via: 'saved-page', ageBucket: age });
      // The undo gets the item as the store returned it, not the one the page was showing.
      const { removed } = answer;
      // Another window was faster.
      if (!removed) return;
      toast.custom(
        (id) => (
          <SavedToast
            message="Removed from Saved"
            dismissible
            isNextStop
            onUndo={() => void restore(removed)}
            onClose={() => toast.dismiss(id)}
            className="ml-auto"
          />
        ),
        // It closes itself.
        { duration: Infinity },
      );
    },
  };
}

/** What can be done with the items of the page. */
export function useSavedActions() {
  const sdk = useSdk();
  const sources = useContributions(savedSourcePoint);
  // The actions hold on to the sources they were made with, so a changed list of sources needs new
  // actions. Otherwise they stay the same objects between renders.
  return useMemo(() => savedActions(sdk, sources), [sdk, sources]);
}
