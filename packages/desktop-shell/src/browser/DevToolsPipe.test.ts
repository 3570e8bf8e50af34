/*
 * Pushes raw bytes through in-memory streams into a DevToolsPipe and checks that its browser
 * session still hears the messages around a throwing listener and a text that is no JSON.
 */
import { PassThrough } from 'node:stream';
import { expect, onTestFinished, test, vi } from 'vitest';
import { DevToolsPipe } from './DevToolsPipe';

test('a listener that fails, or a message that cannot be read, costs none of those that came with it', async () => {
  const reported = vi.fn();
  const others = process.listeners('uncaughtException');
  // Both errors are thrown again from microtasks, so they surface as uncaught exceptions: the test
  // runner's own listeners would count them as failures.
  process.removeAllListeners('uncaughtException').on('uncaughtException', reported);
  onTestFinished(() => {
    process.removeAllListeners('uncaughtException');
    for (const other of others) process.on('uncaughtException', other);
  });
  const output = new PassThrough();
  const { browser } = new DevToolsPipe(new PassThrough(), output);
  const heard: string[] = [];
  browser.on('Target.targetDestroyed', ({ targetId }) => {
    if (targetId === 'a') throw new Error('not this one');
    heard.push(targetId);
  });
  const message = (targetId: string) =>
    `${JSON.stringify({ method: 'Target.targetDestroyed', params: { targetId } })}\0`;
  const last = message('c');
  // The cut leaves `{"method"` without its zero byte, so the pipe must hold it until the next
  // chunk.
  output.write(`${message('a')}unreadable\0${message('b')}${last.slice(0, 9)}`);
  output.write(last.slice(9));
  await vi.waitFor(() => expect(heard).toEqual(['b', 'c']));
  expect(reported).toHaveBeenCalledWith(new Error('not this one'), 'uncaughtException');
});
