/*
 * Plays real sounds and follows the clock of the audio context, which stands still while
 * suspended.
 */
import { expect, test, vi } from 'vitest';
import { userEvent } from 'vitest/browser';
import { playCueSound } from './playCueSound';

test('nothing works on after a sound, and one that comes before it has ended is heard to its end', async () => {
  const Platform = AudioContext;
  const contexts: AudioContext[] = [];
  const create = function () {
    contexts.push(new Platform());
    // A constructor that returns an object yields that object, so each call gets the first
    // context, whose clock is watched.
    return contexts[0];
  };
  vi.stubGlobal('AudioContext', create);
  const time = () => contexts[0]!.currentTime;
  // A page makes no sound before somebody has clicked into it.
  await userEvent.click(document.body);

  playCueSound('done');
  await expect.poll(time).toBeGreaterThan(0.3);
  const second = time();
  playCueSound('needsYou');
  // The second note ends 0.01 + 0.11 + 0.45 = 0.57 seconds after the call.
  await expect.poll(time).toBeGreaterThan(second + 0.56);
  await expect.poll(() => contexts[0]!.state).toBe('suspended');
  const third = time();
  playCueSound('done');
  await expect.poll(time).toBeGreaterThan(third + 0.56);
  await expect.poll(() => contexts[0]!.state).toBe('suspended');
});
