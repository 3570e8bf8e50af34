/*
 * Checks in a real browser where the reader ends up when earlier messages arrive above the text in
 * view. Both cases share a helper that renders the loading state, sends a key and goes to the top,
 * then hands back a way to measure and a way to finish loading. A position to compare with must be
 * measured before loading is finished.
 */
import { fromThreadMessageLike, ThreadPrimitive } from '@assistant-ui/react';
import { expect, it } from 'vitest';
import { page } from 'vitest/browser';
import { render } from 'vitest-browser-react';
import { sessionExtras } from '../runtime/thread/sessionExtras';
import { openChatWindow } from '../testing/openChatWindow';
import { OlderHistoryStatus } from './HistoryStatus';

const message = fromThreadMessageLike({ role: 'user', content: 'Hi' }, 'm', { type: 'complete', reason: 'stop' });

/** Goes up with a key while earlier messages are missing, and answers how far below the top a text then stands. */
async function goUp(key: 'PageUp' | 'Home') {
  const Chat = await openChatWindow();
  // Both states give the same tree, so the rerender keeps the viewport element and its scroll
  // offset.
  const chat = (type: 'loading' | 'complete') => (
    <Chat
      thread={{ messages: [message], extras: sessionExtras.provide({ state: { olderHistory: { type } } } as never) }}
    >
      <ThreadPrimitive.Viewport
        data-testid="viewport"
        style={{ height: 300, overflow: 'auto' }}
        // Else it goes to its end, sooner or later after it has opened.
        autoScroll={false}
        scrollToBottomOnInitialize={false}
        scrollToBottomOnThreadSwitch={false}
      >
        <OlderHistoryStatus />
        {type === 'complete' && <div style={{ height: 2000 }}>Earlier</div>}
        <div style={{ height: 1500 }}>Latest</div>
      </ThreadPrimitive.Viewport>
    </Chat>
  );
  const screen = await render(chat('loading'));
  await expect.element(page.getByText('Loading earlier messages…')).toBeInTheDocument();
  const viewport = page.getByTestId('viewport').element() as HTMLElement;
  // The browser would glide there, and nothing tells when it has arrived.
  viewport.dispatchEvent(new KeyboardEvent('keydown', { key, bubbles: true }));
  // A dispatched key event does not scroll by itself, so the offset is set by hand, after the key
  // has been heard.
  viewport.scrollTop = 0;
  // Goes on only once the offset has moved from 0 to 1; browsers do no scroll anchoring at 0.
  await expect.poll(() => viewport.scrollTop).toBe(1);
  const topOf = (text: string) =>
    Math.round(page.getByText(text).element().getBoundingClientRect().top - viewport.getBoundingClientRect().top);
  return { topOf, complete: () => screen.rerender(chat('complete')) };
}

it('who waits at the top for earlier messages keeps their place when these come', async () => {
  const { topOf, complete } = await goUp('PageUp');
  const before = topOf('Latest');
  await complete();
  await expect.element(page.getByText('Earlier')).toBeInTheDocument();
  // With 2000px added above, the offset has to grow for this text to stay put.
  await expect.poll(() => topOf('Latest')).toBe(before);
});

it('who has pressed Home is at the first message once that is there', async () => {
  const { topOf, complete } = await goUp('Home');
  await complete();
  await expect.element(page.getByText('Earlier')).toBeInTheDocument();
  // Zero means the top edges of the text and the viewport meet.
  await expect.poll(() => topOf('Earlier')).toBe(0);
});
