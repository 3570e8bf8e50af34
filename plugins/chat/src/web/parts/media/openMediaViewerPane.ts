/*
 * Hands a chat's media to its viewer pane in three steps: prepare the items, store them with the
 * viewers object, then open the pane on the chosen one. The revision that the store returns also
 * labels the copy in this window's cache. The caller gets false instead of an error and can then
 * show the media in another way.
 */
import type { DomainObjectHandle } from '@vorn/kernel';
import {
  MEDIA_PANE_KIND,
  type MediaItem,
  mediaItemLabel,
  mediaPaneId,
  mediaViewerKey,
  type mediaViewersObject,
} from '@vorn/plugin-chat/contracts';
import type { panesObject } from '@vorn/plugin-work-sessions/contracts';
import type { GalleryItem } from './galleryItems';
import { prepareViewerItems } from './prepareViewerItems';
import { dropViewerItems, putViewerItems } from './viewerItemCache';

interface ViewerPlace {
  panes: DomainObjectHandle<typeof panesObject>;
  viewers: DomainObjectHandle<typeof mediaViewersObject>;
  workSessionId: string;
  chatId: string | null;
}

/** How a pane names the item that it shows. */
export const shownItemFields = (item: MediaItem, metadata: Record<string, string> = {}) => ({
  title: mediaItemLabel(item),
  iconKey: item.kind,
  metadata: { ...metadata, mediaItemId: item.id },
});

/** Shows the items in the chat's one viewer pane. False when they cannot be shown there. */
export async function openMediaViewerPane(
  { panes, viewers, workSessionId, chatId }: ViewerPlace,
  items: readonly GalleryItem[],
  chosenId: string,
): Promise<boolean> {
  const address = { workSessionId, paneId: mediaPaneId(chatId) };
  const key = mediaViewerKey(address);
  try {
    const shown = await prepareViewerItems(items, chosenId);
    const chosen = shown.find(({ id }) => id === chosenId);
    // Nothing has been stored yet, so an earlier viewer of this chat stays as it is.
    if (!chosen) return false;
    const { revision } = await viewers.methods.show({ ...address, items: shown });
    // Comes before the pane opens, so that the pane finds the items under this revision when it
    // first draws.
    putViewerItems(key, revision, shown);
    await panes.methods.open({ ...address, kind: MEDIA_PANE_KIND, ...shownItemFields(chosen) });
    return true;
  } catch {
    dropViewerItems(key);
    // Nothing shows it any more.
    await viewers.methods.discard(address).catch(() => {});
    return false;
  }
}
