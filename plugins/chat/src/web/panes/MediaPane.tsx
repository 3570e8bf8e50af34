/*
 * Shows the media items of a chat in a viewer that follows the pane's own record. The items come
 * from a hook, are mapped for the viewer, and the one whose id stands in the pane's metadata is
 * shown. Paging writes the new choice to that metadata, and the changed record then moves the
 * viewer.
 */
import { useDomainObject } from '@vorn/kernel/react';
import { type PaneProps, panesObject } from '@vorn/plugin-work-sessions/contracts';
import { EmptyState } from '@vorn/ui';
import { MediaViewer } from '@vorn/ui/media';
import { Image } from 'lucide-react';
import { useMemo } from 'react';
import { mediaItemActions } from '../parts/media/mediaItemActions';
import { shownItemFields } from '../parts/media/openMediaViewerPane';
import { toViewerItem } from '../parts/media/toViewerItem';
import { useMediaViewerItems } from '../parts/media/useMediaViewerItems';

/** The pictures, diagrams and pages of a chat, one at a time. */
export function MediaPane({ workSessionId, pane, keyboardRef }: PaneProps) {
  const panes = useDomainObject(panesObject);
  const { items, isLoading } = useMediaViewerItems(workSessionId, pane.id);
  const viewerItems = useMemo(() => (items ?? []).map(toViewerItem), [items]);
  // An id that is missing or unknown gives -1. The viewer then gets Math.max(0, -1) = 0, so it
  // starts at the first item.
  const chosen = viewerItems.findIndex(({ id }) => id === pane.metadata.mediaItemId);

  const showItem = (index: number) => {
    const item = items?.[index];
    // An index outside the list changes nothing in the record.
    if (!item) return;
    // What cannot be noted down is not shown either: the pane goes by its record.
    const update = { workSessionId, paneId: pane.id, ...shownItemFields(item, pane.metadata) };
    panes?.methods.update(update).catch(() => {});
  };

  // Blank only while the recorded item is not among those loaded so far. Once it is found it is
  // shown, even if others are still loading.
  if (isLoading && chosen === -1) return <div data-qa-id="chat-media-pane" aria-busy className="h-full" />;
  return (
    <div data-qa-id="chat-media-pane" className="flex h-full flex-col">
      {viewerItems.length === 0 ? (
        <EmptyState
          data-qa-id="chat-media-pane-empty"
          icon={<Image />}
          title="Nothing to show"
          description="Open a diagram, image or page from the chat to view it here."
        />
      ) : (
        <MediaViewer
          items={viewerItems}
          index={Math.max(0, chosen)}
          onIndexChange={showItem}
          renderActions={mediaItemActions}
          keyboardRef={keyboardRef}
        />
      )}
    </div>
  );
}
