/*
 * Sends requests from the page of a fake window through the transport and compares the replies.
 * The page's URL and the envelope must both pass before a handler is looked up.
 */
import { appRootUrl, embeddedHostUrl } from '@vorn/addresses';
import { FakeWindow } from '@vorn/desktop-shell/testing';
import { expect, test } from 'vitest';
import { MainKernelTransport } from './MainKernelTransport';

const untrusted = { ok: false, error: { code: 'PERMISSION_DENIED', message: 'The IPC sender is not trusted.' } };

test.each([
  ['a page of ours', appRootUrl, { channel: 'x', payload: 1 }, { ok: true, value: 'x of w1: 1' }],
  ['a page of ours without a channel', appRootUrl, { channel: '' }, untrusted],
  ['an embedded page', embeddedHostUrl('terminal', '/'), { channel: 'x' }, untrusted],
  [
    'an unknown channel',
    appRootUrl,
    { channel: 'y' },
    { error: { code: 'NOT_FOUND', message: 'No handler for "y".' } },
  ],
])('%s that asks the kernel', async (_who, url, message, answer) => {
  const transport = new MainKernelTransport(() => {});
  // The reply repeats the window's id and the payload, so `x of w1: 1` proves that both reached
  // the handler.
  transport.handle('x', (payload, origin) => `x of ${'windowId' in origin ? origin.windowId : ''}: ${String(payload)}`);
  const window = new FakeWindow(1, { title: 'Vorn', width: 100, height: 100 });
  transport.attachWindow('w1', window);
  await window.load(url);
  // Matches only the fields that a case lists, which is why the unknown channel can leave out
  // `ok`.
  expect(await window.page.request('kernel:request', message)).toMatchObject(answer);
});
