import { Listeners } from '@vorn/kernel';
import { MediaLightboxDialog } from '@vorn/ui/media';
import {
  createContext,
  type ReactNode,
  type RefCallback,
  useContext,
  useEffect,
  useId,
  useMemo,
  useRef,
  useState,
  useSyncExternalStore,
} from 'react';
import { useMediaPaneOpener } from '../usePaneOpeners';
import type { ChatMedia, GalleryItem } from './galleryItems';
import { mediaItemActions } from './mediaItemActions';
import { toViewerItem } from './toViewerItem';

interface Entry {
  item: GalleryItem;
  element: Element;
}

/** All media of a chat that can be seen, by id. What is asked of it follows the order of the page. */
function createMediaGallery() {
  const entries = new Map<string, Entry>();
  const listeners = new Listeners();
  let ordered: readonly GalleryItem[] | undefined;
  const changed = () => {
    ordered = undefined;
    listeners.notify();
  };
  return {
    register(entry: Entry): () => void {
      const { id } = entry.item;
      entries.set(id, entry);
      changed();
      return () => {
        if (entries.get(id) !== entry) return;
        entries.delete(id);
        changed();
      };
    },
    subscribe(listener: () => void): () => void {
      return listeners.add(listener);
    },
    items: (): readonly GalleryItem[] =>
      (ordered ??= [...entries.values()]
        .toSorted(({ element }, other) =>
          element.compareDocumentPosition(other.element) & Node.DOCUMENT_POSITION_FOLLOWING ? -1 : 1,
        )
        .map(({ item }) => item)),
  };
}

type MediaGallery = ReturnType<typeof createMediaGallery>;

const GalleryContext = createContext<{ gallery: MediaGallery; open: (id: string) => void } | undefined>(undefined);

/** Collects the media of a chat, so that the viewer can step through all of them. */
export function MediaGalleryProvider({ children }: { children: ReactNode }) {
  const [gallery] = useState(createMediaGallery);
  const [openId, setOpenId] = useState<string>();
  const opener = useMediaPaneOpener();
  const openPane = useRef(opener);
  openPane.current = opener;
  const value = useMemo(
    () => ({
      gallery,
      open(id: string) {
        const shown = openPane.current?.(gallery.items(), id) ?? Promise.resolve(false);
        void shown.then((isShown) => {
          if (!isShown) setOpenId(id);
        });
      },
    }),
    [gallery],
  );
  return (
    <GalleryContext value={value}>
      {children}
      {openId !== undefined && <GalleryLightbox {...{ gallery, openId, setOpenId }} />}
    </GalleryContext>
  );
}

interface GalleryLightboxProps {
  gallery: MediaGallery;
  openId: string;
  setOpenId: (id: string | undefined) => void;
}

function GalleryLightbox({ gallery, openId, setOpenId }: GalleryLightboxProps) {
  const items = useSyncExternalStore(gallery.subscribe, gallery.items);
  const index = items.findIndex(({ id }) => id === openId);
  return (
    <MediaLightboxDialog
      items={items.map(toViewerItem)}
      index={index}
      // What is open may be gone from the page, say because its message was taken back.
      open={index !== -1}
      onOpenChange={(isOpen) => !isOpen && setOpenId(undefined)}
      onIndexChange={(next) => setOpenId(items[next]?.id)}
      renderActions={mediaItemActions}
    />
  );
}

interface MediaGalleryItem {
  /** For the element that shows the media. */
  ref: RefCallback<Element>;
  open: () => void;
  /** To be rendered next to the media. */
  lightbox: ReactNode;
  available: boolean;
}

/**
 * Makes a piece of media open in the viewer. Give the same object as long as nothing changes, and none while there is
 * nothing to be seen yet. Outside of the gallery it opens alone.
 */
export function useMediaGalleryItem(
  media: ChatMedia | undefined,
  { gallery: isInGallery = true } = {},
): MediaGalleryItem {
  const context = useContext(GalleryContext);
  const gallery = isInGallery ? context?.gallery : undefined;
  const id = useId();
  const [element, setElement] = useState<Element | null>(null);
  const [isOpen, setOpen] = useState(false);
  const openPane = useMediaPaneOpener();
  const item = useMemo(() => media && { ...media, id }, [media, id]);
  useEffect(() => {
    if (!gallery || !item || !element) return undefined;
    return gallery.register({ item, element });
  }, [gallery, item, element]);

  const open = () => {
    if (!item) return;
    if (gallery) {
      context?.open(id);
      return;
    }
    const shown = openPane?.([item], id) ?? Promise.resolve(false);
    void shown.then((isShown) => setOpen(!isShown));
  };
  return {
    ref: setElement,
    open,
    available: item !== undefined,
    lightbox: item && !gallery && isOpen && (
      <MediaLightboxDialog
        items={[toViewerItem(item)]}
        index={0}
        open
        onOpenChange={setOpen}
        onIndexChange={() => {}}
        renderActions={mediaItemActions}
      />
    ),
  };
}
