/*
 * Drives auto-approve through the main process that startChatMain sets up, with one chat `c` whose
 * pending requests each test picks. Every reply is written down as `id: reply` and then handed to
 * a replaceable `agent.reply`, so a test can make an answer fail or change the mode in the middle
 * of one. The clock is faked: `settle` lets promise work finish at 0 ms, and a hold runs out when
 * a test moves the time on.
 */
import type { PermissionRequest } from '@vorn/plugin-core/contracts';
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { autoApproveObject } from '../../contracts';
import { chatRecord, startChatMain } from '../testing/startChatMain';

beforeEach(() => void vi.useFakeTimers());
afterEach(() => void vi.useRealTimers());

const request = (id: string, metadata: PermissionRequest['metadata'] = {}): PermissionRequest => ({
  id,
  chatId: 'c',
  permission: 'bash',
  patterns: [],
  metadata,
});

async function start(requests: PermissionRequest[]) {
  const answered: string[] = [];
  // Looked up on this object at each reply, so a test can swap it after start has returned.
  const agent = { reply: async (_id: string) => {} };
  const { get, chats } = await startChatMain({
    chats: [chatRecord('c', { pendingPermissionIds: requests.map(({ id }) => id) })],
    chatMethods: {
      permissionRequests: () => requests,
      replyPermission: async ({ permissionId, reply }: { permissionId: string; reply: string }) => {
        answered.push(`${permissionId}: ${reply}`);
        await agent.reply(permissionId);
      },
    },
  });
  const { methods, getState } = get(autoApproveObject);
  return { answered, agent, chats, setMode: methods.setMode, getState, settle: () => vi.advanceTimersByTimeAsync(0) };
}

test('what waits is answered when the person allows everything, but for what only they may answer', async () => {
  const requests = [
    request('one'),
    request('out', { sandboxEscalation: true }),
    request('skill', { skillShell: true }),
  ];
  const { answered, getState, setMode, settle } = await start(requests);
  expect(answered).toEqual([]);
  await setMode({ mode: 'auto' });
  await settle();
  // `out` is left to the person. `skill` gets its reply because the mode is auto, but it is never
  // held, so it is missing from `holding` below.
  expect(answered).toEqual(['one: once', 'skill: once']);
  expect(getState().holding).toEqual(['one']);
});

test('a change of mind stops the answers that are not yet given', async () => {
  const { answered, agent, setMode, settle } = await start([request('one'), request('two')]);
  agent.reply = async () => {
    // Runs while `one` is being answered, so the generation has moved on before the loop reaches
    // `two`.
    await setMode({ mode: 'manual' });
  };
  await setMode({ mode: 'auto' });
  await settle();
  expect(answered).toEqual(['one: once']);
});

test('a request stays held until a second after its answer, and comes back at once when it cannot be answered', async () => {
  const { agent, chats, getState, setMode, settle } = await start([request('one'), request('two')]);
  agent.reply = async (id) => {
    if (id === 'two') throw new Error('gone');
  };
  await setMode({ mode: 'auto' });
  await settle();
  // Both were held before their replies. The error for `two` released it at once, while `one`
  // keeps its hold after a reply that worked.
  expect(getState().holding).toEqual(['one']);
  // Swaps the long reveal timer for one of 1000 ms, hence still held at 999 and gone at 1000.
  chats.emit('permission-resolved', { chatId: 'c', permissionId: 'one' });
  await vi.advanceTimersByTimeAsync(999);
  expect(getState().holding).toEqual(['one']);
  await vi.advanceTimersByTimeAsync(1);
  expect(getState().holding).toEqual([]);
});
