import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { type LoadResult, PullRequestScheduler, type PullRequestTarget } from './PullRequestScheduler';

beforeEach(() => void vi.useFakeTimers());
afterEach(() => void vi.useRealTimers());

function createScheduler(targets: PullRequestTarget[]) {
  const asked: string[] = [];
  const control = { isVisible: true, fails: false, pollsInBackground: false, takesMs: 0 };
  const scheduler = new PullRequestScheduler({
    getTargets: () => targets,
    async load(directory): Promise<LoadResult> {
      asked.push(directory);
      await new Promise((resolve) => setTimeout(resolve, control.takesMs));
      if (control.fails) throw new Error('no answer');
      return 'loaded';
    },
    // Nothing can be looked up together.
    loadMany: async () => new Map(),
    isVisible: () => control.isVisible,
    shouldPollInBackground: () => control.pollsInBackground,
  });
  const askedIn = async (milliseconds: number, act = () => {}) => {
    asked.length = 0;
    act();
    await vi.advanceTimersByTimeAsync(milliseconds);
    return asked.join('');
  };
  return { scheduler, control, askedIn };
}

const target = (directory: string, more: Partial<PullRequestTarget> = {}): PullRequestTarget => ({
  directory,
  active: false,
  live: true,
  ...more,
});

test('what people look at is asked about often, the rest seldom, and nothing while nobody looks', async () => {
  const targets = [target('a', { active: true }), target('b'), target('c', { live: false })];
  const { scheduler, control, askedIn } = createScheduler(targets);
  scheduler.start();
  expect(await askedIn(1)).toBe('a');
  expect(await askedIn(10_000)).toBe('abc');
  expect(await askedIn(30_000)).toBe('aa');
  control.isVisible = false;
  expect(await askedIn(240_000)).toBe('');
  control.pollsInBackground = true;
  expect(await askedIn(120_000)).toBe('ab');
  scheduler.stop();
  expect(await askedIn(240_000)).toBe('');
});

test('a folder that fails is left alone for longer and longer, until somebody asks for it', async () => {
  const { scheduler, control, askedIn } = createScheduler([target('a', { active: true })]);
  control.fails = true;
  scheduler.start();
  const times: number[] = [];
  for (let second = 0; second < 600; second++) if (await askedIn(1000)) times.push(second);
  expect(times).toEqual([0, 29, 104, 239, 374]);
  expect(await askedIn(1, () => scheduler.request('a'))).toBe('a');
});

test('however often it is asked for during a look-up, exactly one more follows', async () => {
  const { scheduler, control, askedIn } = createScheduler([target('a')]);
  control.takesMs = 500;
  scheduler.start();
  // Its first look-up is under way.
  await askedIn(10_100);
  for (let time = 0; time < 3; time++) scheduler.request('a');
  expect(await askedIn(5000)).toBe('a');
  // Twice more while GitHub takes a change in.
  expect(await askedIn(10_000, () => scheduler.request('a', true))).toBe('aaa');
});
