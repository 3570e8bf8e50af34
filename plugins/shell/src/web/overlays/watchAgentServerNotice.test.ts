/*
 * Drives the watcher with a hand-made server and a recording notifications object, and checks the
 * exact order of posts and dismissals. The fake `track` hands the server over at once, so the
 * listener is in place before the first state is pushed.
 */
import { expect, test, vi } from 'vitest';
import { notificationsObject } from '../../contracts';
import { watchAgentServerNotice } from './watchAgentServerNotice';

test('a failing server has one notice, which goes when it runs again', () => {
  const calls: string[] = [];
  const methods = {
    post: ({ id, description }: { id: string; description?: string }) => {
      calls.push(`post ${id}: ${description}`);
      return Promise.resolve();
    },
    dismiss: ({ id }: { id: string }) => {
      calls.push(`dismiss ${id}`);
      return Promise.resolve();
    },
  };
  // Replaced by the watcher's own listener as soon as `subscribe` runs.
  let tell: (state: { status: string; message?: string }) => void = () => {};
  const server = {
    getState: () => ({ status: 'ready' }),
    subscribe: (listener: typeof tell) => void (tell = listener),
  };
  const domainObjects = {
    get: ({ id }: { id: string }) => (id === notificationsObject.id ? { methods, lookup: () => undefined } : null),
    track: (_: unknown, { added }: { added: (handle: typeof server) => void }) => added(server),
  };
  watchAgentServerNotice({ domainObjects, logger: { warn: vi.fn() } } as never);
  expect(calls).toEqual([]);
  tell({ status: 'error', message: 'one' });
  // Neither posts nor dismisses: the notice stays while the server is starting.
  tell({ status: 'starting' });
  tell({ status: 'error', message: 'two' });
  tell({ status: 'ready' });
  // The notice is gone by now, so a repeated `ready` must add no second dismissal.
  tell({ status: 'ready' });
  expect(calls).toEqual(['post server-failure: one', 'post server-failure: two', 'dismiss server-failure']);
});
