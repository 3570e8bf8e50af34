import { fromThreadMessageLike, ThreadPrimitive } from '@assistant-ui/react';
import { expect, it } from 'vitest';
import { page } from 'vitest/browser';
import { render } from 'vitest-browser-react';
import { sessionExtras } from '../runtime/thread/sessionExtras';
import { openChatWindow } from '../testing/openChatWindow';
import { OlderHistoryStatus } from './HistoryStatus';

const message = fromThreadMessageLike({ role: 'user', content: 'Hi' }, 'm', { type: 'complete', reason: 'stop' });

it('who waits at the top for earlier messages keeps their place when these come', async () => {
  const Chat = await openChatWindow();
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
  const viewport = page.getByTestId('viewport').element();
  const top = () => Math.round(page.getByText('Latest').element().getBoundingClientRect().top);
  viewport.scrollTop = 0;
  await expect.poll(() => viewport.scrollTop).toBe(1);
  const before = top();
  await screen.rerender(chat('complete'));
  await expect.element(page.getByText('Earlier')).toBeInTheDocument();
  await expect.poll(top).toBe(before);
});
