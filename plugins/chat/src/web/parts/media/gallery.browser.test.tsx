/*
 * Opens the media viewer in a real browser and steps through a gallery whose pictures come and go.
 * It covers the order, the wrap at the end, which pictures are left out and what happens when the
 * open one disappears.
 */
import { beforeAll, expect, test, vi } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { render } from 'vitest-browser-react';
import { openChatWindow } from '../../testing/openChatWindow';
import { ChatImage } from '../images/ChatImage';
import { MediaGalleryProvider } from './MediaGallery';
import '@vorn/ui/styles.css';

let Chat: Awaited<ReturnType<typeof openChatWindow>>;
// The void keeps Chat from being returned, since Vitest would call a returned function as cleanup.
beforeAll(async () => void (Chat = await openChatWindow()));

const picture = (name: string) => {
  const svg = `<svg xmlns="http://www.w3.org/2000/svg" width="40" height="40"><title>${name}</title></svg>`;
  return <ChatImage key={name} source={{ url: `data:image/svg+xml,${encodeURIComponent(svg)}` }} alt={name} />;
};

/**
 * Neither the picture in the link nor the far one that fails to load counts in the viewer, so
 * three names give "/ 3".
 */
const gallery = (names: string[]) => (
  <Chat thread={{}}>
    <MediaGalleryProvider>
      {names.map(picture)}
      <a href="#linked">{picture('linked')}</a>
      <ChatImage source={{ url: 'https://example.com/a.png' }} filename="far.png" />
    </MediaGalleryProvider>
  </Chat>
);

test('the viewer steps through the pictures in the order of the page, but for those of links, and closes when its picture goes', async () => {
  const { rerender } = await render(gallery(['one', 'three']));
  // The second picture joins last but stands in the middle, so an order by time of joining would
  // put it third.
  await rerender(gallery(['one', 'two', 'three']));
  await expect.element(page.getByText("Couldn't show far.png")).toBeVisible();
  await page.getByRole('button', { name: 'Open two in viewer' }).click();
  const dialog = page.getByRole('dialog');
  // The title and the counter run together in the text: "two", then "2 / 3".
  await expect.element(dialog).toHaveTextContent('two2 / 3');
  // A dialog that has just opened gets the keyboard a frame later.
  await vi.waitFor(() => expect(dialog.element().contains(document.activeElement)).toBe(true));
  await userEvent.keyboard('{ArrowRight}');
  await expect.element(dialog).toHaveTextContent('three3 / 3');
  await userEvent.keyboard('{ArrowRight}');
  // From the last picture the viewer goes on to the first.
  await expect.element(dialog).toHaveTextContent('one1 / 3');
  // Takes away the very picture that is open.
  await rerender(gallery(['two', 'three']));
  await expect.element(dialog).not.toBeInTheDocument();
});
