/*
 * Checks how a window's arguments become its identity, how systems map to platforms, and which
 * shell messages the bridge lets through. The bridge runs on a FakeShell window, whose `send` and
 * `press` play the main process and the keyboard.
 */
import { FakeShell } from '@vorn/desktop-shell/testing';
import { expect, it } from 'vitest';
import { bridgePlatform, createKernelBridge } from './createKernelBridge';
import { parseWindowArguments } from './windowIdentity';

const params = (text: string) => `--vorn-window-params=${text}`;
const encoded = (value: unknown) => params(encodeURIComponent(JSON.stringify(value)));

// Each case lists only what differs from the main window's defaults, which the test fills in. An
// empty id is kept, an empty view is dropped, and a role counts only in its exact spelling. Of two
// parameter arguments the first one is used, and from it only the values that are text.
it.each([
  ['no arguments', [], { id: 'main', role: 'main', params: {} }],
  [
    'a secondary window',
    ['--vorn-window-id=w1', '--vorn-window-role=secondary', '--vorn-window-view=a.b/c=d', encoded({ p: 'a b/c' })],
    { id: 'w1', role: 'secondary', view: 'a.b/c=d', params: { p: 'a b/c' } },
  ],
  [
    'empty values and another role',
    ['--vorn-window-id=', '--vorn-window-role=Secondary', '--vorn-window-view=', params('')],
    { id: '', role: 'main', params: {} },
  ],
  ['a parameter that is no text', [encoded({ a: 1, b: 'b' }), encoded({ c: 'c' })], { params: { b: 'b' } }],
  ['parameters that are a list', [encoded(['a'])], { params: {} }],
  ['parameters that are no JSON', [params('%7B')], { params: {} }],
  ['parameters that cannot be decoded', [params('%E0%A4%A')], { params: {} }],
])('%s', (_, windowArguments, identity) => {
  expect(parseWindowArguments(windowArguments)).toEqual({ id: 'main', role: 'main', ...identity });
});

it.each([
  ['darwin', 'mac'],
  ['win32', 'windows'],
  ['freebsd', 'linux'],
])('%s is the platform %s', (operatingSystem, platform) => {
  expect(bridgePlatform(operatingSystem)).toBe(platform);
});

it('passes on what is well formed, and only while somebody listens', async () => {
  const window = await new FakeShell().openWindow({ title: '', width: 1, height: 1 });
  const bridge = createKernelBridge(window.page);
  const heard: unknown[] = [];
  const stop = bridge.on((channel, payload) => void heard.push([channel, payload]));
  bridge.onShortcut((chord) => void heard.push(chord));
  // The first two must be dropped: null has no fields to read, and 3 is no channel name. The third
  // passes, as a payload may be undefined.
  window.send('kernel:event', null);
  window.send('kernel:event', { channel: 3 });
  window.send('kernel:event', { channel: 'a', payload: undefined });
  window.send('shortcuts:triggered', { commandId: 'F2', chord: 'F2' });
  window.press('F3');
  // Ends the event listener alone, so 'b' is not heard. Nothing is awaited before the check, so
  // messages have to arrive synchronously.
  void stop();
  window.send('kernel:event', { channel: 'b' });
  expect(heard).toEqual([['a', undefined], 'F2', 'F3']);
});
