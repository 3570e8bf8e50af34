/*
 * Mounts the hook around an empty frame and plays the part of its page with messages whose source
 * is the frame's window. Such a message replaces the frame's own `focus`: afterwards
 * `frame.focus()` leads to the element beside it, while `source.focus()` still reaches the page.
 * What the hook passes on lands in one list that the tests share, so it is emptied whenever a
 * frame is set up.
 */
import { useRef } from 'react';
import { expect, onTestFinished, test, vi } from 'vitest';
import { userEvent } from 'vitest/browser';
import { render } from 'vitest-browser-react';
import { ALL_PASSED, KEYBOARD_CAME } from './keepKeysInOrder';
import { typeLateKeysWith } from './lateKeys';
import { typeKeys, unpackKeys } from './typeKeys';
import { useKeyboardOnItsWay } from './useKeyboardOnItsWay';

const passed: string[] = [];
/**
 * The new length is above zero, so this answers true and the hook prevents the key's default. It
 * stands outside the component because a new function at each render would run the hook's effect
 * again.
 */
const passKey = ({ key }: KeyboardEvent) => passed.push(key) > 0;
const passPaste = (text: string) => void passed.push(text);

function Pane() {
  const place = useRef<HTMLDivElement>(null);
  const frame = useRef<HTMLIFrameElement>(null);
  useKeyboardOnItsWay(place, frame, passKey, passPaste);
  return (
    <div ref={place}>
      <iframe ref={frame} title="Page" />
    </div>
  );
}

/** Draws a frame whose page has loaded, and gives it the keyboard as a dialog does that closes. */
async function returnToFrame() {
  const { getByTitle } = await render(<Pane />);
  const frame = getByTitle('Page').element() as HTMLIFrameElement;
  const source = frame.contentWindow;
  const data = { type: KEYBOARD_CAME, chords: 0 };
  dispatchEvent(new MessageEvent('message', { source, origin: location.origin, data }));
  frame.focus();
  passed.length = 0;
  return { frame, source };
}

test('who types as soon as a dialog has given the keyboard back to a frame loses no letter on the way', async () => {
  // However long the keys take, there is no pause yet.
  vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout'] });
  onTestFinished(() => void vi.useRealTimers());
  const { frame, source } = await returnToFrame();
  await userEvent.keyboard('ls');
  expect(passed).toEqual(['l', 's']);
  // Once they pause, the page hears the keys itself. On a busy machine the browser takes its time for that.
  const focus = vi.spyOn(source!, 'focus').mockImplementation(() => {});
  // `vi.waitFor` moves the faked timers on at each check, so the pause can come now. The mocked
  // `focus` keeps the page from getting the keyboard meanwhile.
  await vi.waitFor(() => expect(document.activeElement).toBe(document.body));
  await userEvent.keyboard(' -l');
  expect(passed.join('')).toBe('ls -l');
  focus.mockRestore();
  source!.focus();
  expect(document.activeElement).toBe(frame);
});

test('what was pasted where the person was before reaches the frame that has the keyboard by now', async () => {
  const { frame, source } = await returnToFrame();
  source!.focus();
  expect(document.activeElement).toBe(frame);
  // Both events are dispatched in this window though the frame is active. The hook cancels them,
  // so nothing is written here, and the paste arrives whole with its line break.
  await typeKeys([new KeyboardEvent('keydown', { key: 'a' }), ...unpackKeys(['one\ntwo'])]);
  expect(passed).toEqual(['a', 'one\ntwo']);
});

test('a frame that gets the keyboard back while a pane is on its way does not hear what is typed for that', async () => {
  const isPaneAwaited = vi.fn(() => true);
  typeLateKeysWith(undefined, isPaneAwaited);
  onTestFinished(() => typeLateKeysWith());
  const { frame } = await returnToFrame();
  // A second call shows that the question is asked again, so the wait is still going on.
  await expect.poll(() => isPaneAwaited.mock.calls.length).toBeGreaterThan(1);
  await userEvent.keyboard('new');
  expect(passed.join('')).toBe('new');
  isPaneAwaited.mockReturnValue(false);
  await expect.poll(() => document.activeElement).toBe(frame);
});

test('letters for a frame wait for what a chord opens, and no longer once that has had the keyboard', async () => {
  const { source } = await returnToFrame();
  source!.focus();
  // While the clock stands still, a chord stays 0 ms old, below `OPENING_MS`, so no wait ends by
  // time alone.
  const time = vi.spyOn(performance, 'now').mockReturnValue(performance.now());
  onTestFinished(() => time.mockRestore());
  const told = vi.spyOn(source!, 'postMessage');
  const passedAll = () => told.mock.calls.filter(([message]) => message.type === ALL_PASSED).length;
  const run = () => dispatchEvent(new CustomEvent('desktopshellchord'));
  const ask = (chords: number) => {
    const data = { type: KEYBOARD_CAME, chords };
    dispatchEvent(new MessageEvent('message', { source, origin: location.origin, data }));
  };
  run();
  const opened = document.body.appendChild(document.createElement('input'));
  // The `focusin` of this field forgets the chord, so the first question is answered although the
  // clock stands.
  opened.focus();
  opened.remove();
  source!.focus();
  ask(1);
  await expect.poll(passedAll).toBe(1);
  run();
  ask(2);
  // No field has had the keyboard since the second chord, so ten frames bring no answer. With the
  // real clock back, it comes once 500 ms are over.
  for (let frame = 0; frame < 10; frame++) await new Promise(requestAnimationFrame);
  expect(passedAll()).toBe(1);
  time.mockRestore();
  await expect.poll(passedAll).toBe(2);
});
