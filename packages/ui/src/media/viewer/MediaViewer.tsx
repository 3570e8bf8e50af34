/*
 * Puts the lightbox into one of two frames: a part of a pane, or a dialog above the window. Both
 * pick the item from the list by the caller's index and pass its place and the count on. They
 * differ in how the title is marked up, in the close button and in who takes care of the keyboard
 * focus.
 */
import { X } from 'lucide-react';
import { useRef } from 'react';
import { Button } from '../../button/Button';
import { Dialog, DialogClose, DialogContent, DialogTitle } from '../../dialogs/Dialog';
import { mergeClasses } from '../../styling/mergeClasses';
import { PageThemeContext } from '../../styling/pageTheme';
import { MediaLightbox, type MediaLightboxProps } from './MediaLightbox';
import type { ViewerItem } from './viewerItems';

/**
 * Without min-w-0 a long title would not shrink in the header's row, and so would not be cut off.
 */
const titleClass = 'min-w-0 truncate text-[calc(var(--text-sm)-1px)] font-medium tracking-normal';

interface MediaViewerProps extends Pick<
  MediaLightboxProps,
  'index' | 'onIndexChange' | 'renderActions' | 'keyboardRef'
> {
  items: readonly ViewerItem[];
  /** Where the title stands elsewhere already; only screen readers get it then. */
  hideTitle?: boolean;
  className?: string;
}

/** The viewer as part of a pane. */
export function MediaViewer({ items, index, hideTitle = false, className, ...props }: MediaViewerProps) {
  // Undefined for an empty list or an index beyond its end; the frame then stays empty.
  const item = items[index];
  return (
    <div data-qa-id="media-viewer" className={mergeClasses('flex h-full min-h-0 flex-col', className)}>
      {item && (
        <MediaLightbox
          {...{ item, index, count: items.length }}
          {...props}
          hasLine={!hideTitle}
          renderTitle={(title) => <h2 className={hideTitle ? 'sr-only' : titleClass}>{title}</h2>}
        />
      )}
    </div>
  );
}

/**
 * There is no keyboardRef to pass in, because the dialog needs it for its own focus.
 */
interface MediaLightboxDialogProps extends Pick<MediaLightboxProps, 'index' | 'onIndexChange' | 'renderActions'> {
  items: readonly ViewerItem[];
  /**
   * A wish only: without an item at the index the dialog stays closed.
   */
  open: boolean;
  onOpenChange: (open: boolean) => void;
}

/** The viewer above everything else in the window. */
export function MediaLightboxDialog({ items, index, open, onOpenChange, ...props }: MediaLightboxDialogProps) {
  // The dialog focuses the lightbox itself when it opens and not its first button, so arrow and
  // zoom keys work at once.
  const body = useRef<HTMLDivElement>(null);
  const item = items[index];
  return (
    <Dialog open={open && item !== undefined} onOpenChange={onOpenChange}>
      <DialogContent
        data-qa-id="media-lightbox"
        showCloseButton={false}
        initialFocus={body}
        className="flex h-[calc(100%-2rem)] flex-col gap-0 overflow-hidden bg-background p-0 sm:max-w-[calc(100%-2rem)]"
      >
        {item && (
          // The dialog has the window's colours, also above a page that has others.
          <PageThemeContext value={null}>
            <MediaLightbox
              {...{ item, index, count: items.length }}
              {...props}
              keyboardRef={body}
              renderTitle={(title) => <DialogTitle className={titleClass}>{title}</DialogTitle>}
              closeButton={
                <DialogClose
                  data-qa-id="media-lightbox-close"
                  aria-label="Close"
                  render={<Button variant="ghost" size="icon-xs" />}
                >
                  <X />
                </DialogClose>
              }
            />
          </PageThemeContext>
        )}
      </DialogContent>
    </Dialog>
  );
}
