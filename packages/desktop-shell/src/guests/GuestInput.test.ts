/*
 * Plays a page that answers only on demand, and records the order in which GuestInput sends it
 * wheel steps and a click.
 */
import { expect, test, vi } from 'vitest';
import type { DevToolsSession } from '../browser/DevToolsPipe';
import { GuestInput } from './GuestInput';
import type { MouseMessage } from './messages';

test('a busy page gets the steps of the wheel as one, and all of them before a click', async () => {
  const events: unknown[] = [];
  let takeStep = () => {};
  const send = (_: string, { type, deltaY }: MouseMessage) => {
    events.push(deltaY ?? type);
    // Stays pending until the test calls `takeStep`, which keeps the page busy.
    return new Promise<void>((resolve) => (takeStep = resolve));
  };
  const input = new GuestInput({ trySend: send } as unknown as DevToolsSession, () => 1);
  const place = {
    kind: 'mouse',
    x: 5,
    y: 5,
    buttons: 0,
    clickCount: 0,
    modifiers: 0,
    view: { left: 0, top: 0, pixelRatio: 1 },
  } as const;
  const turn = (deltaY: number) => input.mouse({ ...place, type: 'mouseWheel', button: 'none', deltaX: 0, deltaY });
  for (const step of [1, 2, 3]) void turn(step);
  expect(events).toEqual([1]);
  takeStep();
  // While 1 was unanswered, 2 and 3 were summed; their 5 goes out a few promise callbacks later,
  // hence the wait.
  await vi.waitFor(() => expect(events).toEqual([1, 5]));
  void turn(4);
  // The 5 is still unanswered, but a press first sends the waiting 4 without delay.
  void input.mouse({ ...place, type: 'mousePressed', button: 'left' });
  expect(events).toEqual([1, 5, 4, 'mousePressed']);
});
