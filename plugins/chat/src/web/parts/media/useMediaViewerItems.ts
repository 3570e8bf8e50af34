/*
 * Gives a viewer pane its items and follows the revision in the shared viewers state. For a new
 * revision it first looks in this window's cache while rendering, and otherwise the effect asks
 * the viewers object. An answer is kept with its key and revision, which tells whether it is still
 * current.
 */
import { useDomainObject, useDomainState } from '@vorn/kernel/react';
import { type MediaItem, mediaViewerKey, mediaViewersObject } from '@vorn/plugin-chat/contracts';
import { useEffect, useState } from 'react';
import { peekViewerItems, takeViewerItems } from './viewerItemCache';

interface LoadedItems {
  key: string;
  revision: number;
  items: readonly MediaItem[] | null;
}

/** What a viewer pane shows; null when there is nothing any more. */
export function useMediaViewerItems(
  workSessionId: string,
  paneId: string,
): { items: readonly MediaItem[] | null; isLoading: boolean } {
  const key = mediaViewerKey({ workSessionId, paneId });
  const viewers = useDomainObject(mediaViewersObject);
  const revision = useDomainState(mediaViewersObject, (state) => state.viewers[key]?.revision);
  const [loaded, setLoaded] = useState<LoadedItems>();
  const isCurrent = loaded?.key === key && loaded.revision === revision;
  // A viewer that was opened from this window shows its media at once.
  const known = revision !== undefined && !isCurrent ? peekViewerItems(key, revision) : undefined;
  // Setting state while rendering makes React draw again before the effect runs; isCurrent is true
  // by then, so this does not repeat.
  if (known && revision !== undefined) setLoaded({ key, revision, items: known });

  useEffect(() => {
    if (revision === undefined || !viewers) return undefined;
    // Clears the cache entry that was just drawn from, and a hit makes the request needless.
    if (takeViewerItems(key, revision)) return undefined;
    // An answer that arrives after the revision or pane has changed must not replace the newer
    // one.
    let isGone = false;
    const show = (items: readonly MediaItem[] | null) => {
      if (!isGone) setLoaded({ key, revision, items });
    };
    // A failed request counts as nothing to show, which also ends the loading.
    viewers.methods.items({ workSessionId, paneId }).then(show, () => show(null));
    return () => void (isGone = true);
  }, [key, paneId, revision, workSessionId, viewers]);

  if (revision === undefined) return { items: null, isLoading: false };
  // Within one viewer the old items stay while new ones load: with revision 3 loaded and 4
  // announced, those of 3 are returned with isLoading true. Items of another key are never shown.
  return { items: loaded?.key === key ? loaded.items : null, isLoading: !isCurrent };
}
