/*
 * Tests the reading settings, their presets, the focus counts and the daily snapshot together, as
 * provideReading wires them. Starting again with the stored values of an earlier start plays a
 * restart. The clock is faked, because the preset changed last is found by its time and the
 * snapshot depends on hours passed.
 */
import { afterEach, beforeEach, expect, it, vi } from 'vitest';
import { DEFAULT_READING_SETTINGS } from '@vorn/ui/themes';
import { readingObject, readingPresetsObject, readingUsageObject } from '../../contracts';
import { startMainSide } from '../../testing/startMainSide';
import { provideReading } from './provideReading';

const HOUR_MS = 3_600_000;

// Just the date and the intervals are faked; other timers stay real. The clock begins at 1000,
// which the expected times below refer to.
beforeEach(() => void vi.useFakeTimers({ toFake: ['Date', 'setInterval', 'clearInterval'], now: 1000 }));
afterEach(() => void vi.useRealTimers());

async function start(stored: Record<string, object> = {}) {
  const side = await startMainSide({ stored, register: (sdk) => provideReading(sdk) });
  const reading = side.guest.get(readingObject)!;
  const presets = side.guest.get(readingPresetsObject)!;
  return { ...side, reading, presets, usage: side.guest.get(readingUsageObject)! };
}

it('gives a preset a background of its own, which is then in force too', async () => {
  const { reading, presets } = await start();
  await reading.methods.update({ font: 'serif' });
  // The background was still open and no fallback is given, so saving settles on dark. It writes
  // that into the settings in force as well, which is why both compare equal. The name is trimmed.
  const preset = await presets.methods.save({ name: ' Night ' });
  const settings = { ...DEFAULT_READING_SETTINGS, font: 'serif', background: 'dark' };
  expect(preset).toMatchObject({ name: 'Night', settings });
  expect(reading.getState()).toEqual(settings);
  expect(presets.getState().activeId).toBe(preset.id);
});

it('refuses a name that is taken, and a preset that is not there', async () => {
  const { presets } = await start();
  const { id } = await presets.methods.save({ name: 'night' });
  const taken = { code: 'VALIDATION', message: 'A reading preset named "Night" already exists.' };
  // The comparison ignores case and outer spaces, and the message repeats the name as it was asked
  // for, trimmed.
  await expect(presets.methods.save({ name: ' Night' })).rejects.toMatchObject(taken);
  // A preset may take its own name in another case, since its own id is left out of the check.
  await presets.methods.rename({ id, name: 'NIGHT' });
  expect(presets.getState().presets).toMatchObject([{ name: 'NIGHT' }]);
  const missing = { code: 'NOT_FOUND', message: 'Reading preset not found.' };
  await expect(presets.methods.apply({ id: 'x' })).rejects.toMatchObject(missing);
});

it('reads with the preset that was changed last: when the one in use goes, and after a restart', async () => {
  const { reading, presets, stored } = await start();
  const save = async (name: string, textSizeStep: number) => {
    // Moves the clock on, so no two presets share a time of change: 1001, 1002 and 1003.
    vi.setSystemTime(Date.now() + 1);
    await reading.methods.update({ textSizeStep });
    return presets.methods.save({ name });
  };
  const [first, , third] = [await save('one', 1), await save('two', 2), await save('three', 3)];
  vi.setSystemTime(Date.now() + 1);
  // Renaming counts as a change and gives the first preset the time 1004. When the active third
  // one goes, the first follows with text size step 1, not the second from 1002.
  await presets.methods.rename({ id: first.id, name: 'first' });
  await presets.methods.remove({ id: third.id });
  expect(reading.getState().textSizeStep).toBe(1);
  // Applying null returns to the defaults and leaves no preset active.
  await presets.methods.apply({ id: null });
  expect([reading.getState().textSizeStep, presets.getState().activeId]).toEqual([0, null]);

  // After a restart the preset changed last is in force again, although the defaults were applied
  // before.
  const again = await start(stored);
  expect([again.reading.getState().textSizeStep, again.presets.getState().activeId]).toEqual([1, first.id]);
});

it('keeps the settings of the last preset that goes, also after a restart', async () => {
  const { reading, presets, stored } = await start();
  await reading.methods.update({ font: 'serif' });
  const { id } = await presets.methods.save({ name: 'Night' });
  // The reset puts the defaults into the stored preferences, but at the next start the preset
  // comes first, so the font is serif.
  await reading.methods.reset();
  const again = await start(stored);
  expect(again.reading.getState().font).toBe('serif');
  // Removing the last preset writes the settings in force to the preferences, over the defaults
  // from the reset. The start after it has no preset and reads serif from there.
  await again.presets.methods.remove({ id });
  expect((await start(again.stored)).reading.getState().font).toBe('serif');
});

it('tells each visit how many there were before', async () => {
  // Neither stored value fits the usage schema, so counting begins from the empty usage.
  const { usage } = await start({ reading: { usage: { focusVisits: -3, lastFocusExit: 'never' } } });
  expect(await usage.methods.recordFocusEntered()).toEqual({
    focusVisits: 0,
    lastFocusEnteredAt: null,
    lastFocusExit: null,
  });
  await usage.methods.recordFocusExited();
  // The first visit was told 0 while the state already holds 1. Both times are 1000 because the
  // clock stood still.
  expect(usage.getState()).toEqual({ focusVisits: 1, lastFocusEnteredAt: 1000, lastFocusExit: { at: 1000 } });
});

it('counts the settings once a day, and only with consent', async () => {
  const { tracked, allowDataCollection } = await start();
  // The hourly check runs here but finds no consent.
  vi.advanceTimersByTime(HOUR_MS);
  expect(tracked).toEqual([]);
  allowDataCollection(true);
  expect(tracked).toMatchObject([
    { event: 'reading-preferences-snapshot', data: { background: 'auto', font: 'sans', isDefault: true } },
  ]);
  // At this point 23 hours have passed since the snapshot, one too few. The next hour makes it
  // exactly 24, which is enough.
  vi.advanceTimersByTime(23 * HOUR_MS);
  expect(tracked).toHaveLength(1);
  vi.advanceTimersByTime(HOUR_MS);
  expect(tracked).toHaveLength(2);
});
