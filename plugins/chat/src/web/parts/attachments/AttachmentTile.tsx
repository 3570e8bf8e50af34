/*
 * Shows one attachment as a square button with a picture or a file icon, the state of its upload
 * and a tooltip. The attachment is first reduced to a file and a URL. From these come two
 * addresses: the full picture goes to the media gallery, which opens it on a click, and the
 * thumbnail is drawn in the tile.
 */
import type { Attachment } from '@assistant-ui/react';
import { focusRing, LateTooltip, mergeClasses, Spinner } from '@vorn/ui';
import { CircleAlert, FileText } from 'lucide-react';
import { type ReactNode, useMemo, useState } from 'react';
import type { PartWithFile } from '../../runtime/attachments/largeFiles';
import { useMediaGalleryItem } from '../media/MediaGallery';
import { type Picture, useObjectUrl, useThumbnailUrl } from './useObjectUrl';

const TYPE_LABELS: Record<string, string> = { image: 'Image', document: 'Document', file: 'File' };

/**
 * Only an upload that runs or ended with an error gets a state. For the rest it is undefined, and
 * the tile shows no overlay.
 */
const uploadStateOf = ({ status }: Attachment): 'uploading' | 'error' | undefined => {
  if (status.type === 'running') return 'uploading';
  return status.type === 'incomplete' && status.reason === 'error' ? 'error' : undefined;
};

/**
 * An empty message falls back to the general text too.
 */
const errorMessageOf = ({ status }: Attachment): string =>
  ('message' in status && typeof status.message === 'string' && status.message) || 'Upload failed';

function pictureOf({ type, file, content }: Attachment): Picture {
  const part = content?.find((one) => one.type === 'image');
  const { file: copy } = (part ?? {}) as PartWithFile;
  // The attachment's own file counts only if its type is image; otherwise the file kept with the
  // image part of the content is taken. Either field may be undefined, and for an attachment
  // without a picture both are.
  return { file: (type === 'image' && file) || copy, url: part?.image };
}

function AttachmentPicture({ src }: { src: string | undefined }) {
  // Holds the address that failed, not just a flag, so a new address gets its own try.
  const [failed, setFailed] = useState<string>();
  if (src === undefined || src === failed) {
    return <FileText className="aui-attachment-tile-fallback-icon size-5 text-muted-foreground" />;
  }
  return (
    <img
      src={src}
      alt="Attachment preview"
      decoding="sync"
      draggable={false}
      onError={() => setFailed(src)}
      className="aui-attachment-tile-image size-full object-cover"
    />
  );
}

interface AttachmentTileProps {
  attachment: Attachment;
  /** One of the chat's media: the viewer steps from it to the others. */
  isInGallery: boolean;
  /**
   * Larger tile, for a picture that stands alone.
   */
  isLarge?: boolean;
  children?: ReactNode;
}

/** A file that goes, or went, along with a prompt. */
export function AttachmentTile({ attachment, isInGallery, isLarge = false, children }: AttachmentTileProps) {
  const { name, type } = attachment;
  const picture = pictureOf(attachment);
  const { file } = picture;
  const url = useObjectUrl(picture);
  const thumbnailUrl = useThumbnailUrl(picture);
  // With a file this is its object URL, undefined until the hook has subscribed. Without one the
  // gallery gets the URL from the content as it is.
  const src = file ? url : picture.url;
  // A file counts even before it has an address. While its thumbnail is being drawn the tile stays
  // empty, where otherwise the file icon would flash up first.
  const isPicture = src !== undefined || file !== undefined;
  // The object stays the same between renders until the address, file or name changes. An empty
  // name adds neither alt nor filename.
  const media = useMemo(
    () =>
      src === undefined ? undefined : { kind: 'image' as const, src, file, ...(name && { alt: name, filename: name }) },
    [src, file, name],
  );
  const { ref, open, available, lightbox } = useMediaGalleryItem(media, { gallery: isInGallery });
  const state = uploadStateOf(attachment);
  // Read out after the type: "Image attachment, uploading". Without a state nothing is added.
  const suffix = state && { uploading: ', uploading', error: ', upload failed' }[state];
  return (
    <div
      className={mergeClasses(
        'aui-attachment-root relative flex-none',
        !isInGallery && 'transition-[opacity,scale] duration-200 starting:scale-95 starting:opacity-0',
      )}
    >
      <LateTooltip
        className="flex-col items-start gap-0.5"
        render={
          <button
            ref={ref}
            type="button"
            data-qa-id="chat-attachment-tile"
            aria-label={`${TYPE_LABELS[type] ?? type} attachment${suffix ?? ''}`}
            onClick={open}
            className={mergeClasses(
              'aui-attachment-tile relative grid size-14 place-items-center overflow-hidden rounded-md border border-border-subtle bg-state-selected',
              focusRing,
              isLarge && 'size-24',
              available ? 'cursor-zoom-in' : 'cursor-default',
              state === 'error' && 'border-destructive',
            )}
          >
            {(!isPicture || thumbnailUrl !== undefined) && <AttachmentPicture src={thumbnailUrl} />}
            {state === 'uploading' && (
              <span
                aria-hidden
                className="aui-attachment-tile-uploading absolute inset-0 grid place-items-center bg-background/60 backdrop-blur-[1px]"
              >
                <Spinner />
              </span>
            )}
            {state === 'error' && (
              <span
                aria-hidden
                className="aui-attachment-tile-error absolute inset-0 grid place-items-center bg-background/60 text-destructive"
              >
                <CircleAlert className="size-4" />
              </span>
            )}
          </button>
        }
      >
        {name}
        {state === 'error' && <span className="aui-attachment-error-message">{errorMessageOf(attachment)}</span>}
      </LateTooltip>
      {children}
      {lightbox}
    </div>
  );
}
