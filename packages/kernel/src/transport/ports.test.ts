/*
 * Checks buffered ports at two levels. The first three tests drive a port over a fake endpoint,
 * whose messages and closing the test controls by hand; the last one opens ports between joined
 * kernels, from a window's plugin to its main part. Where a listener is told later rather than at
 * once, the tests let a microtask pass before they look.
 */
import { expect, test, vi } from 'vitest';
import { createJoinedKernels, type TestPlugin } from '../testing/joinedKernels';
import { createBufferedPort, type BufferedPort, type MessageEndpoint } from './BufferedPort';

function createEndpoint() {
  let deliver: (message: unknown) => void = () => {};
  let tellClosed = () => {};
  const endpoint = {
    start: vi.fn(),
    postMessage: vi.fn(),
    close: vi.fn(() => tellClosed()),
    onMessage: (listener) => void (deliver = listener),
    onClose: (listener) => void (tellClosed = listener),
  } satisfies MessageEndpoint;
  // Wrapped in a function because the variable is still the empty default here and is replaced
  // once a port registers its listener. Returning the variable itself would hand out that default.
  return { endpoint, deliver: (message: unknown) => deliver(message) };
}

test('what arrives before anybody listens is kept, in order with what comes after', async () => {
  const { endpoint, deliver } = createEndpoint();
  const port = createBufferedPort(endpoint);
  const messages: unknown[] = [];
  for (const message of [1, 2, 3]) deliver(message);
  // This listener leaves in the same step in which it came, so it must not use up the three kept
  // messages.
  void port.onMessage(() => {})();
  await Promise.resolve();
  port.onMessage((message) => messages.push(message));
  // Arrives after the listener was added but before the kept messages had a microtask to go out,
  // so it has to queue behind 1, 2 and 3. The 5 comes after that pause.
  deliver(4);
  await Promise.resolve();
  deliver(5);
  expect(messages).toEqual([1, 2, 3, 4, 5]);
});

test('a port closes once, and posts nothing afterwards', () => {
  const { endpoint } = createEndpoint();
  const port = createBufferedPort(endpoint);
  const closed = vi.fn();
  port.onClose(closed);
  port.close();
  port.close();
  port.postMessage('late');
  // The fake endpoint's `close` also reports the closing back to the port, so the listener must
  // hear once despite two calls and that report.
  expect(closed).toHaveBeenCalledOnce();
  expect(endpoint.postMessage).not.toHaveBeenCalled();
});

test('who comes after the end of a port still hears of it', async () => {
  const port = createBufferedPort(createEndpoint().endpoint);
  port.close();
  const [closed, left] = [vi.fn(), vi.fn()];
  port.onClose(closed);
  // Ended before the microtask in which late listeners are told, hence the expected 0 calls beside
  // the 1 of `closed`.
  void port.onClose(left)();
  await Promise.resolve();
  expect([closed, left].map(({ mock }) => mock.calls.length)).toEqual([1, 0]);
});

test('a window opens a port to the main part of its plugin', async () => {
  const opened: [BufferedPort, unknown, unknown][] = [];
  const plugin: TestPlugin = {
    manifest: { id: 'vorn.a' },
    main: (sdk) => void sdk.ports.handle('session', (...given) => void opened.push(given)),
  };
  const { main, openWindow } = createJoinedKernels([plugin]);
  await main.activate();
  const window = await openWindow('w1');
  const { ports } = window.sdkFor('vorn.a');
  const port = ports.open('session', { cols: 80 });
  // Posted before the main side has taken the port, so these three depend on being kept until
  // `onMessage` below.
  for (const message of ['a', 'b', 'c']) port.postMessage(message);
  await window.flush();
  const [buffered, payload, context] = opened[0]!;
  expect([payload, context]).toEqual([{ cols: 80 }, { pluginId: 'vorn.a', windowId: 'w1' }]);
  const messages: unknown[] = [];
  // Waits for `d`, the last message posted; the order of everything before it can then be
  // compared.
  await new Promise<void>((resolve) => {
    buffered.onMessage((message) => {
      messages.push(message);
      if (message === 'd') resolve();
    });
    port.postMessage('d');
  });
  expect(messages).toEqual(['a', 'b', 'c', 'd']);

  const unwanted = ports.open('nobody');
  // Nobody handles this name, so the port is closed from the other side. Without that event the
  // test would not get past this line.
  await new Promise((resolve) => unwanted.addEventListener('close', resolve));
  buffered.close();
  expect(() => main.sdkFor('vorn.a').ports.open('session')).toThrow('Ports are opened from a window.');
  expect(() => ports.handle('session', () => {})).toThrow('Ports are handled in the main process.');
});
