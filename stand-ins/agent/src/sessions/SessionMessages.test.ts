/*
 * Checks the two sides of keeping messages in files: that memory lets go of what can be read back,
 * and that a file does not grow with each update. Both tests look at the real files in a temporary
 * folder, while the clock is faked.
 */
import { appendFileSync, mkdirSync, rmSync, statSync } from 'node:fs';
import { join } from 'node:path';
import type { AgentMessageInfo } from '@vorn/agent-client';
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { createFolder } from '../testing/testAgent';
import { writeUnwritten } from './keptFiles';
import { writeEntry } from './messageJournal';
import { SessionMessages } from './SessionMessages';

beforeEach(() => void vi.useFakeTimers());
afterEach(() => void vi.useRealTimers());

test('after a while only what the disk does not hold whole is in memory', () => {
  const folder = join(createFolder().path, 'messages');
  const messages = new SessionMessages(folder);
  const infoOf = (id: string, time: { created: number; completed?: number }) =>
    ({ id, role: 'assistant', time }) as AgentMessageInfo;
  const fileOf = (id: string) => join(folder, `${id}.jsonl`);
  // It stands in the way as a full disk would.
  mkdirSync(fileOf('msg_2'));
  messages.record('msg_1', { info: infoOf('msg_1', { created: 1, completed: 2 }) });
  messages.record('msg_2', { info: infoOf('msg_2', { created: 3, completed: 4 }) });
  messages.record('msg_3', { info: infoOf('msg_3', { created: 5 }) });
  // Well past the ten seconds after which messages are forgotten. Only msg_1 goes: msg_2 could not
  // be written, and msg_3 is not completed.
  vi.advanceTimersByTime(60_000);

  // Written past the class, so the 9 shows up only if msg_1 is really read again.
  appendFileSync(fileOf('msg_1'), writeEntry({ info: infoOf('msg_1', { created: 1, completed: 9 }) }));
  const times = () => messages.all().map(({ info }) => info.time);
  const expected = [{ created: 1, completed: 9 }, { created: 3, completed: 4 }, { created: 5 }];
  expect(times()).toEqual(expected);

  rmSync(fileOf('msg_2'), { recursive: true });
  // With the obstacle gone msg_2 reaches the disk, and may then be forgotten and read back like
  // msg_1.
  writeUnwritten();
  vi.advanceTimersByTime(60_000);
  expect(times()).toEqual(expected);
});

test('a message whose info is told again and again takes little more room than what it holds', () => {
  const folder = join(createFolder().path, 'messages');
  const messages = new SessionMessages(folder);
  const infoOf = (step: number) =>
    ({ id: 'msg_1', role: 'user', system: `${step} ${'x'.repeat(1_000_000)}` }) as AgentMessageInfo;
  // Forty infos of about 1 MB would make 40 MB. The 17th since the last rewrite passes the limit
  // of 16 MiB and draws the file together, so it peaks near 17 MB and ends near 7.
  for (let step = 0; step < 40; step++) messages.record('msg_1', { info: infoOf(step) });
  expect(statSync(join(folder, 'msg_1.jsonl')).size).toBeLessThan(20_000_000);
  expect(new SessionMessages(folder).all()).toEqual([{ info: infoOf(39), parts: [] }]);
});
