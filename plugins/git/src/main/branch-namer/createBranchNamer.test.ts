/*
 * Drives the branch namer through its public calls, with an environment kept in memory. Tests
 * change a mutable chat state between calls and read the outcome from a shared log or from the
 * stored progress, which a second namer can load. The calls return before their asynchronous work
 * ends, so the tests wait for it to settle.
 */
import { expect, test, vi } from 'vitest';
import { ArmedChats, type BranchNamerEnvironment, createBranchNamer } from './createBranchNamer';

const SMALL = { aiProviderId: 'a', modelId: 'small' };

function setUp(given: Partial<BranchNamerEnvironment> = {}) {
  // The environment reads these fields at call time, so a test can change them after the namer
  // exists.
  const chat = { isBusy: false, hasWork: true, stored: {} as unknown, target: true };
  const log: string[] = [];
  const environment: BranchNamerEnvironment = {
    target: () =>
      chat.target ? { workSessionId: 's', directory: '/copy', currentBranch: 'vorn/calm-fox' } : undefined,
    isBusy: () => chat.isBusy,
    generate: async ({ prompt, model }) => {
      log.push(`generate "${prompt}"${model ? ` with ${model.modelId}` : ''}`);
      return `name-${prompt}`;
    },
    rename: async ({ currentBranch, requestedBranch }) => {
      log.push(`rename ${currentBranch} to ${requestedBranch}`);
      return { branch: `vorn/${requestedBranch}` };
    },
    hasCopyWork: async () => chat.hasWork,
    renamed: async ({ branch }) => void log.push(`renamed ${branch}`),
    progress: { load: () => ArmedChats.parse(chat.stored), save: (armed) => (chat.stored = structuredClone(armed)) },
    log: (message) => void log.push(message),
    ...given,
  };
  // Creation is put off because a namer loads the stored progress only once, when it is made.
  return { chat, log, create: () => createBranchNamer(environment) };
}

test('after the first turn a branch is named as soon as the copy holds work', async () => {
  const { chat, log, create } = setUp();
  chat.hasWork = false;
  const namer = create();
  namer.arm('c', 'main');
  namer.prompt({ chatId: 'c', text: 'hello' });
  namer.turnEnded('c');
  await vi.waitFor(() => expect(chat.stored).toMatchObject({ c: { promptCount: 1, idleAttempted: false } }));
  expect(log).toEqual([]);
  namer.dispose();
  // The second namer knows the chat only from what was stored, so promptCount 1 has to survive for
  // this turn end to try a name.
  chat.hasWork = true;
  create().turnEnded('c');
  await vi.waitFor(() => expect(log).toEqual(['generate ""', 'rename vorn/calm-fox to name-', 'renamed vorn/name-']));
  expect(chat.stored).toEqual({});
});

test('a name from the second prompt waits for the end of the turn', async () => {
  const { chat, log, create } = setUp();
  const namer = create();
  namer.arm('c');
  namer.prompt({ chatId: 'c', text: 'hello' });
  chat.isBusy = true;
  namer.prompt({ chatId: 'c', text: 'basket', model: SMALL });
  await vi.waitFor(() => expect(log).toEqual(['generate "basket" with small']));
  // The chat is still busy, so this end of a turn leaves the name waiting and the log keeps its
  // single line.
  namer.turnEnded('c');
  expect(log).toHaveLength(1);
  chat.isBusy = false;
  namer.turnEnded('c');
  await vi.waitFor(() => expect(log.at(-1)).toBe('renamed vorn/name-basket'));
});

test('a chat that an older version has stored goes on with its model', async () => {
  const { chat, log, create } = setUp();
  // baseRef has the wrong type and idleAttempted is missing; they fall back to undefined and
  // false, and the chat stays armed.
  chat.stored = { c: { promptCount: 1, baseRef: 7, model: { providerID: 'a', modelID: 'small' } } };
  create().turnEnded('c');
  await vi.waitFor(() => expect(log[0]).toBe('generate "" with small'));
});

test('a branch that cannot be renamed is left alone after four prompts', async () => {
  const rename = vi.fn(async () => null);
  const { chat, create } = setUp({ rename });
  const namer = create();
  namer.arm('c');
  // Prompt 1 is only counted, prompts 2 to 4 each try a rename, the 5th drops the chat and the 6th
  // finds nothing: three calls.
  for (let count = 1; count <= 6; count++) {
    namer.prompt({ chatId: 'c', text: 'again' });
    await new Promise(setImmediate);
  }
  expect(rename).toHaveBeenCalledTimes(3);
  expect(chat.stored).toEqual({});
});

test.each([
  ['is deleted', 'forget'],
  ['works in a copy that somebody else has joined', 'share'],
])('nothing is renamed when the session %s meanwhile', async (_what, deed) => {
  let answer = (_name: string) => {};
  const { chat, log, create } = setUp({ generate: () => new Promise((resolve) => (answer = resolve)) });
  const namer = create();
  namer.arm('c');
  namer.prompt({ chatId: 'c', text: 'one' });
  namer.prompt({ chatId: 'c', text: 'two' });
  // Forgetting aborts the attempt at once, while a lost target is noticed only when the answer
  // arrives and the name is to be applied.
  if (deed === 'forget') namer.forget('c');
  else chat.target = false;
  answer('late');
  await new Promise(setImmediate);
  expect(log).toEqual([]);
  expect(chat.stored).toEqual({});
});
