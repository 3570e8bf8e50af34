/*
 * Drives the reports through visits with a clock moved by hand and fake domain objects, and checks
 * the events that come out. `start` builds a fresh set for each test, while the `events` list is
 * shared and gets emptied before each one.
 */
import { kernelTelemetryObject } from '@vorn/kernel';
import { DEFAULT_READING_SETTINGS } from '@vorn/ui/themes';
import { beforeEach, expect, test } from 'vitest';
import { ReadingReports } from './readingReports';
import { readingUsageObject } from './readingUsage';

const MINUTE = 60_000;
const events: { event: string; data: Record<string, unknown> }[] = [];
beforeEach(() => void events.splice(0));

function start(usage?: object) {
  let now = 1_000_000_000;
  // Without `usage` the lookup of the usage object gives undefined, as when nobody keeps the
  // record.
  const methods = {
    [kernelTelemetryObject.id]: { track: async (event: (typeof events)[number]) => void events.push(event) },
    [readingUsageObject.id]: usage && { recordFocusEntered: async () => usage, recordFocusExited: async () => {} },
  };
  const domainObjects = { get: ({ id }: { id: string }) => methods[id] && { methods: methods[id] } };
  const preferences = () => ({ settings: DEFAULT_READING_SETTINGS, appMode: 'dark' as const, presets: undefined });
  const reports = new ReadingReports({ domainObjects } as never, preferences, () => now);
  const place = { workSessionId: 's' };
  return {
    reports,
    pass: (time: number) => void (now += time),
    enter: (block = 2, blockCount = 7) =>
      reports.entered(place, { kind: 'reply', block }, 'rail', { blockCount, streaming: false }),
    // No summary is handed in, so the duration comes from `startedAt`: 90 seconds.
    leave: () => reports.exited({ ...place, target: { kind: 'reply' }, startedAt: now - 90_000 }, 'escape'),
  };
}

// Block 2 counts from zero, so it is the third of 7: 3 / 7 is 42.9 percent, rounded to 40. With no
// blocks the share is 0 instead of a division by zero.
test('the first visit of a person', async () => {
  const { enter } = start();
  await enter();
  expect(events).toMatchObject([
    {
      event: 'focus-entered',
      data: {
        isFirstTime: true,
        lifetimeVisits: '1',
        daysSinceLastVisit: null,
        secondsSinceLastExit: null,
        blockCount: '6-20',
        startBlockPct: 40,
        background: 'dark',
      },
    },
  ]);
  await enter(0, 0);
  expect(events[1]?.data).toMatchObject({ startBlockPct: 0 });
});

test('what is done counts for the open visit alone', async () => {
  // The last exit at 0 lies 1,000,000 seconds before the clock's start, so the pause is capped at
  // 86,400. Four earlier visits make this the fifth, in the bucket '2-5'.
  const { reports, enter, leave } = start({ focusVisits: 4, lastFocusEnteredAt: 0, lastFocusExit: { at: 0 } });
  // No visit is open yet, so this save is not counted.
  reports.noteSaved();
  await enter();
  expect(events[0]?.data).toMatchObject({ isFirstTime: false, lifetimeVisits: '2-5', secondsSinceLastExit: 86_400 });
  reports.settingsChanged({ textSizeStep: 1 });
  reports.settingsChanged({ background: null });
  reports.noteReplyFinished();
  leave();
  await enter();
  leave();
  const changes = events.filter(({ event }) => event === 'reading-setting-changed').map(({ data }) => data);
  expect(changes).toMatchObject([
    { setting: 'text-size', value: 1 },
    { setting: 'background', value: null },
  ]);
  expect(events.filter(({ event }) => event === 'focus-exited').map(({ data }) => data)).toMatchObject([
    {
      duration: '<5m',
      durationSeconds: 90,
      settingsChanged: '2-5',
      savesCreated: '0',
      replyFinishedWhileReading: true,
    },
    { settingsChanged: '0', replyFinishedWhileReading: false },
  ]);
});

// The ten minutes are an open limit: 9 count as a round trip and exactly 10 do not. Neither does a
// return without prompts, or with prompts in another session.
test.each([
  [9 * MINUTE, 's', 2, '2-5'],
  [10 * MINUTE, 's', 2, undefined],
  [MINUTE, 's', 0, undefined],
  [MINUTE, 'other', 1, undefined],
])('%i ms after a visit, with prompts in %s: %i', async (pause, workSessionId, prompts, promptsSent) => {
  const { reports, enter, leave, pass } = start();
  await enter();
  leave();
  pass(pause);
  for (let count = 0; count < prompts; count++) reports.notePromptSent(workSessionId);
  await enter();
  expect(events.find(({ event }) => event === 'focus-round-trip')?.data.promptsSent).toBe(promptsSent);
});
