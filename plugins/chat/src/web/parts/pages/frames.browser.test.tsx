import { applyTheme } from '@vorn/ui';
import { defaultAppearance } from '@vorn/ui/themes';
import { beforeAll, beforeEach, expect, onTestFinished, test, vi } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { render } from 'vitest-browser-react';
import { frameDocument } from '../../../shared/frameDocument';
import { openChatWindow } from '../../testing/openChatWindow';
import { McpAppFrame } from '../mcp-app/McpAppFrame';
import { HtmlPageFrame } from './HtmlPageFrame';
import '@vorn/ui/styles.css';

// The program's own hosts are not there: the frame's document comes as data.
vi.mock('@vorn/addresses', async (original) => ({
  ...(await original<typeof import('@vorn/addresses')>()),
  embeddedHostUrl: () => `data:text/html,${encodeURIComponent(frameDocument('Frame'))}`,
}));

let Chat: Awaited<ReturnType<typeof openChatWindow>>;
beforeAll(async () => void (Chat = await openChatWindow()));
beforeEach(() => applyTheme(defaultAppearance, 'light'));

const thread = {};

test('a page is as high as its content within limits, follows the theme, and keeps what was typed', async () => {
  const html = '<input aria-label="Name"><style>input{color:var(--foreground)}</style><div style="height:600px">';
  const { rerender } = await render(
    <Chat thread={thread}>
      <HtmlPageFrame html={html} title="Form" fit="content" heightCacheKey="form" />
    </Chat>,
  );
  const frame = () => page.getByTitle('Form').element() as HTMLIFrameElement;
  await expect.poll(() => frame().offsetHeight).toBeGreaterThan(600);
  const field = page.frameLocator(page.getByTitle('Form')).getByRole('textbox');
  await userEvent.type(field, 'Ada');
  const window = frame().contentWindow;
  applyTheme(defaultAppearance, 'dark');
  await expect.poll(() => frame().style.colorScheme).toBe('dark');
  expect(frame().contentWindow).toBe(window);
  const height = frame().offsetHeight;
  await rerender(<Chat thread={thread}>Elsewhere</Chat>);
  await rerender(
    <Chat thread={thread}>
      <HtmlPageFrame html={html} title="Form" fit="content" heightCacheKey="form" />
    </Chat>,
  );
  expect(frame().offsetHeight).toBe(height);
  await rerender(
    <Chat thread={thread}>
      <HtmlPageFrame html="<p>Low" title="Form" fit="content" />
    </Chat>,
  );
  await expect.poll(() => frame().offsetHeight).toBe(80);
});

test('whoever leaves a page to write elsewhere keeps the keyboard, whatever the page wants', async () => {
  // On a busy machine the page may need more time than it has.
  vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout'] });
  onTestFinished(() => void vi.useRealTimers());
  const html = '<input aria-label="Name"><script>onmessage = () => document.querySelector("input").focus()</script>';
  await render(
    <Chat thread={thread}>
      <textarea aria-label="Words" />
      <HtmlPageFrame html={html} title="Greedy" fit="content" />
    </Chat>,
  );
  const field = page.frameLocator(page.getByTitle('Greedy')).getByRole('textbox');
  const words = page.getByLabelText('Words');
  await words.click();
  await userEvent.type(field, 'Ada');
  // The window may hear of the page's keyboard only after the next click, which nobody is fast enough for.
  await expect.element(page.getByTitle('Greedy')).toHaveFocus();
  await words.click();
  await expect.element(words).toHaveFocus();
  const lost = new Promise((resolve) => addEventListener('blur', resolve, { once: true }));
  (page.getByTitle('Greedy').element() as HTMLIFrameElement).contentWindow?.postMessage('take it', '*');
  await lost;
  await expect.element(words).toHaveFocus();
});

test('whoever has left a page by key comes back by key', async () => {
  await render(
    <Chat thread={thread}>
      <HtmlPageFrame html='<input aria-label="Name">' title="Form" fit="content" />
      <button type="button">Next</button>
    </Chat>,
  );
  const next = page.getByRole('button', { name: 'Next' });
  await next.click();
  await userEvent.type(page.frameLocator(page.getByTitle('Form')).getByRole('textbox'), 'Ada');
  await userEvent.keyboard('{Tab}');
  await expect.element(next).toHaveFocus();
  await userEvent.keyboard('{Shift>}{Tab}{/Shift}');
  const form = page.getByTitle('Form');
  await expect.element(form).toHaveFocus();
  // By then it would have been taken back.
  for (let frames = 0; frames < 3; frames += 1) await new Promise(requestAnimationFrame);
  await expect.element(form).toHaveFocus();
});

test('a page that shows another place of itself moves its own lists, and leaves the chat where it is', async () => {
  const html = `<div style="height:900px"></div><div style="height:40px;overflow:auto"><p style="height:90px">One<p>Two</div>
    <script>onmessage = ({ data }) => {
      if (data !== 'show') return;
      document.querySelector('p + p').scrollIntoView();
      requestAnimationFrame(() => parent.postMessage({ scrolled: document.querySelector('div + div').scrollTop }, '*'));
    }</script>`;
  await render(
    <Chat thread={thread}>
      <div aria-label="View" style={{ height: 200, overflow: 'auto' }}>
        <HtmlPageFrame html={html} title="Restless" fit="content" />
      </div>
    </Chat>,
  );
  const frame = page.getByTitle('Restless').element() as HTMLIFrameElement;
  await expect.poll(() => frame.offsetHeight).toBeGreaterThan(900);
  const scrolled = new Promise((resolve) => {
    const listener = ({ data }: MessageEvent) => data.scrolled !== undefined && resolve(data.scrolled);
    addEventListener('message', listener);
    onTestFinished(() => removeEventListener('message', listener));
  });
  frame.contentWindow?.postMessage('show', '*');
  expect(await scrolled).toBeGreaterThan(0);
  expect(page.getByLabelText('View').element().scrollTop).toBe(0);
});

/** What the app is told, it tells the test. */
const APP = `<script>
  const send = (message) => parent.postMessage({ jsonrpc: '2.0', ...message }, '*');
  addEventListener('message', ({ data }) => {
    parent.postMessage({ heard: data.params ?? data.error?.message ?? data.result.host?.name ?? data.result }, '*');
  });
  send({ id: 1, method: 'ui/initialize' });
  send({ id: 2, method: 'tools/call', params: { name: 'free' } });
  send({ id: 3, method: 'tools/call', params: { name: 'costly' } });
  send({ id: 4, method: 'tools/call' });
  send({ method: 'ui/notifications/size-changed', params: { height: 10 } });
</script>`;

test('an app gets its input and then its result, and learns why it may not call a tool', async () => {
  const bridge = {
    callTool: async (name: string) => {
      if (name === 'costly') throw new Error('costly needs your permission.');
      return `${name} ran`;
    },
    readResource: async () => ({}),
  };
  const app = (output?: string) => (
    <Chat thread={thread}>
      <McpAppFrame html={APP} serverId="desk" input={{ a: 1 }} output={output} isError={false} bridge={bridge} />
    </Chat>
  );
  const heard: unknown[] = [];
  const listener = ({ data }: MessageEvent) => {
    if (data.heard) heard.push(data.heard);
  };
  addEventListener('message', listener);
  onTestFinished(() => removeEventListener('message', listener));
  const { rerender } = await render(app());
  await expect.poll(() => heard).toContainEqual({ input: { a: 1 } });
  await rerender(app('done'));
  await expect.poll(() => heard.slice(-2)).toEqual([{ result: 'done' }, { content: [{ type: 'text', text: 'done' }] }]);
  expect(heard).toEqual(
    expect.arrayContaining([
      'Vorn Zudovuz',
      'free ran',
      'costly needs your permission.',
      "tools/call requires a string 'name'",
    ]),
  );
  expect((page.getByTitle('MCP App').element() as HTMLElement).offsetHeight).toBe(40);
});
