/*
 * Types real keys into a browser window whose pane is not there yet, and checks in which field the
 * words end up, and whether an Enter among them sends anything. In most tests a pane component is
 * held back, words are typed meanwhile, and `arrive` lets the pane come. Others hand
 * `giveKeyboard` a promise of a pane id and resolve it by hand with `tell`. The order of asking,
 * typing and arriving is what is tested, so moving a line changes the case. Clock, event times and
 * animation frames are replaced for the whole page where a test needs them, and have to be put
 * back before another test runs.
 */
import {
  type PaneKindImplementation,
  type PaneProps,
  workSessionStarterPoint,
} from '@vorn/plugin-work-sessions/contracts';
import { type KeyboardEvent, useEffect, useRef } from 'react';
import { expect, onTestFinished, test, vi } from 'vitest';
import { cdp, page, userEvent } from 'vitest/browser';
import { addPrompt, createLatePane, openByMenu, openOwnPaneWindow, OWN_KIND } from '../../testing/openOwnPaneWindow';
import { giveKeyboard } from './giveKeyboard';
import { takeKeyboardAlong, takeKeyboardToNewSession } from './takeKeyboardAlong';

test('who goes on to another session before a pane is there types nothing into that pane', async () => {
  const { component, arrive } = createLatePane();
  const { show } = await openOwnPaneWindow(component);
  await openByMenu();
  // That session shows in a moment.
  takeKeyboardAlong('other', 'x');
  // Half of the words come before the late pane is there and half after, while its session is
  // still the one in front. Both halves must pass it by, as `takeKeyboardAlong` has already named
  // pane x of the other session as their place.
  await userEvent.keyboard('first');
  arrive();
  await expect.element(page.getByLabelText('Late')).toBeVisible();
  await userEvent.keyboard(' words');
  await show('other');
  await expect.element(page.getByLabelText('Text of x')).toHaveValue('first words');
});

test('who goes on to a new session before a pane is there types nothing into that pane', async () => {
  const { component, arrive } = createLatePane();
  const { run, kernel } = await openOwnPaneWindow(component);
  addPrompt(kernel);
  await openByMenu();
  // That page shows in a moment.
  takeKeyboardToNewSession();
  // As with another session, but the wish now names the New Session page and not a pane id. The
  // words have to wait over the arrival of the late pane until the command brings the page.
  await userEvent.keyboard('first');
  arrive();
  await expect.element(page.getByLabelText('Late')).toBeVisible();
  await userEvent.keyboard(' words');
  await run('new-work-session');
  await expect.element(page.getByLabelText('Prompt')).toHaveValue('first words');
});

test('what is typed for a pane that is still being made is not for the new session that the person goes on to', async () => {
  const { run, kernel } = await openOwnPaneWindow(() => null);
  addPrompt(kernel);
  // This promise never settles, so the pane cannot take its words. If they turn up at all, it is
  // in the prompt, where they would spoil the exact value expected below.
  giveKeyboard(new Promise(() => {}));
  await userEvent.keyboard('for the pane');
  await run('new-work-session');
  await userEvent.keyboard('first words');
  await expect.element(page.getByLabelText('Prompt')).toHaveValue('first words');
});

test('what was typed for a pane that was not there is kept by its kind when its session is left, or the page goes', async () => {
  // Each entry is the session that the words belonged to and the words themselves. The session is
  // null for words typed on the New Session page, which has none yet.
  const kept: [string | null, string][] = [];
  const keepWords: PaneKindImplementation['keepWords'] = ({ workSessionId }, words) =>
    kept.push([workSessionId, words]);
  // Nobody takes `arrive` here, so this pane stays away for the whole test and its words can only
  // go to `keepWords`.
  const { show, run, kernel } = await openOwnPaneWindow(createLatePane().component, {}, { keepWords });
  const { component: starter } = createLatePane();
  // The New Session page gets a late pane as well. Otherwise its words would go straight into a
  // field, and there would be nothing to keep when the page is left.
  kernel
    .sdkFor('vorn.trial')
    .extensions.add(workSessionStarterPoint, { id: 'starter', title: 'Prompt', paneKind: OWN_KIND }, starter as never);
  await openByMenu();
  // The keys are kept as the text that they make: "go onn" loses one n to Backspace, and Enter
  // becomes a line break, which gives "go on\n".
  await userEvent.keyboard('go onn{Backspace}{Enter}');
  await run('pane-1');
  await userEvent.keyboard('here');
  await expect.element(page.getByLabelText('Text of a')).toHaveValue('here');
  // Going to another pane of the same session keeps nothing yet, since the person may still come
  // back to the one that loads. Only leaving the session hands the words over.
  expect(kept).toEqual([]);
  await show('other');
  // `splice(0)` empties the list as it reads it, so that the next expectation sees only what was
  // kept since.
  expect(kept.splice(0)).toEqual([['s', 'go on\n']]);
  await run('new-work-session');
  await userEvent.keyboard('first words');
  await show('s');
  expect(kept.splice(0)).toEqual([[null, 'first words']]);
  await run('pane-2');
  await userEvent.keyboard('more');
  // The page cannot really go during a test, so the event is sent by hand. Only "more" may be kept
  // now, because "go on\n" was handed over before and must not come twice.
  window.dispatchEvent(new Event('pagehide'));
  expect(kept).toEqual([['s', 'more']]);
});

test('the rest of what a pane was taking when its session was left goes on there', async () => {
  const keepWords = vi.fn();
  // The component needs its handler before the window is open, but `show` is known only
  // afterwards. So the handler calls this variable, which is filled in later.
  let leave = () => {};
  const onKeyDown = (event: KeyboardEvent) => {
    if (event.key !== 'Enter') return;
    // Without this the Enter would also put a line break into the field. Here it only makes the
    // session go away while the pane is still taking its keys.
    event.preventDefault();
    leave();
  };
  const { component, arrive } = createLatePane(({ keyboardRef }) => (
    <textarea ref={keyboardRef} aria-label="Late" onKeyDown={onKeyDown} />
  ));
  const { show } = await openOwnPaneWindow(component, {}, { keepWords });
  leave = () => void show('other');
  await openByMenu();
  await userEvent.keyboard('go{Enter}on');
  arrive();
  const place: unknown = expect.objectContaining({ workSessionId: 's' });
  // "go" is already in the field and the Enter has been heard there, so just "on" is left over. It
  // must be handed over once, for session s and not for the one that has come to the front.
  await vi.waitFor(() => expect(keepWords.mock.calls).toEqual([[place, 'on', true]]));
});

// The last column is how many times Enter may be heard in the field. With an empty draft the
// person knows all that is sent. With "old draft" in it they would send text that they had not
// seen, so the words arrive and the Enter does not.
test.each([
  ['goes with them', '', 1],
  ['sends no draft that was not seen', 'old draft', 0],
])('the Enter of words that were typed before their session showed %s', async (_, draft, times) => {
  const sent = vi.fn();
  const { show } = await openOwnPaneWindow(({ keyboardRef }) => (
    <textarea
      ref={keyboardRef}
      role="textbox"
      aria-label="Message"
      defaultValue={draft}
      onKeyDown={({ key }) => key === 'Enter' && sent()}
    />
  ));
  await openByMenu();
  const message = page.getByLabelText('Message');
  await expect.element(message).toHaveFocus();
  // The pane's id is made while the test runs, so it is read from the slot around the field while
  // that is still in the page.
  const slot = message.element().closest<HTMLElement>('[data-pane-slot]')!;
  await show('other');
  await expect.element(page.getByLabelText('Text of x')).toHaveFocus();
  // The keyboard is taken along before the session is shown, so "go on" and Enter are typed while
  // the field of x is still in front.
  takeKeyboardAlong('s', slot.dataset['paneSlot']!);
  await userEvent.keyboard('go on{Enter}');
  await show('s');
  // Only a part is compared, since in the second case the old draft stands in the field as well.
  await expect.element(message).toHaveValue(expect.stringContaining('go on'));
  // A count of 0 would be right at once, even if an Enter were still on its way. Three frames give
  // a wrong one the time to arrive.
  for (let frame = 0; frame < 3; frame++) await new Promise(requestAnimationFrame);
  expect(sent).toHaveBeenCalledTimes(times);
});

test('what is typed for a pane that still loads waits for it', async () => {
  const { component, arrive } = createLatePane();
  await openOwnPaneWindow(component);
  await openByMenu();
  await userEvent.keyboard('earlyy{Backspace} words{Enter}and more');
  arrive();
  await expect.element(page.getByLabelText('Late')).toHaveValue('early words\nand more');
  await expect.element(page.getByLabelText('Late')).toHaveFocus();
});

// 200 ms after the first Enter, the second is dropped and the field hears only the letter. After
// 600 ms it is a key of its own and comes before the letter.
test.each([
  ['right after the one that opens a pane is the rest of a double press', 200, ['a']],
  ['a moment after the one that opens a pane counts there', 600, ['Enter', 'a']],
])('an Enter %s', async (_, later, keys) => {
  await openOwnPaneWindow(() => null);
  let tell = (_paneId: string) => {};
  const row = document.body.appendChild(document.createElement('div'));
  row.tabIndex = 0;
  const open = () => giveKeyboard(new Promise<string>((resolve) => (tell = resolve)));
  // Only the first Enter opens a pane. If the second were heard here too, it would ask for another
  // pane and replace `tell`.
  row.addEventListener('keydown', open, { once: true });
  row.focus();
  let now = performance.now();
  // An event keeps the time at which it was first asked for its stamp. Without this map a key that
  // is held would seem to grow younger as soon as `now` moves on, and the distance between the two
  // presses would be lost.
  const times = new WeakMap<Event, number>();
  const time = vi.spyOn(Event.prototype, 'timeStamp', 'get').mockImplementation(function (this: Event) {
    if (!times.has(this)) times.set(this, now);
    return times.get(this)!;
  });
  onTestFinished(() => {
    time.mockRestore();
    row.remove();
  });
  await userEvent.keyboard('{Enter}');
  // The distance comes from this number alone. How long the test really takes between the presses
  // plays no part.
  now += later;
  await userEvent.keyboard('{Enter}');
  const heard: string[] = [];
  const text = page.getByLabelText('Text of a');
  // The listener is there before the pane is told, so it also hears the keys that were held and
  // are now handed on.
  text.element().addEventListener('keydown', (event) => heard.push((event as unknown as KeyboardEvent).key));
  await userEvent.keyboard('a');
  tell('a');
  // The value is the same in both cases: an Enter that counts is heard as a key, but leaves no
  // line break in front of the letter.
  await expect.element(text).toHaveValue('a');
  expect(heard).toEqual(keys);
});

// The first stamp, 1, lies far before the press that opened the pane, and the second is exactly
// that of the press. Neither may make the letters count as older than the wish and be dropped.
test.each([
  ['that the shell has kept for a window that opens', () => 1],
  ['that come at the same moment as the press before them', (pressedAt: number) => pressedAt],
])('letters %s are there', async (_, timeOf) => {
  const { component, arrive } = createLatePane();
  await openOwnPaneWindow(component);
  let pressedAt = 0;
  const notePress = ({ timeStamp }: Event) => void (pressedAt = timeStamp);
  // Listens to presses and keys alike, as opening the menu may end with either. The last one
  // before the letters gives the time.
  for (const type of ['pointerdown', 'keydown']) window.addEventListener(type, notePress, true);
  onTestFinished(() => {
    for (const type of ['pointerdown', 'keydown']) window.removeEventListener(type, notePress, true);
  });
  await openByMenu();
  // The time is worked out once, after the menu has been used, and every event then has the same
  // stamp until it is restored.
  const time = vi.spyOn(Event.prototype, 'timeStamp', 'get').mockReturnValue(timeOf(pressedAt));
  onTestFinished(() => time.mockRestore());
  await userEvent.keyboard('kept');
  time.mockRestore();
  arrive();
  await expect.element(page.getByLabelText('Late')).toHaveValue('kept');
});

test('Delete, too, is for the pane to come, and takes nothing from the text that is left', async () => {
  await openOwnPaneWindow(() => null);
  const text = page.getByLabelText('Text of a');
  await userEvent.keyboard('kept');
  // The pointer may lie over the page of the pane. Then letters wait until it is known that they are not for that.
  await expect.element(text).toHaveValue('kept');
  // The caret goes to the beginning, so that a Delete which is wrongly let through at once would
  // take the k from "kept" and be seen.
  (text.element() as HTMLTextAreaElement).setSelectionRange(0, 0);
  let tell = (_paneId: string) => {};
  giveKeyboard(new Promise<string>((resolve) => (tell = resolve)));
  // The field that is left and the pane to come are the same one here. Nothing may change until
  // the pane is told. Then w goes in before "kept" and Delete takes the k, which leaves "wept".
  await userEvent.keyboard('w{Delete}');
  await expect.element(text).toHaveValue('kept');
  tell('a');
  await expect.element(text).toHaveValue('wept');
});

test('what is typed for a pane to come is for no text in which earlier letters are still being put in', async () => {
  await openOwnPaneWindow(() => null);
  const text = page.getByLabelText('Text of a');
  // The next letter waits until it is known that it is not for that page.
  const pointerOver = new PointerEvent('pointerover', { bubbles: true });
  page.getByTitle('Frame of a').element().dispatchEvent(pointerOver);
  const frames = vi.spyOn(window, 'requestAnimationFrame');
  const held: FrameRequestCallback[] = [];
  let tell = (_paneId: string) => {};
  // Runs as soon as "o" is in the text. From there on frames are collected and not run, so the
  // work on the earlier letter stays unfinished while the new pane is asked for.
  const ask = () => {
    frames.mockImplementation((run) => held.push(run));
    giveKeyboard(new Promise<string>((resolve) => (tell = resolve)));
  };
  text.element().addEventListener('input', ask, { once: true });
  await userEvent.keyboard('o');
  await expect.element(text).toHaveValue('o');
  await userEvent.keyboard('n');
  // The real function comes back first, so that frames which the held callbacks ask for do run.
  frames.mockRestore();
  for (const run of held) run(performance.now());
  // An "n" that went to the old text would need a moment to show, and the value "o" is right from
  // the start. So the test waits before it looks.
  for (let frame = 0; frame < 3; frame++) await new Promise(requestAnimationFrame);
  await expect.element(text).toHaveValue('o');
  tell('a');
  await expect.element(text).toHaveValue('on');
});

// Both rows press the same physical key, with the code KeyV, and differ only in the letter on it.
// A check by letter would miss the paste on the second keyboard.
test.each([
  ['an American', 'v'],
  ['a Russian', 'м'],
])('what is pasted on %s keyboard for a pane that still loads stands between the words around it', async (_, key) => {
  const { component, arrive } = createLatePane();
  await openOwnPaneWindow(component);
  // Cutting fills the clipboard and leaves no text behind in the field.
  await userEvent.keyboard('two{Control>}ax{/Control}');
  await openByMenu();
  // The tests that run beside this one have the same clipboard.
  const pasted = new Promise<string>((resolve) => {
    const tell = ({ clipboardData }: ClipboardEvent) => resolve(clipboardData?.getData('text/plain') ?? '');
    window.addEventListener('paste', tell, { capture: true, once: true });
  });
  // The paste comes between two pieces of typing, so keys and pasted text have to be held in one
  // order. Two separate queues would put the text before or after all the words.
  await userEvent.keyboard('one ');
  const chord = { key, code: 'KeyV', windowsVirtualKeyCode: 86, modifiers: 2 };
  // The key event alone would not paste. `commands` tells the browser to carry out the editing
  // command that belongs to the chord.
  await cdp().send('Input.dispatchKeyEvent', { type: 'rawKeyDown', ...chord, commands: ['paste'] });
  await cdp().send('Input.dispatchKeyEvent', { type: 'keyUp', ...chord });
  await userEvent.keyboard(' three');
  arrive();
  await expect.element(page.getByLabelText('Late')).toHaveValue(`one ${await pasted} three`);
});

test('what is completed, saved, sent or run in a pane that still loads happens there, after the words before it', async () => {
  const done: string[] = [];
  const { component, arrive } = createLatePane(({ keyboardRef }) => {
    const onKeyDown = ({ key, ctrlKey, currentTarget }: KeyboardEvent<HTMLTextAreaElement>) => {
      // Notes what stood in the field when the key was heard, which shows whether the words before
      // it were already in.
      if (ctrlKey || key === 'Tab') done.push(`${key}: ${currentTarget.value}`);
    };
    return <textarea ref={keyboardRef} aria-label="Late" onKeyDown={onKeyDown} />;
  });
  await openOwnPaneWindow(component);
  await openByMenu();
  await userEvent.keyboard('on{Tab}e{Control>}{Enter}{/Control} two{Control>}s{/Control}!');
  arrive();
  await expect.element(page.getByLabelText('Late')).toHaveValue('one two!');
  // Tab finds "on", then e makes it "one" for Ctrl+Enter, and " two" makes it "one two" for
  // Ctrl+S. The press of Control itself has `ctrlKey` set as well, so it would be listed if it
  // were handed on to the field.
  expect(done).toEqual(['Tab: on', 'Enter: one', 's: one two']);
});

test('Ctrl+Q reaches the window while a pane loads, unless it would cost the words for that pane', async () => {
  const { component, arrive } = createLatePane();
  await openOwnPaneWindow(component);
  await openByMenu();
  let heard = 0;
  // Counts only a key that the person pressed and that nobody has held back. A copy made by a
  // script has `isTrusted` false. The global type is named in full because `KeyboardEvent` is
  // React's here.
  const hear = ({ key, isTrusted, defaultPrevented }: globalThis.KeyboardEvent) => {
    if (key === 'q' && isTrusted && !defaultPrevented) heard++;
  };
  window.addEventListener('keydown', hear);
  onTestFinished(() => window.removeEventListener('keydown', hear));
  await userEvent.keyboard('{Control>}q{/Control}');
  expect(heard).toBe(1);
  // Now words are waiting, and quitting would lose them. The count stays at 1, and the words still
  // reach the pane without a q.
  await userEvent.keyboard('words{Control>}q{/Control}');
  expect(heard).toBe(1);
  arrive();
  await expect.element(page.getByLabelText('Late')).toHaveValue('words');
});

test('what is typed for a pane waits for it however long it loads', async () => {
  const now = performance.now.bind(performance);
  let later = 0;
  // Only `performance.now` is moved. The stamps of the events stay real, so the keys look older
  // with each step.
  const clock = vi.spyOn(performance, 'now').mockImplementation(() => now() + later);
  onTestFinished(() => clock.mockRestore());
  const { component, arrive } = createLatePane();
  await openOwnPaneWindow(component);
  await openByMenu();
  await userEvent.keyboard('early ');
  later += 9000;
  await userEvent.keyboard('words');
  later += 9000;
  await userEvent.keyboard('!');
  // By now the first words seem to have waited 78 seconds, from 9, 9 and 60. The frames after this
  // let whatever looks at the clock see that before the pane arrives.
  later += 60_000;
  for (let frame = 0; frame < 3; frame++) await new Promise(requestAnimationFrame);
  arrive();
  await expect.element(page.getByLabelText('Late')).toHaveValue('early words!');
});

test('whoever clicks into a pane that still loads writes there, also before the menu has faded', async () => {
  const { component, arrive } = createLatePane();
  await openOwnPaneWindow(component);
  // Stretches the closing of the menu to half a second, so that it is still in the page during the
  // click and the first letters. A menu that is closing could otherwise take them for its own
  // list.
  const style = document.createElement('style');
  style.textContent =
    '[data-slot="dropdown-menu-content"][data-closed] { animation: none; transition: opacity 0.5s; opacity: 0 }';
  document.head.append(style);
  onTestFinished(() => style.remove());
  await openByMenu();
  // In `onDeed` a press of the pointer marks the current wish as left. The words must reach the
  // pane all the same, because the press was on that very pane.
  await userEvent.click(document.querySelector('[data-qa-id="pane-loading"]')!);
  await userEvent.keyboard('early words');
  arrive();
  await expect.element(page.getByLabelText('Late')).toHaveValue('early words');
  await expect.element(page.getByLabelText('Late')).toHaveFocus();
});

test('whoever clicks into a framed page while a pane still loads writes there', async () => {
  const { component, arrive } = createLatePane();
  await openOwnPaneWindow(component);
  const frame = document.createElement('iframe');
  Object.assign(frame, { title: 'Page', srcdoc: '<input>', style: 'position: fixed; right: 0; bottom: 0; z-index: 9' });
  document.body.append(frame);
  onTestFinished(() => frame.remove());
  await openByMenu();
  // Waits until the closing menu has given the keyboard to the panel. If that came after the
  // click, it would take the keyboard out of the frame again.
  await vi.waitFor(() => expect(document.activeElement?.matches('[role="tabpanel"]')).toBe(true));
  const field = page.frameLocator(page.getByTitle('Page')).getByRole('textbox');
  await field.click();
  // Where the keyboard has gone after a click into a frame is known only a moment later, so the
  // typing waits for two frames.
  await new Promise(requestAnimationFrame);
  await new Promise(requestAnimationFrame);
  await userEvent.keyboard('words');
  arrive();
  // The pane must be there before the field is checked, since it is its arrival that could pull
  // the keyboard or the words away.
  await expect.element(page.getByLabelText('Late')).toBeVisible();
  await expect.element(field).toHaveValue('words');
});

/** A pane whose field sends its words with Enter, and gets the keyboard as the test says. */
function createLatePrompt(handOver: (field: HTMLTextAreaElement, keyboardRef: PaneProps['keyboardRef']) => void) {
  const sent: string[] = [];
  const send = (event: KeyboardEvent<HTMLTextAreaElement>) => {
    if (event.key !== 'Enter') return;
    // Keeps the line break out of the field, so that `sent` and the value hold the words alone.
    event.preventDefault();
    sent.push(event.currentTarget.value);
  };
  function Prompt({ keyboardRef }: PaneProps) {
    const field = useRef<HTMLTextAreaElement>(null);
    // The callback decides when the field gets focus and when `keyboardRef` hears of it. The tests
    // below pull these two moments apart.
    useEffect(() => handOver(field.current!, keyboardRef), [keyboardRef]);
    return <textarea ref={field} aria-label="Prompt" onKeyDown={send} />;
  }
  return { ...createLatePane(Prompt), sent };
}

/** One that has the keyboard, but gets no frame for its first words until the test goes on. */
function createHeldPrompt() {
  const frames = vi.spyOn(window, 'requestAnimationFrame');
  const held: FrameRequestCallback[] = [];
  const prompt = createLatePrompt((field, keyboardRef) => {
    const focus = () => {
      // Frames are held back before the field gets focus, so that one asked for during the focus
      // is caught as well.
      frames.mockImplementation((run) => held.push(run));
      field.focus();
    };
    // `keyboardRef` gets an object with its own `focus` and not the field, which lets the test act
    // at the very moment when the pane is given the keyboard.
    keyboardRef({ focus });
  });
  const goOn = () => {
    // Restored before the held callbacks run, else the frames that they ask for would be collected
    // and not run.
    frames.mockRestore();
    for (const run of held) run(performance.now());
  };
  return { ...prompt, goOn };
}

test('an Enter that comes while the first words are put in sends them', async () => {
  const { component, arrive, sent, goOn } = createHeldPrompt();
  await openOwnPaneWindow(component);
  await openByMenu();
  await userEvent.keyboard('go on');
  arrive();
  await expect.element(page.getByLabelText('Prompt')).toHaveFocus();
  // The field has the keyboard but is still empty. An Enter let through now would send an empty
  // text, so it has to wait behind "go on".
  await userEvent.keyboard('{Enter}');
  goOn();
  await vi.waitFor(() => expect(sent).toEqual(['go on']));
});

test('whoever leaves while the first words are put in finds them there, and none of them elsewhere', async () => {
  const { component, arrive, goOn } = createHeldPrompt();
  const { run } = await openOwnPaneWindow(component);
  const elsewhere = document.body.appendChild(document.createElement('input'));
  onTestFinished(() => elsewhere.remove());
  await openByMenu();
  await userEvent.keyboard('go on');
  arrive();
  await expect.element(page.getByLabelText('Prompt')).toHaveFocus();
  // This only tells the window that the person has gone elsewhere. A press made by script does not
  // move the keyboard, so the next line does that.
  elsewhere.dispatchEvent(new PointerEvent('pointerdown', { bubbles: true }));
  elsewhere.focus();
  // The words go on being put in while another field has the keyboard, which is when they could
  // land in the wrong one.
  goOn();
  await run('pane-1');
  await run('pane-2');
  await expect.element(page.getByLabelText('Prompt')).toHaveValue('go on');
  expect(elsewhere.value).toBe('');
});

test('whoever comes back before the first words are put in writes on behind them', async () => {
  const { component, arrive, goOn } = createHeldPrompt();
  const { run } = await openOwnPaneWindow(component);
  await openByMenu();
  await userEvent.keyboard('go on');
  arrive();
  await expect.element(page.getByLabelText('Prompt')).toHaveFocus();
  // The wish is left while its words are still held. Coming back must join "!" to them, and not
  // begin anew or put it in front.
  document.body.dispatchEvent(new PointerEvent('pointerdown', { bubbles: true }));
  await run('pane-2');
  await userEvent.keyboard('!');
  goOn();
  await expect.element(page.getByLabelText('Prompt')).toHaveValue('go on!');
});

test('an Enter that comes when a prompt has the keyboard, but not yet the first words, sends them', async () => {
  let takeWords = () => {};
  const { component, arrive, sent } = createLatePrompt((field, keyboardRef) => {
    field.focus();
    // The field focuses itself, but hands over its ref only when the test says so. In between,
    // keys would go straight into a field that lacks its first words.
    takeWords = () => keyboardRef(field);
  });
  await openOwnPaneWindow(component);
  await openByMenu();
  await userEvent.keyboard('go on');
  // A menu that closes just then would take the keyboard from a field that has it by itself.
  await expect.element(page.getByRole('tabpanel', { name: 'Pane' })).toHaveFocus();
  arrive();
  await expect.element(page.getByLabelText('Prompt')).toHaveFocus();
  await userEvent.keyboard('{Enter}');
  takeWords();
  await vi.waitFor(() => expect(sent).toEqual(['go on']));
});

test('what is typed for a pane that still loads is not lost when it is asked for again, or left for a moment', async () => {
  const { component, arrive } = createLatePane();
  const { openByCommand, run } = await openOwnPaneWindow(component);
  // Not awaited, as the typing has to begin while the pane is still on its way.
  void openByCommand();
  await userEvent.keyboard('one ');
  // Asking again for the same pane must go on with the words that are held. A fresh wish without
  // them would leave only "two three".
  void openByCommand();
  await userEvent.keyboard('two ');
  await run('pane-1');
  await userEvent.keyboard('here');
  await expect.element(page.getByLabelText('Text of a')).toHaveValue('here');
  await run('pane-2');
  await userEvent.keyboard('three');
  arrive();
  await expect.element(page.getByLabelText('Late')).toHaveValue('one two three');
});

test('whoever comes back to the window writes on where they were, and an accent costs no word', async () => {
  const { component, arrive } = createLatePane();
  await openOwnPaneWindow(component);
  const field = document.createElement('input');
  document.body.append(field);
  await userEvent.click(field);
  await userEvent.keyboard('abc{Alt}');
  // No window really changes. The event alone makes the keyboard code look for where the person
  // was, and the caret has to stay behind "abc".
  window.dispatchEvent(new Event('focus'));
  await userEvent.keyboard('def');
  expect(field.value).toBe('abcdef');
  field.remove();

  await openByMenu();
  // The arrow neither drops the waiting words nor moves the caret in the pane. If it were carried
  // out there, the e would land before the f and make "caef".
  await userEvent.keyboard('caf{ArrowLeft}');
  window.dispatchEvent(new Event('focus'));
  await userEvent.keyboard('e');
  arrive();
  await expect.element(page.getByLabelText('Late')).toHaveValue('cafe');
});

test('words that have waited long for a pane stand there when it comes, and are not sent', async () => {
  const { component, arrive, sent } = createLatePrompt((field, keyboardRef) => keyboardRef(field));
  const { run } = await openOwnPaneWindow(component);
  const now = performance.now.bind(performance);
  // The clock runs a minute behind while the words are typed. Once it is restored they seem to
  // have waited a minute, without the test having to.
  const clock = vi.spyOn(performance, 'now').mockImplementation(() => now() - 60_000);
  await openByMenu();
  await userEvent.keyboard('go on{Enter}');
  clock.mockRestore();
  await run('pane-1');
  arrive();
  await run('pane-2');
  // After so long the Enter is only text: it ends as a line break in the field, and `sent` stays
  // empty.
  await expect.element(page.getByLabelText('Prompt')).toHaveValue('go on\n');
  expect(sent).toEqual([]);
});

test('words for a pane that takes long to be made come with it, and are not sent, unless the person writes elsewhere', async () => {
  await openOwnPaneWindow(() => null);
  const field = page.getByLabelText('Text of a');
  const elsewhere = document.body.appendChild(document.createElement('input'));
  const now = performance.now.bind(performance);
  let later = 0;
  const clock = vi.spyOn(performance, 'now').mockImplementation(() => now() + later);
  onTestFinished(() => {
    clock.mockRestore();
    elsewhere.remove();
  });
  const onKeyDown = vi.fn();
  field.element().addEventListener('keydown', (event) => onKeyDown((event as unknown as KeyboardEvent).key));
  // Asks for a pane, types, lets a minute seem to pass, and answers with the function that makes
  // the pane come. The clock is set back first, so that each call begins with a fresh wait.
  const waitLong = async (words: string) => {
    later = 0;
    let tell = (_paneId: string) => {};
    giveKeyboard(new Promise<string>((resolve) => (tell = resolve)));
    await userEvent.keyboard(words);
    later = 60_000;
    for (let frame = 0; frame < 3; frame++) await new Promise(requestAnimationFrame);
    return () => tell('a');
  };
  // The pane comes between "he" and "re". Since the person already writes elsewhere, it may
  // neither take the keyboard nor put "go " into any field yet.
  const comeTooLate = await waitLong('go ');
  await userEvent.click(elsewhere);
  await userEvent.keyboard('he');
  comeTooLate();
  await userEvent.keyboard('re');
  expect(elsewhere.value).toBe('here');
  await expect.element(field).toHaveValue('');

  const come = await waitLong('on{Enter}');
  come();
  // "go " was not lost in the first round. It comes with the next words for the same pane, and
  // "on" follows it. The Enter has waited too long, and is neither heard as a key nor left as a
  // line break.
  await expect.element(field).toHaveValue('go on');
  expect(onKeyDown).not.toHaveBeenCalledWith('Enter');
});
