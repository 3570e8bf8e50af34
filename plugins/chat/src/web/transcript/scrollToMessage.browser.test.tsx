/*
 * Checks in a real browser that a message already in place does not pull the reader back once they
 * scroll away.
 */
import { expect, it } from 'vitest';
import { render } from 'vitest-browser-react';
import { scrollToMessage } from './scrollToMessage';

it('whoever scrolls on after a message that was in its place already is not taken back to it', async () => {
  const { container } = await render(
    <div style={{ height: 200, overflowY: 'auto' }}>
      {['one', 'two', 'three'].map((id) => (
        <div key={id} data-message-id={id} style={{ height: 150 }} />
      ))}
    </div>,
  );
  const viewport = container.firstElementChild as HTMLElement;
  // Three messages of 150 in a view of 200 allow at most 250. Message "three" would need 300 - 16
  // = 284, which is clamped to 250, so the call below has nothing to scroll.
  viewport.scrollTop = viewport.scrollHeight;
  await new Promise((resolve) => viewport.addEventListener('scrollend', resolve, { once: true }));
  scrollToMessage(viewport, 'three');

  window.dispatchEvent(new WheelEvent('wheel'));
  viewport.scrollTop = 20;
  await new Promise((resolve) => viewport.addEventListener('scrollend', resolve, { once: true }));
  // Leaves time for a late correction to show itself.
  await new Promise((resolve) => setTimeout(resolve, 100));
  expect(viewport.scrollTop).toBe(20);
});
