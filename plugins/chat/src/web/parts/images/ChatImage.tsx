/*
 * Shows one picture of the chat from wherever its content is: a workspace file, a File at hand or
 * a data address. ChatImage chooses the way, and a workspace file is read through the agent server
 * and turned into a data address. Each way ends in ImageView, which loads the address and lets the
 * viewer open it. What fits none of them becomes a notice, or nothing if the caller wants it
 * hidden.
 */
import { useQuery } from '@tanstack/react-query';
import { useSdk } from '@vorn/kernel/react';
import { pathGlob, resolveWorkspacePath, watchFileChanges } from '@vorn/plugin-work-sessions/contracts';
import { focusRing, mergeClasses, SkeletonBlock } from '@vorn/ui';
import { ImageUnavailable, pictureGround } from '@vorn/ui/media';
import { type KeyboardEvent, useContext, useEffect, useMemo, useState } from 'react';
import type { PartWithFile } from '../../runtime/attachments/largeFiles';
import { directoryClient } from '../../runtime/backend/AgentClientCache';
import { useAgentServerConnection } from '../../runtime/service/useAgentServerConnection';
import { useObjectUrl } from '../attachments/useObjectUrl';
import { ChatMarkdownContext } from '../code/ChatMarkdownContext';
import { useMediaGalleryItem } from '../media/MediaGallery';
import { baseNameOf, fileUrlToPath, imageDataUrl } from './imageFiles';

const SIZES = {
  md: { image: 'max-h-80 max-w-full', placeholder: 'h-48 w-72 max-w-full' },
  sm: { image: 'max-h-28 max-w-60', placeholder: 'h-28 w-40' },
};

interface ImageLook {
  alt?: string | undefined;
  filename?: string | undefined;
  size?: keyof typeof SIZES;
  /** Shows nothing in place of a picture that cannot be had. */
  hideWhenUnavailable?: boolean;
}

interface SentPicture extends PartWithFile {
  url: string;
}

/** A picture in the workspace. Without a revision it is shown as its file is now. */
interface WorkspaceFile {
  path: string;
  revision?: string;
}

/** A picture of the chat. What lies on the network is never asked for. */
export function ChatImage({ source, ...look }: ImageLook & { source: SentPicture | WorkspaceFile }) {
  const url = 'url' in source ? source.url : '';
  const path = 'path' in source ? source.path : fileUrlToPath(url);
  // An empty filename falls through as a missing one does: the path "/w/a.png" then gives "a.png",
  // and without a path the alt text serves.
  const name = look.filename || (path && baseNameOf(path)) || look.alt?.trim() || 'image';
  const alt = look.alt?.trim() || name;
  // Paths come first, so a file: address is read through the workspace and never handed to the
  // browser. An address from a message has no revision and therefore follows its file.
  if (path !== undefined) {
    const revision = 'revision' in source ? source.revision : undefined;
    return <WorkspaceImage {...look} {...{ path, revision, alt }} filename={name} />;
  }
  // A File wins over the address that comes with it, even over a data address.
  if ('file' in source && source.file) return <FileImage {...look} {...{ alt, url }} file={source.file} />;
  if (url.startsWith('data:image/')) return <ImageView {...look} {...{ alt }} src={url} />;
  return look.hideWhenUnavailable ? null : <ImageUnavailable name={name} />;
}

interface WorkspaceImageProps extends ImageLook {
  path: string;
  revision: string | undefined;
  alt: string;
  filename: string;
}

function WorkspaceImage({ path, revision, hideWhenUnavailable, ...look }: WorkspaceImageProps) {
  const { size = 'md', filename } = look;
  const { workspaceFolders } = useContext(ChatMarkdownContext);
  const place = resolveWorkspacePath(workspaceFolders, path);
  const { connection } = useAgentServerConnection();
  // The revision is part of the key: a new one is read afresh, and a known one never goes stale.
  // Without a revision the data is stale at once, so mounting reads it again. With no retries, a
  // file that cannot be read shows as unavailable after the first failure.
  const { data, isPending, refetch } = useQuery({
    queryKey: ['vorn.chat', 'workspace-image', place?.workspaceDirectory, place?.relativePath, revision],
    enabled: connection !== undefined && Boolean(place?.relativePath),
    staleTime: revision === undefined ? 0 : Infinity,
    retry: false,
    // Null stands for "no picture", since a query function must not return undefined.
    async queryFn() {
      if (!connection || !place) return null;
      const client = directoryClient(connection, place.workspaceDirectory);
      const file = await client.file.read({ path: place.relativePath });
      return imageDataUrl(file.data, place.relativePath);
    },
  });
  const sdk = useSdk();
  // Only a resolved file without a revision gets a path here, as "/w" and "a.png" give "/w/a.png".
  // The other outcomes are all falsy, and the effect below then watches nothing.
  const file = revision === undefined && place?.relativePath && `${place.workspaceDirectory}/${place.relativePath}`;
  // A change reads again under the same key, so the old picture stays until the new one arrives. A
  // file that held no picture before can appear this way too.
  useEffect(() => {
    if (!file) return undefined;
    const stop = watchFileChanges(sdk, { includes: [pathGlob(file)] }, () => void refetch());
    return () => void stop();
  }, [sdk, file, refetch]);
  if (data) return <ImageView {...look} src={data} />;
  // A query that is not enabled counts as pending as well. Without the check for a path, one that
  // does not resolve would show the placeholder forever; one that waits for the connection rightly
  // does.
  if (place?.relativePath && isPending) {
    return (
      <SkeletonBlock
        role="img"
        aria-label={`Loading ${filename}`}
        className={mergeClasses('rounded-lg', SIZES[size].placeholder)}
      />
    );
  }
  return hideWhenUnavailable ? null : <ImageUnavailable name={filename} />;
}

/**
 * Draws nothing while there is no object address. The file stays among the props passed on, so the
 * viewer's item carries it too.
 */
function FileImage({ url, ...look }: ImageLook & SentPicture & { file: File; alt: string }) {
  const src = useObjectUrl({ file: look.file, url });
  return src === undefined ? null : <ImageView {...look} src={src} />;
}

interface ImageViewProps extends ImageLook, PartWithFile {
  src: string;
  alt: string;
}

/** A picture that is there. It opens in the viewer once it can be seen, or its link if it stands in one. */
function ImageView({ src, file, alt, filename, size = 'md', hideWhenUnavailable }: ImageViewProps) {
  // Both states hold an address instead of a flag, so a new picture starts afresh: after "a" has
  // failed, "b" is still tried, as the failed address is not its own.
  const [openable, setOpenable] = useState<string>();
  const [failed, setFailed] = useState<string>();
  const canOpen = openable === src;
  const media = useMemo(
    () => (canOpen ? { kind: 'image' as const, src, file, alt, filename } : undefined),
    [canOpen, src, file, alt, filename],
  );
  const { ref, open, lightbox } = useMediaGalleryItem(media);
  // This return must stay below the hooks, which have to run in the same number on every render.
  if (failed === src) return hideWhenUnavailable ? null : <ImageUnavailable name={filename || alt} />;

  // An img does not answer to keys as a button does. Preventing the default keeps the space bar
  // from scrolling the page.
  const openByKey = (event: KeyboardEvent) => {
    if (event.key !== 'Enter' && event.key !== ' ') return;
    event.preventDefault();
    open();
  };
  // Added only once the picture may open. Inside a link it never may, so the click goes to the
  // link.
  const opener = {
    role: 'button',
    tabIndex: 0,
    'aria-label': `Open ${alt} in viewer`,
    onClick: open,
    onKeyDown: openByKey,
  };
  return (
    <>
      <img
        ref={ref}
        data-qa-id="chat-image"
        {...{ src, alt }}
        {...(canOpen && opener)}
        draggable={false}
        onLoad={({ currentTarget }) => setOpenable(currentTarget.closest('a') ? undefined : src)}
        onError={() => setFailed(src)}
        style={{ background: pictureGround() }}
        className={mergeClasses(
          'rounded-lg border border-border-subtle object-contain',
          SIZES[size].image,
          canOpen && ['cursor-zoom-in', focusRing],
        )}
      />
      {lightbox}
    </>
  );
}
