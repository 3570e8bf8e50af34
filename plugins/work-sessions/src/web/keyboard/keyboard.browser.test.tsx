/*
 * Checks who has the keyboard when panes open, load late, cover one another or close, and where
 * the keys typed in between end up. Each test opens a window with a text pane a and a pane
 * component of its own, which hands over its place through `keyboardRef`. Panes are reached as a
 * person does, by menu, command or click, or through `panes.methods`, which stands for another
 * process. Where a pause matters the clock is frozen or moved ahead, and where a key must beat the
 * next frame, animation frames are held back.
 */
import type { PaneProps } from '@vorn/plugin-work-sessions/contracts';
import { Button, focusedPlace, nextFrame } from '@vorn/ui';
import { KEY_HEARD } from '@vorn/ui/frame-keys';
import { FRAME_KEY } from '@vorn/ui/typing';
import { type ComponentType, type KeyboardEvent, useEffect, useRef, useState } from 'react';
import { expect, onTestFinished, test, vi } from 'vitest';
import { createPortal } from 'react-dom';
import { page, userEvent } from 'vitest/browser';
import { render } from 'vitest-browser-react';
import { createLatePane, openByMenu, openOwnPaneWindow, OWN_KIND } from '../../testing/openOwnPaneWindow';
import { giveKeyboard } from './giveKeyboard';

/**
 * Shared by several tests, so each empties it right before the keys it wants to count.
 */
const heard: string[] = [];
const hear = ({ key }: { key: string }) => void heard.push(key);

test.each<[string, ComponentType<PaneProps>]>([
  ['canvas', ({ keyboardRef }) => <canvas ref={keyboardRef} tabIndex={0} onKeyDown={hear} />],
  [
    'framed page',
    ({ keyboardRef }) => (
      <iframe
        ref={keyboardRef}
        title="Page"
        srcDoc="A page"
        onLoad={({ currentTarget }) => {
          // Keys pressed inside a frame do not reach the page around it, so the listener sits on
          // the frame's own window. The class is set after it and marks the frame as ready.
          currentTarget.contentWindow?.addEventListener('keydown', hear);
          currentTarget.className = 'hears';
        }}
      />
    ),
  ],
])('a %s hears the first key, however its pane was reached', async (_name, component) => {
  const { run, openByCommand } = await openOwnPaneWindow(component);
  // Each way has a key of its own, so one left over from the way before would show up in the list.
  const ways: [string, () => unknown][] = [
    ['m', openByMenu],
    ['t', () => run('pane-2')],
    ['c', openByCommand],
  ];
  for (const [key, reach] of ways) {
    // Every round starts with the keyboard in pane a, otherwise the second and third way would
    // find it where it should go.
    await run('pane-1');
    await expect.element(page.getByLabelText('Text of a')).toHaveFocus();
    heard.length = 0;
    await reach();
    // A key that comes before the frame's page does would have nobody to hear it.
    await vi.waitFor(() => expect(document.activeElement?.matches('canvas, .hears')).toBe(true));
    await userEvent.keyboard(key);
    await vi.waitFor(() => expect(heard).toEqual([key]));
  }
});

test('whoever writes elsewhere keeps the keyboard when a pane arrives or is opened by another process', async () => {
  // The pane opens at once but hands over its place only when `arrive` is called, which leaves
  // time to write elsewhere.
  const { component, arrive } = createLatePane();
  const { run, panes } = await openOwnPaneWindow(component);
  await run('new-group-right');
  await page.getByRole('option', { name: 'Own' }).click();
  const text = page.getByLabelText('Text of a');
  await text.click();
  await userEvent.keyboard('one ');
  arrive();
  await expect.element(page.getByLabelText('Late')).toBeVisible();
  // Ctrl alone begins a command, but not one that ends so much later.
  await userEvent.keyboard('two {Control}');
  // Twenty seconds on, the press of Ctrl is too old to count as the cause of the pane that opens
  // next.
  const clock = vi.spyOn(performance, 'now').mockReturnValue(performance.now() + 20_000);
  await panes.methods.open({ workSessionId: 's', kind: 'vorn.trial/notes', placement: 'group' });
  await expect.element(page.getByLabelText('Text of Notes')).toBeVisible();
  await userEvent.keyboard('three');
  clock.mockRestore();
  // All three parts stand in one field, so neither the late pane nor the one opened beside it took
  // the keyboard.
  await expect.element(text).toHaveValue('one two three');
});

test('words that are selected in another pane than the one with the keyboard stay so, and what is typed then is for its field', async () => {
  const { panes } = await openOwnPaneWindow(({ keyboardRef }) => (
    <div tabIndex={-1} data-beside-field>
      {/* What a drag over the words does. */}
      <p onMouseUp={({ currentTarget }) => getSelection()?.selectAllChildren(currentTarget)}>Yes.</p>
      <input ref={keyboardRef} aria-label="Message" />
    </div>
  ));
  await panes.methods.open({ workSessionId: 's', kind: OWN_KIND, placement: 'group' });
  await page.getByLabelText('Text of a').click();
  await page.getByText('Yes.').click();
  await expect.poll(() => page.getByRole('tab', { name: 'Pane' }).element().ariaSelected).toBe('true');
  // Gives the window a few frames in which it could move the keyboard, since that is what would
  // undo the selection.
  for (let frame = 0; frame < 5; frame++) await nextFrame();
  expect(getSelection()?.toString().trim()).toBe('Yes.');
  // The first letter ends the sparing of the selection: from then on the words go to the pane's
  // field.
  await userEvent.keyboard('No');
  await expect.element(page.getByLabelText('Message')).toHaveValue('No');
});

test('what is typed while another process covers the pane is for that pane, and for no form of the new one', async () => {
  const { run, panes } = await openOwnPaneWindow(({ keyboardRef }) => <input ref={keyboardRef} aria-label="Form" />);
  await userEvent.keyboard('one ');
  // With the clock standing still the writer has not paused, however long the pane takes to open.
  const clock = vi.spyOn(performance, 'now').mockReturnValue(performance.now());
  // Without a placement the new pane comes in front of a in the same group, and a is covered while
  // somebody writes in it.
  await panes.methods.open({ workSessionId: 's', kind: OWN_KIND });
  const form = page.getByLabelText('Form');
  await expect.element(form).toBeVisible();
  await userEvent.keyboard('two');
  clock.mockRestore();
  await expect.element(form).toHaveValue('');
  // The second word was kept for pane a all the while, and is put in once the person goes back
  // there.
  await run('pane-1');
  await expect.element(page.getByLabelText('Text of a')).toHaveValue('one two');
});

/** As a file's editor stands. */
function FieldInOwnRoot({ keyboardRef }: PaneProps) {
  const place = useRef<HTMLDivElement>(null);
  useEffect(() => {
    // An element takes only one shadow root, and attaching a second throws. The effect can run
    // again on the same element, so root and field are looked up before they are made.
    const root = place.current!.shadowRoot ?? place.current!.attachShadow({ mode: 'open' });
    const field = root.querySelector('input') ?? root.appendChild(document.createElement('input'));
    field.ariaLabel = 'Kept';
    keyboardRef(field);
    // Withdraws the place when the pane goes, so that no keyboard is given to a field that is no
    // longer there.
    return () => keyboardRef(null);
  }, [keyboardRef]);
  return <div ref={place} />;
}

test.each<[string, ComponentType<PaneProps>]>([
  ['a field', ({ keyboardRef }) => <input ref={keyboardRef} aria-label="Kept" />],
  ['an editor in a root of its own', FieldInOwnRoot],
])('what is typed in %s while another process covers it is there when the person is back', async (_name, component) => {
  const { panes } = await openOwnPaneWindow(component, { keepAlive: true });
  await openByMenu();
  const kept = page.getByLabelText('Kept');
  // For a field in a shadow root `document.activeElement` names only the host, so the test asks
  // for the place inside it.
  await expect.poll(() => focusedPlace()?.ariaLabel).toBe('Kept');
  await userEvent.keyboard('one ');
  const clock = vi.spyOn(performance, 'now').mockReturnValue(performance.now());
  // Restored at the end of the test even if an expectation fails, since a frozen clock would
  // disturb the tests after it.
  onTestFinished(() => clock.mockRestore());
  await panes.methods.activate({ workSessionId: 's', paneId: 'a' });
  await expect.element(page.getByLabelText('Text of a')).toBeVisible();
  await userEvent.keyboard('two');
  // Whoever sees the other pane may read there first.
  clock.mockReturnValue(performance.now() + 60_000);
  // The click comes a minute later by the clock, so the words typed while the field was covered
  // must outlast a long pause.
  await page.getByRole('tab', { name: 'Pane' }).click();
  await expect.element(kept).toHaveValue('one two');
});

/** As a terminal stands, whose page tells what it hears. */
const FramedPane = ({ keyboardRef }: PaneProps) => (
  <iframe
    ref={keyboardRef}
    title="Page"
    srcDoc="A page"
    onLoad={({ currentTarget: frame }) => {
      // Passes each key on as an event of the frame element. It bubbles, so the window learns that
      // somebody types without hearing the frame's page.
      const tell = ({ key }: globalThis.KeyboardEvent) =>
        frame.dispatchEvent(new globalThis.KeyboardEvent(FRAME_KEY, { key, bubbles: true }));
      frame.contentWindow?.addEventListener('keydown', tell);
      frame.className = 'hears';
    }}
  />
);

test.each<[string, string, ComponentType<PaneProps>, 'activate' | 'close']>([
  ['another pane covers', 'framed page', FramedPane, 'activate'],
  ['the end of its program closes', 'framed page', FramedPane, 'close'],
  ['another process closes', 'field', ({ keyboardRef }) => <input ref={keyboardRef} aria-label="Own" />, 'close'],
])('while %s the %s in which somebody writes, the next pane waits for a pause', async (_how, _what, component, end) => {
  const { panes } = await openOwnPaneWindow(component, { keepAlive: true });
  const text = page.getByLabelText('Text of a');
  await openByMenu();
  await vi.waitFor(() => expect(document.activeElement?.matches('input, .hears')).toBe(true));
  await userEvent.keyboard('one');
  // Read while the pane is still the active one, because after closing it the active id is
  // another.
  const paneId = panes.getState().byWorkSession['s']!.activePaneId!;
  const clock = vi.spyOn(performance, 'now').mockReturnValue(performance.now());
  onTestFinished(() => clock.mockRestore());
  // The two methods take opposite ids: activating names the pane that is to cover, a, and closing
  // names the pane that is to go.
  await panes.methods[end]({ workSessionId: 's', paneId: end === 'close' ? paneId : 'a' });
  await expect.element(text).toBeVisible();
  // A step, letters, Enter and a chord all come without a pause on the frozen clock. None of them
  // may move the keyboard into the pane now seen.
  await userEvent.keyboard('{Tab}two{Enter}{Control>}c{/Control}');
  await expect.element(text).not.toHaveFocus();
  // Five seconds without a key count as a pause, and only then does the pane in front get the
  // keyboard.
  clock.mockReturnValue(performance.now() + 5000);
  await expect.element(text).toHaveFocus();
  await userEvent.keyboard('three');
  // The word two is missing on purpose: it was meant for the pane that was covered or closed, not
  // for this one.
  await expect.element(text).toHaveValue('three');
});

test.each([
  ['Enter', 'exit{Enter}'],
  ['one letter', 'q'],
  ['one letter after a line', 'read{Enter}q'],
  ['Enter, which is heard late', 'exit', { key: 'Enter' }],
])(
  'who ends the program of a framed page with %s writes in the next pane at once',
  async (_key, typed, late?: { key: string }) => {
    const { panes } = await openOwnPaneWindow(FramedPane);
    await openByMenu();
    await vi.waitFor(() => expect(document.activeElement?.matches('.hears')).toBe(true));
    await userEvent.keyboard(typed);
    // On the frozen clock no pause can explain the focus that follows. It has to come from how the
    // typing ended.
    const clock = vi.spyOn(performance, 'now').mockReturnValue(performance.now());
    onTestFinished(() => clock.mockRestore());
    await panes.methods.close({ workSessionId: 's', paneId: panes.getState().byWorkSession['s']!.activePaneId! });
    await expect.element(page.getByLabelText('Text of a')).toBeVisible();
    // Here the Enter is told only after the pane has closed, as a message to the window, and has
    // to count all the same.
    if (late) dispatchEvent(new MessageEvent('message', { data: { type: KEY_HEARD, key: late } }));
    await expect.element(page.getByLabelText('Text of a')).toHaveFocus();
  },
);

test('an editor in a root of its own keeps its writer, and gets what was typed before another process had opened it', async () => {
  function Editor({ keyboardRef }: PaneProps) {
    const place = useRef<HTMLDivElement>(null);
    useEffect(() => {
      const text = document.createElement('div');
      text.contentEditable = 'true';
      // The text is written by hand: the browser's own change is stopped and the letters are
      // appended. The order of the text is thus the order in which keys arrived, wherever the
      // caret is.
      text.addEventListener('beforeinput', (event) => {
        event.preventDefault();
        text.textContent += event.data ?? '';
      });
      const root = place.current!.shadowRoot ?? place.current!.attachShadow({ mode: 'open' });
      root.replaceChildren(text);
      keyboardRef(text);
      return () => keyboardRef(null);
    }, [keyboardRef]);
    return (
      <>
        <button>Open a file</button>
        <div ref={place} data-testid="editor" />
      </>
    );
  }
  const { panes } = await openOwnPaneWindow(Editor);
  const openBeside = (kind: string) => panes.methods.open({ workSessionId: 's', kind, placement: 'group' });
  const textOf = (index: number) => page.getByTestId('editor').nth(index).element().shadowRoot?.textContent;
  // While the editor has the keyboard the active element is its host, the one element here with a
  // shadow root.
  const isInEditor = () => expect.poll(() => document.activeElement?.shadowRoot).toBeTruthy();
  await openByMenu();
  await isInEditor();
  await userEvent.keyboard('one ');
  // Nobody in this window asked for the pane, so the writer keeps the editor although another pane
  // appears beside it.
  await openBeside('vorn.trial/notes');
  await expect.element(page.getByLabelText('Text of Notes')).toBeVisible();
  await userEvent.keyboard('two');
  expect(textOf(0)).toBe('one two');

  // Whoever writes in a pane has it in front: a click there is one for the button. So soon after it the button may still
  // open something, and the words are for that.
  const clock = vi.spyOn(performance, 'now').mockReturnValue(performance.now());
  onTestFinished(() => clock.mockRestore());
  await page.getByRole('button', { name: 'Open a file' }).click();
  // In a window that is just opening the page hears it, too.
  const heardByPage: globalThis.KeyboardEvent[] = [];
  // The same keys can now reach the window in two ways, as events and through `takeTypedEarly`.
  addEventListener('keydown', (event) => void heardByPage.push(event));
  globalThis.takeTypedEarly = () => heardByPage.splice(0);
  await userEvent.keyboard('early');
  await openBeside(OWN_KIND);
  // Exactly one early in the second editor shows that no letter was lost and none was put in
  // twice.
  await expect.poll(() => textOf(1)).toBe('early');
  globalThis.takeTypedEarly = undefined;
  expect(textOf(0)).toBe('one two');
});

test('whoever sends a message writes the next one there, and whoever clicks on a link writes in what it opens', async () => {
  // Replaced further down, once the id of the pane that the link should lead to is known.
  let openLink = () => {};
  function Chat({ keyboardRef }: PaneProps) {
    const field = useRef<HTMLTextAreaElement>(null);
    useEffect(() => keyboardRef(field.current), [keyboardRef]);
    return (
      <>
        <textarea ref={field} aria-label="Message" />
        <button onClick={() => field.current?.focus()}>Send</button>
        <a
          href="#page"
          onClick={(event) => {
            // Keeps the browser from following the link, so that only the pane opens.
            event.preventDefault();
            openLink();
          }}
        >
          Link
        </a>
      </>
    );
  }
  const { panes } = await openOwnPaneWindow(Chat);
  await openByMenu();
  const message = page.getByLabelText('Message');
  await expect.element(message).toHaveFocus();
  await page.getByRole('button', { name: 'Send' }).click();
  // Opened right after a click on Send. That button has put the keyboard back into the field
  // itself, so the new pane is not what the click was for.
  const opened = await panes.methods.open({ workSessionId: 's', kind: 'vorn.trial/notes', placement: 'group' });
  const notes = page.getByLabelText('Text of Notes');
  await expect.element(notes).toBeVisible();
  await userEvent.keyboard('next');
  await expect.element(message).toHaveValue('next');

  openLink = () => void panes.methods.activate({ workSessionId: 's', paneId: opened.id });
  await notes.click();
  await page.getByRole('link', { name: 'Link' }).click();
  await expect.element(notes).toHaveFocus();
  await message.click();
  // Two steps lead from the field over Send to the link, so that the second half follows it by
  // Enter instead of a click.
  await userEvent.keyboard('{Tab}{Tab}');
  await expect.element(page.getByRole('link', { name: 'Link' })).toHaveFocus();
  await userEvent.keyboard('{Enter}');
  await expect.element(notes).toHaveFocus();
});

test.each(['Words to read', 'More of them'])(
  'whoever clicks on "%s" beside a pane\'s field writes in it',
  async (words) => {
    const { run } = await openOwnPaneWindow(({ keyboardRef }) => (
      <>
        <p>Words to read</p>
        <div data-beside-field tabIndex={-1}>
          More of them
        </div>
        <textarea ref={keyboardRef} aria-label="Beside" />
      </>
    ));
    await run('new-group-right');
    await page.getByRole('option', { name: 'Own' }).click();
    const [text, beside] = [page.getByLabelText('Text of a'), page.getByLabelText('Beside')];
    await expect.element(beside).toHaveFocus();
    // Takes the keyboard to the other pane first. Without this the field would still have it, and
    // the click below would prove nothing.
    await text.click();
    await page.getByText(words).click();
    // Typed directly after the click, without waiting for the focus, so letters that come too
    // early must be kept as well.
    await userEvent.keyboard('early words');
    await expect.element(beside).toHaveValue('early words');
    await expect.element(text).toHaveValue('');
  },
);

test.each(['Words to read', 'Show more', 'Commit', 'Fold the list beside all panes'])(
  "whoever clicks on %j beside a pane's field pastes into it",
  async (words) => {
    function Pane({ keyboardRef }: PaneProps) {
      const [isBusy, setBusy] = useState(false);
      return (
        <>
          <p>Words to read</p>
          <button>Show more</button>
          <Button disabled={isBusy} focusableWhenDisabled onClick={() => setBusy(true)}>
            Commit
          </Button>
          {createPortal(
            <button className="fixed inset-s-0 top-0">Fold the list beside all panes</button>,
            document.body,
          )}
          <textarea ref={keyboardRef} aria-label="Beside" />
        </>
      );
    }
    const { run } = await openOwnPaneWindow(Pane);
    await run('new-group-right');
    await page.getByRole('option', { name: 'Own' }).click();
    const field = page.getByLabelText('Beside');
    await expect.element(field).toHaveFocus();
    // Writes two, selects it and cuts it. The field is empty again, and the clipboard holds
    // something to paste.
    await userEvent.keyboard('two{Control>}ax{/Control}');
    // The tests that run beside this one have the same clipboard.
    const pasted = new Promise<string>((resolve) => {
      // Tells what the paste really carried. The expectation is built from that, so it holds even
      // if another test has changed the clipboard.
      const tell = ({ clipboardData }: ClipboardEvent) => resolve(clipboardData?.getData('text/plain') ?? '');
      window.addEventListener('paste', tell, { capture: true, once: true });
    });
    await page.getByText(words).click();
    // The chord follows the click at once and must already find the field. With two on the
    // clipboard it then reads 'two three'.
    await userEvent.keyboard('{Control>}v{/Control} three');
    await expect.element(field).toHaveValue(`${await pasted} three`);
  },
);

test('what is selected can be copied while the button that was pressed is busy', async () => {
  function Pane({ keyboardRef }: PaneProps) {
    const [isBusy, setBusy] = useState(false);
    return (
      <>
        <p>Words to read</p>
        <Button disabled={isBusy} focusableWhenDisabled onClick={() => setBusy(true)}>
          Commit
        </Button>
        <textarea ref={keyboardRef} aria-label="Beside" />
      </>
    );
  }
  const { run } = await openOwnPaneWindow(Pane);
  await run('new-group-right');
  await page.getByRole('option', { name: 'Own' }).click();
  await expect.element(page.getByLabelText('Beside')).toHaveFocus();
  // A triple click selects the whole paragraph, and the selection has to survive the press of the
  // button.
  await page.getByText('Words to read').tripleClick();
  await page.getByText('Commit').click();
  // Reads the selection at the moment of the copy event, since afterwards it may have changed.
  const copied = vi.fn(() => getSelection()?.toString().trim());
  window.addEventListener('copy', copied, { once: true });
  await userEvent.keyboard('{Control>}c{/Control}');
  await expect.poll(() => copied.mock.results).toMatchObject([{ value: 'Words to read' }]);
});

test.each(['goes', 'is disabled'])('whoever presses a button that %s writes on in its pane', async (what) => {
  function Pane({ keyboardRef }: PaneProps) {
    const [isPressed, setPressed] = useState(false);
    // After the press the button either leaves the page or stays there disabled. In both cases it
    // can no longer hold the keyboard.
    const stays = !isPressed || what === 'is disabled';
    return (
      <>
        <textarea ref={keyboardRef} aria-label="Beside" />
        {stays && (
          <button disabled={isPressed} onClick={() => setPressed(true)}>
            Stop
          </button>
        )}
      </>
    );
  }
  const { run } = await openOwnPaneWindow(Pane);
  await run('new-group-right');
  await page.getByRole('option', { name: 'Own' }).click();
  await expect.element(page.getByLabelText('Beside')).toHaveFocus();
  // The press has to come from another pane, so that the field gets the keyboard by the click and
  // did not just keep it.
  await page.getByLabelText('Text of a').click();
  await page.getByRole('button', { name: 'Stop' }).click();
  await expect.element(page.getByLabelText('Beside')).toHaveFocus();
});

test('whoever clicks on a button that opens nothing writes on in its pane, and no word presses it again', async () => {
  const press = vi.fn();
  // As the buttons of a group do.
  const pressBySpace = (event: KeyboardEvent) => {
    // Other keys are left to the browser, which presses a focused button on Enter by itself.
    if (event.key !== ' ') return;
    event.preventDefault();
    press();
  };
  await openOwnPaneWindow(({ keyboardRef }) => (
    <>
      <textarea ref={keyboardRef} aria-label="Beside" />
      <button onClick={press} onKeyDown={pressBySpace}>
        Copy
      </button>
    </>
  ));
  await openByMenu();
  await expect.element(page.getByLabelText('Beside')).toHaveFocus();
  await page.getByRole('button', { name: 'Copy' }).click();
  await userEvent.keyboard('thanks ');
  await page.getByRole('button', { name: 'Copy' }).click();
  // The first sentence tries the space and this one Enter, the two keys that would press a button
  // still holding the keyboard.
  await userEvent.keyboard('a lot{Enter}!');
  await expect.element(page.getByLabelText('Beside')).toHaveValue('thanks a lot\n!');
  // Two presses are the two clicks. A third would mean that a space or the Enter had reached the
  // button.
  expect(press).toHaveBeenCalledTimes(2);
});

test('where the last pane was closed, a sentence whose first space opens a chat stands there whole', async () => {
  const { run, openByCommand } = await openOwnPaneWindow(({ keyboardRef }) => (
    <textarea ref={keyboardRef} aria-label="Message" />
  ));
  await run('close-pane');
  await expect.element(page.getByText('Nothing open in this session')).toBeVisible();
  // The button takes the keyboard as soon as it is mounted, outside any pane. Letters do nothing
  // there, but the space presses it and runs the command.
  await render(<button ref={(chat) => chat?.focus()} onClick={openByCommand} />);
  // What the last press would open has come by then.
  const clock = vi.spyOn(performance, 'now').mockReturnValue(performance.now() + 1000);
  onTestFinished(() => clock.mockRestore());
  await userEvent.keyboard('Never push');
  // Never came before there was a pane and push while it opened. Both parts and the space between
  // them have to arrive, in that order.
  await expect.element(page.getByLabelText('Message')).toHaveValue('Never push');
});

test('what is typed while a pressed button is busy stands in its pane', async () => {
  function Pane({ keyboardRef }: PaneProps) {
    // Nothing sets this back, so the button stays busy for the rest of the test and the words
    // cannot wait for its end.
    const [isBusy, setBusy] = useState(false);
    return (
      <>
        <textarea ref={keyboardRef} aria-label="Beside" />
        <Button disabled={isBusy} focusableWhenDisabled onClick={() => setBusy(true)}>
          Commit
        </Button>
      </>
    );
  }
  await openOwnPaneWindow(Pane);
  await openByMenu();
  await page.getByRole('button', { name: 'Commit' }).click();
  await userEvent.keyboard('next words');
  await expect.element(page.getByLabelText('Beside')).toHaveValue('next words');
});

test('what is typed on a button that is busy opening a pane is for that pane', async () => {
  let tell = (_paneId: string) => {};
  // The test holds the resolver, and so decides when the pane's id becomes known.
  const opening = new Promise<string>((resolve) => (tell = resolve));
  function Pane() {
    const [isBusy, setBusy] = useState(false);
    const openOther = () => {
      setBusy(true);
      // Called with a promise, it begins a wish without a pane at once. The keys typed after the
      // click gather there until the id is told.
      giveKeyboard(opening);
    };
    return (
      <Button disabled={isBusy} focusableWhenDisabled onClick={openOther}>
        Go on
      </Button>
    );
  }
  const { run } = await openOwnPaneWindow(Pane);
  await run('new-group-right');
  await page.getByRole('option', { name: 'Own' }).click();
  await page.getByRole('button', { name: 'Go on' }).click();
  await userEvent.keyboard('first words');
  // Only now does the wish learn its pane, after all the words have been typed.
  tell('a');
  await expect.element(page.getByLabelText('Text of a')).toHaveValue('first words');
});

test.each(['opens', 'fails to open'])('what is typed while a busy pane %s another one is kept', async (what) => {
  let end = () => {};
  const done = new Promise<void>((resolve) => (end = resolve));
  function Pane({ keyboardRef }: PaneProps) {
    const [isBusy, setBusy] = useState(false);
    const fork = async () => {
      // Makes the whole pane inert, and its focused button with it, so the keyboard falls back to
      // the body while the work goes on.
      setBusy(true);
      await done;
      if (what === 'opens') await panes.methods.open({ workSessionId: 's', kind: 'vorn.trial/notes' });
      setBusy(false);
    };
    return (
      <div inert={isBusy}>
        <textarea ref={keyboardRef} aria-label="Source" />
        <button disabled={isBusy} onClick={fork}>
          Fork
        </button>
      </div>
    );
  }
  const { panes } = await openOwnPaneWindow(Pane);
  await openByMenu();
  await expect.element(page.getByLabelText('Source')).toHaveFocus();
  const frames: FrameRequestCallback[] = [];
  // Collects the callbacks instead of running them. The new length of the list serves as the
  // number that the caller expects back.
  const nextFrame = vi.spyOn(window, 'requestAnimationFrame').mockImplementation((frame) => frames.push(frame));
  await page.getByRole('button', { name: 'Fork' }).click();
  await expect.poll(() => document.activeElement).toBe(document.body);
  // So quick that no frame comes before it.
  await userEvent.keyboard('one ');
  nextFrame.mockRestore();
  // Hands the held callbacks to the real function in their old order, so nothing that waited for a
  // frame is lost.
  for (const frame of frames) requestAnimationFrame(frame);
  await new Promise(requestAnimationFrame);
  await new Promise(requestAnimationFrame);
  // Lets the fork go on between the two words: one was typed while the pane was busy, two comes as
  // it ends.
  end();
  await userEvent.keyboard('two');
  // If a pane opened, the whole text is for that one. If none did, it belongs to the field where
  // the person was before.
  await expect.element(page.getByLabelText(what === 'opens' ? 'Text of Notes' : 'Source')).toHaveValue('one two');
});

test('whoever clicks into a framed page of another pane writes there', async () => {
  const { run } = await openOwnPaneWindow(({ keyboardRef }) => (
    <>
      <iframe title="Page" srcDoc="<input>" />
      <textarea ref={keyboardRef} aria-label="Beside" />
    </>
  ));
  await run('new-group-right');
  await page.getByRole('option', { name: 'Own' }).click();
  await expect.element(page.getByLabelText('Beside')).toHaveFocus();
  // Puts the keyboard into pane a, so that the click into the frame has to bring the other pane to
  // the front.
  await page.getByLabelText('Text of a').click();
  await userEvent.keyboard('{ArrowRight}');
  const field = page.frameLocator(page.getByTitle('Page')).getByRole('textbox');
  await field.click();
  // The pane comes to the front a moment later.
  await new Promise((resolve) => setTimeout(resolve, 300));
  // When the pane comes to the front its own text field could take the keyboard, but the click was
  // for the field in the frame.
  await userEvent.keyboard('words');
  await expect.element(field).toHaveValue('words');
});

test('what is pasted while the letters around it wait for where a click leads stands between them', async () => {
  const { run } = await openOwnPaneWindow(({ keyboardRef }) => (
    <>
      <iframe title="Page" />
      <textarea ref={keyboardRef} aria-label="Beside" />
    </>
  ));
  await run('new-group-right');
  await page.getByRole('option', { name: 'Own' }).click();
  const field = page.getByLabelText('Beside');
  await expect.element(field).toHaveFocus();
  await userEvent.keyboard('two{Control>}ax{/Control}');
  // The tests that run beside this one have the same clipboard.
  const pasted = new Promise<string>((resolve) => {
    const tell = ({ clipboardData }: ClipboardEvent) => resolve(clipboardData?.getData('text/plain') ?? '');
    window.addEventListener('paste', tell, { capture: true, once: true });
  });
  const frames: FrameRequestCallback[] = [];
  // As long as no frame runs, the window cannot settle where the pointer leads, and the letters go
  // on waiting.
  const nextFrame = vi.spyOn(window, 'requestAnimationFrame').mockImplementation((frame) => frames.push(frame));
  page
    .getByTitle('Page')
    .element()
    .dispatchEvent(new PointerEvent('pointerover', { bubbles: true }));
  // A paste is no letter and comes as an event of its own. It has to join the waiting keys in its
  // place, not overtake them.
  await userEvent.keyboard('one {Control>}v{/Control} three');
  nextFrame.mockRestore();
  for (const frame of frames) requestAnimationFrame(frame);
  // With two on the clipboard this reads 'one two three'.
  await expect.element(field).toHaveValue(`one ${await pasted} three`);
});

test('no Enter runs what follows letters that a busy window heard before it knew of a click into a frame', async () => {
  const { run } = await openOwnPaneWindow(({ keyboardRef }) => (
    <>
      <iframe title="Page" />
      <textarea ref={keyboardRef} aria-label="Beside" onKeyDown={hear} />
    </>
  ));
  await run('new-group-right');
  await page.getByRole('option', { name: 'Own' }).click();
  await expect.element(page.getByLabelText('Beside')).toHaveFocus();
  heard.length = 0;
  await userEvent.keyboard('ls');
  // The pointer was there before them.
  const pointerOver = new PointerEvent('pointerover', { bubbles: true });
  // An event's time is read-only, so it is defined on this one object. Zero puts the pointer over
  // the frame before the letters already typed.
  Object.defineProperty(pointerOver, 'timeStamp', { value: 0 });
  page.getByTitle('Page').element().dispatchEvent(pointerOver);
  // However long the next keys take, the person has not paused yet.
  const time = vi.spyOn(Event.prototype, 'timeStamp', 'get').mockReturnValue(0);
  onTestFinished(() => time.mockRestore());
  await userEvent.keyboard('x{Enter}');
  // The letters arrive, and Enter is missing from the list: sent after half a line, it could run
  // something that nobody meant.
  await expect.poll(() => heard).toEqual(['l', 's', 'x']);
});
