/*
 * Runs PendingSave on a fake clock: the confirmation limit stands still during rest and strikes
 * otherwise.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { PendingSave } from './PendingSave';

beforeEach(() => void vi.useFakeTimers());
afterEach(() => void vi.useRealTimers());

test('a person may take their time to name the file; a page that stays silent may not', async () => {
  const save = new PendingSave();
  const result = save.request(() => {});
  save.rest();
  // Four times the limit of 30 seconds passes here without failing the save.
  await vi.advanceTimersByTimeAsync(120_000);
  save.expectConfirmation();
  save.settle({ outcome: 'saved' });
  expect(await result).toEqual({ outcome: 'saved' });

  // The first save is settled, so this request begins another.
  const silent = save.request(() => {});
  await vi.advanceTimersByTimeAsync(30_000);
  expect(await silent).toEqual({ outcome: 'failed', reason: 'The notebook did not confirm the save completed.' });
});
