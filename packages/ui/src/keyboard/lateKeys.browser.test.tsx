/*
 * Plays both ends of the exchange that keeps keys in order while the keyboard moves between a
 * window and a frame. The first test is the window: it asks through `takeLateKeys`, then answers
 * in the frame's place once the patience is over. The others run `keepKeysInOrder` in the test's
 * own page and, where they need the parent, dispatch messages with `window.parent` as source,
 * since others are ignored. Those listeners run synchronously, so released keys can be checked at
 * once, but what returns through a port has to be awaited.
 */
import { expect, onTestFinished, test, vi } from 'vitest';
import { userEvent } from 'vitest/browser';
import { ALL_PASSED, keepKeysInOrder, KEYBOARD_WENT } from './keepKeysInOrder';
import { notePage, takeLateKeys, whenPassed } from './lateKeys';
import type { PackedKeys } from './typeKeys';

test('letters that a busy page gives back too late are typed all the same, and no Enter runs the line unseen', async () => {
  const frame = document.body.appendChild(document.createElement('iframe'));
  const field = document.body.appendChild(document.createElement('input'));
  onTestFinished(() => [frame, field].forEach((element) => element.remove()));
  const ran: string[] = [];
  field.addEventListener('keydown', ({ key }) => key === 'Enter' && ran.push(field.value));
  const { contentWindow: page } = frame;
  notePage(page!, location.origin);
  const asked = new Promise<MessagePort>((resolve) =>
    page!.addEventListener('message', ({ ports }) => resolve(ports[0]!)),
  );
  // Messages still arrive, as only `setTimeout` is faked. `takeLateKeys` sets its timer before its
  // first `await`, so 10 seconds of fake time surely outlast the 3000 ms of patience.
  vi.useFakeTimers({ toFake: ['setTimeout'] });
  const keys = takeLateKeys(frame);
  const answers = await asked;
  vi.advanceTimersByTime(10_000);
  vi.useRealTimers();
  // Once this has settled, the line is in doubt and a late answer will be typed.
  expect(await keys).toEqual([]);
  field.focus();
  // However long the keys take, the person has not paused yet.
  const time = vi.spyOn(Event.prototype, 'timeStamp', 'get').mockReturnValue(0);
  onTestFinished(() => time.mockRestore());
  // With a `timeStamp` of 0 the time since the doubt is negative, never above 1000: the letters
  // are typed, the Enter is not.
  await userEvent.keyboard('rest{Enter}');
  answers.postMessage([{ key: '!' }]);
  await expect.poll(() => field.value).toBe('rest!');
  expect(ran).toEqual([]);
  // The pause begins once the last letter has been taken in.
  await whenPassed();
  // Who has paused has seen the line.
  time.mockReturnValue(performance.now() + 1001);
  await userEvent.keyboard('{Enter}');
  expect(ran).toEqual(['rest!']);
});

test('a page waits with keys and pastes only until its window has answered, in their order, and for what a chord opens that the window has run', async () => {
  const field = document.body.appendChild(document.createElement('input'));
  const run = (event: KeyboardEvent) => {
    if (!event.ctrlKey || event.key !== 'p') return;
    event.stopImmediatePropagation();
    dispatchEvent(new CustomEvent('desktopshellchord'));
  };
  // Has to be added before `keepKeysInOrder` adds its own listeners to the window, so that it
  // hears Ctrl+P first and can stop it.
  window.addEventListener('keydown', run, { capture: true });
  onTestFinished(() => {
    field.remove();
    window.removeEventListener('keydown', run, { capture: true });
  });
  // `chords` stays 0, which matches until Ctrl+P has raised the page's own count to 1.
  const tell = (type: string, ports: MessagePort[] = []) =>
    dispatchEvent(
      new MessageEvent('message', { source: window.parent, origin: location.origin, data: { type, chords: 0 }, ports }),
    );
  await userEvent.click(field);
  await userEvent.keyboard('copied{Control>}ax{/Control}');
  // The tests that run beside this one have the same clipboard.
  const pasted: string[] = [];
  const notePaste = ({ clipboardData }: ClipboardEvent) => pasted.push(clipboardData!.getData('text/plain'));
  // Also added first, because a paste that is held goes no further.
  window.addEventListener('paste', notePaste, { capture: true });
  onTestFinished(() => window.removeEventListener('paste', notePaste, { capture: true }));
  const typed: string[] = [];
  keepKeysInOrder(
    location.origin,
    'input',
    (event) => !event.ctrlKey,
    ({ key }) => typed.push(key),
    (text) => typed.push(text),
  );
  // `mayWait` refuses Ctrl+V, so the browser carries it out, and the paste event that follows is
  // held as text between ArrowLeft and Enter.
  await userEvent.keyboard('ls{ArrowLeft}{Control>}v{/Control}{Enter}');
  expect(typed).toEqual([]);
  tell(ALL_PASSED);
  expect(typed).toEqual(['l', 's', 'ArrowLeft', pasted[0], 'Enter']);
  // The page is settled, so all up to `!` reaches the field, and modifiers pressed alone change
  // nothing. Ctrl+P unsettles it: n, e, the pasted text and w wait.
  await userEvent.keyboard(
    'h{Control}e{Meta}r{Alt}e{Control>}e{/Control}!{Control>}p{/Control}ne{Control>}v{/Control}w',
  );
  expect(field.value).toBe('here!');
  // That was for what the window had heard before the chord.
  tell(ALL_PASSED);
  const { port1, port2 } = new MessageChannel();
  const given = new Promise<PackedKeys>((resolve) => (port1.onmessage = ({ data }) => resolve(data)));
  // The four are still held, since 0 chords did not match 1. Keys come back as copies, because a
  // port cannot clone a `KeyboardEvent`.
  tell(KEYBOARD_WENT, [port2]);
  expect((await given).map((key) => (typeof key === 'string' ? key : key.key))).toEqual(['n', 'e', pasted[1], 'w']);
});

test('the page of a frame does not hear the second click of a double one whose first was elsewhere', () => {
  const heard: string[] = [];
  const note = ({ type, detail }: MouseEvent) => heard.push(`${type} ${detail}`);
  const types = ['mousedown', 'click', 'dblclick'] as const;
  for (const type of types) document.body.addEventListener(type, note);
  onTestFinished(() => types.forEach((type) => document.body.removeEventListener(type, note)));
  keepKeysInOrder(
    location.origin,
    'input',
    () => true,
    () => {},
    () => {},
  );
  const clickTwice = (first: number) => {
    for (const [type, detail] of [
      ['mousedown', first],
      ['click', first],
      ['mousedown', 2],
      ['click', 2],
      ['dblclick', 2],
    ] as const)
      document.body.dispatchEvent(new MouseEvent(type, { detail, bubbles: true, cancelable: true }));
  };
  // A count that starts at 2 means that the first click fell elsewhere.
  clickTwice(2);
  expect(heard).toEqual([]);
  clickTwice(1);
  expect(heard).toEqual(['mousedown 1', 'click 1', 'mousedown 2', 'click 2', 'dblclick 2']);
  // Leaving the page arms the skipping again, so the count of heard events stays at 5.
  dispatchEvent(new FocusEvent('blur'));
  clickTwice(2);
  expect(heard).toHaveLength(5);
});
