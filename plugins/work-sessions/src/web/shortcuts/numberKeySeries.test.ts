/*
 * Tests how the series are read from the overrides and which changes a choice leads to. The
 * expected changes are written as overrides for nine commands, so a missing or extra key fails a
 * test as well. Unless a test says otherwise, the platform is Linux and nothing is overridden.
 */
import type { KeybindingOverrides, Platform } from '@vorn/kernel/keys';
import { expect, test } from 'vitest';
import { buildNumberKeySeries, chooseSeriesModifier, enableSeries, seriesKeyLabel } from './numberKeySeries';

const series = (overrides: KeybindingOverrides = {}, platform: Platform = 'linux') =>
  buildNumberKeySeries(overrides, platform);
/**
 * The ninth command ends in `last`, not in 9, but still gets the digit 9.
 */
const ofSeries = (command: string, value: (digit: number) => string | null): KeybindingOverrides =>
  Object.fromEntries(
    ['1', '2', '3', '4', '5', '6', '7', '8', 'last'].map((place, index) => [
      `vorn.work-sessions/${command}-${place}`,
      value(index + 1),
    ]),
  );
const sessionsOff = ofSeries('work-session', () => null);

test.each([
  ['mac', ['⌘1–9', '⌃1–9']],
  ['windows', ['Ctrl+1–9', 'Alt+1–9']],
] as const)('on %s tabs and sessions have the keys %j', (platform, labels) => {
  expect(series({}, platform).map((one) => seriesKeyLabel(one, platform))).toEqual(labels);
});

// One differing key is enough for `custom`. Shift with Meta is not a single modifier, and
// Alt+Digit5 has the right modifier but the wrong digit for place 2.
test.each([
  { overrides: { 'vorn.work-sessions/pane-3': 'Shift+Meta+Digit3' }, current: ['custom', 'alt'] },
  { overrides: { 'vorn.work-sessions/work-session-2': 'Alt+Digit5' }, current: ['ctrl', 'custom'] },
  { overrides: sessionsOff, current: ['ctrl', 'none'] },
])('with the keys $overrides the series stand at $current', ({ overrides, current }) => {
  expect(series(overrides).map((one) => one.current)).toEqual(current);
});

test('two series that want the same modifier change places', () => {
  // Tabs hold Ctrl, so they move to Alt, which sessions give up.
  const changes = chooseSeriesModifier(series(), 'sessions', 'ctrl', 'linux');
  expect(changes).toEqual({
    ...ofSeries('work-session', (digit) => `Ctrl+Digit${digit}`),
    ...ofSeries('pane', (digit) => `Alt+Digit${digit}`),
  });
});

test('a series that is off stays off when another one takes its modifier', () => {
  const changes = chooseSeriesModifier(series(sessionsOff), 'tabs', 'alt', 'linux');
  // A series that is off holds no modifier, so only the nine tab keys change.
  expect(changes).toEqual(ofSeries('pane', (digit) => `Alt+Digit${digit}`));
});

test('a series that is turned on again gets its own keys back, not a copy of them', () => {
  const changes = enableSeries(series(sessionsOff), 'sessions', 'windows');
  // The keys must be present although their values are undefined, since each one stands for an
  // override to remove.
  expect(Object.keys(changes)).toHaveLength(9);
  expect(new Set(Object.values(changes))).toEqual(new Set([undefined]));
});
