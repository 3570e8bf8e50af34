/*
 * Turns a gallery item into what the viewer dialog can draw. Diagrams pass unchanged, images lose
 * their file, and pages become custom content with a frame of their own.
 */
import type { ViewerItem } from '@vorn/ui/media';
import { HtmlPageFrame } from '../pages/HtmlPageFrame';
import type { GalleryItem } from './galleryItems';

/** An item as the viewer shows it. */
export function toViewerItem(item: GalleryItem): ViewerItem {
  if (item.kind === 'mermaid') return item;
  if (item.kind === 'image') {
    const { kind, id, src, alt, filename } = item;
    return { kind, id, src, alt, filename };
  }
  // Only pages are left here, as the two other kinds have returned.
  const { id, title, html } = item;
  return {
    kind: 'custom',
    id,
    title,
    content: (
      <div key={id} data-qa-id="chat-media-page" className="size-full p-4">
        <HtmlPageFrame html={html} title={title} fit="fill" />
      </div>
    ),
  };
}
