import {
  type PaneKindImplementation,
  paneKindPoint,
  type PaneProps,
  sessionsWindowObject,
  workSessionStarterPoint,
  type WorkSessionStarterProps,
} from '@vorn/plugin-work-sessions/contracts';
import { Button } from '@vorn/ui';
import { type ComponentType, type KeyboardEvent, lazy, useEffect, useRef, useState } from 'react';
import { expect, onTestFinished, test, vi } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { render } from 'vitest-browser-react';
import { openSessionWindow } from '../../testing/openSessionWindow';
import { sessionPanes } from '../../testing/sessionPanes';
import { giveKeyboard } from './giveKeyboard';
import { takeKeyboardAlong, takeKeyboardToNewSession } from './takeKeyboardAlong';

const KIND = 'vorn.trial/own';

/** A session with one pane, where panes of another kind can be opened, beside another session. */
async function open(
  component: ComponentType<PaneProps>,
  metadata: { keepAlive?: boolean } = {},
  implementation: Pick<PaneKindImplementation, 'keepWords'> = {},
) {
  await page.viewport(1224, 760);
  const opened = await openSessionWindow({ sessions: { s: sessionPanes(['a']), other: sessionPanes(['x']) } });
  const { extensions, domainObjects } = opened.kernel.sdkFor('vorn.trial');
  extensions.add(
    paneKindPoint,
    { id: 'own', title: 'Own', ...metadata },
    { component, icon: () => null, ...implementation },
  );
  await render(opened.view);
  await opened.show('s');
  await expect.element(page.getByLabelText('Text of a')).toHaveFocus();
  return { ...opened, openByCommand: () => domainObjects.get(sessionsWindowObject)!.methods.openPane({ kind: KIND }) };
}

async function openByMenu() {
  await page.getByRole('button', { name: 'Add tab', exact: true }).click();
  await page.getByRole('menuitem', { name: 'Own' }).click();
}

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
          currentTarget.contentWindow?.addEventListener('keydown', hear);
          currentTarget.className = 'hears';
        }}
      />
    ),
  ],
])('a %s hears the first key, however its pane was reached', async (_name, component) => {
  const { run, openByCommand } = await open(component);
  const ways: [string, () => unknown][] = [
    ['m', openByMenu],
    ['t', () => run('pane-2')],
    ['c', openByCommand],
  ];
  for (const [key, reach] of ways) {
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

/** A pane whose code comes when the test says so. */
function createLatePane(
  Late: ComponentType<PaneProps> = ({ keyboardRef }) => <textarea ref={keyboardRef} aria-label="Late" />,
) {
  let arrive = () => {};
  const whenLoaded = new Promise<{ default: typeof Late }>((resolve) => (arrive = () => resolve({ default: Late })));
  return { component: lazy(() => whenLoaded), arrive };
}

test('who goes on to another session before a pane is there types nothing into that pane', async () => {
  const { component, arrive } = createLatePane();
  const { show } = await open(component);
  await openByMenu();
  // That session shows in a moment.
  takeKeyboardAlong('other', 'x');
  await userEvent.keyboard('first');
  arrive();
  await expect.element(page.getByLabelText('Late')).toBeVisible();
  await userEvent.keyboard(' words');
  await show('other');
  await expect.element(page.getByLabelText('Text of x')).toHaveValue('first words');
});

test('who goes on to a new session before a pane is there types nothing into that pane', async () => {
  const { component, arrive } = createLatePane();
  const { run, kernel } = await open(component);
  const starter = ({ keyboardRef }: WorkSessionStarterProps) => <textarea ref={keyboardRef} aria-label="Prompt" />;
  kernel.sdkFor('vorn.trial').extensions.add(workSessionStarterPoint, { id: 'starter', title: 'Prompt' }, starter);
  await openByMenu();
  // That page shows in a moment.
  takeKeyboardToNewSession();
  await userEvent.keyboard('first');
  arrive();
  await expect.element(page.getByLabelText('Late')).toBeVisible();
  await userEvent.keyboard(' words');
  await run('new-work-session');
  await expect.element(page.getByLabelText('Prompt')).toHaveValue('first words');
});

test('what is typed for a pane that is still being made is not for the new session that the person goes on to', async () => {
  const { run, kernel } = await open(() => null);
  const starter = ({ keyboardRef }: WorkSessionStarterProps) => <textarea ref={keyboardRef} aria-label="Prompt" />;
  kernel.sdkFor('vorn.trial').extensions.add(workSessionStarterPoint, { id: 'starter', title: 'Prompt' }, starter);
  giveKeyboard(new Promise(() => {}));
  await userEvent.keyboard('for the pane');
  await run('new-work-session');
  await userEvent.keyboard('first words');
  await expect.element(page.getByLabelText('Prompt')).toHaveValue('first words');
});

test('what was typed for a pane that was not there is kept by its kind when its session is left, or the page goes', async () => {
  const kept: [string | null, string][] = [];
  const keepWords: PaneKindImplementation['keepWords'] = ({ workSessionId }, words) =>
    kept.push([workSessionId, words]);
  const { show, run, kernel } = await open(createLatePane().component, {}, { keepWords });
  const { component: starter } = createLatePane();
  kernel
    .sdkFor('vorn.trial')
    .extensions.add(workSessionStarterPoint, { id: 'starter', title: 'Prompt', paneKind: KIND }, starter as never);
  await openByMenu();
  await userEvent.keyboard('go onn{Backspace}{Enter}');
  await run('pane-1');
  await userEvent.keyboard('here');
  expect(kept).toEqual([]);
  await show('other');
  expect(kept.splice(0)).toEqual([['s', 'go on\n']]);
  await run('new-work-session');
  await userEvent.keyboard('first words');
  await show('s');
  expect(kept.splice(0)).toEqual([[null, 'first words']]);
  await run('pane-2');
  await userEvent.keyboard('more');
  window.dispatchEvent(new Event('pagehide'));
  expect(kept).toEqual([['s', 'more']]);
});

test('what is typed for a pane that still loads waits for it', async () => {
  const { component, arrive } = createLatePane();
  await open(component);
  await openByMenu();
  await userEvent.keyboard('earlyy{Backspace} words{Enter}and more');
  arrive();
  await expect.element(page.getByLabelText('Late')).toHaveValue('early words\nand more');
  await expect.element(page.getByLabelText('Late')).toHaveFocus();
});

test('what is pasted for a pane that still loads stands between the words around it', async () => {
  const { component, arrive } = createLatePane();
  await open(component);
  await userEvent.keyboard('two{Control>}ax{/Control}');
  await openByMenu();
  // The tests that run beside this one have the same clipboard.
  const pasted = new Promise<string>((resolve) => {
    const tell = ({ clipboardData }: ClipboardEvent) => resolve(clipboardData?.getData('text/plain') ?? '');
    window.addEventListener('paste', tell, { capture: true, once: true });
  });
  await userEvent.keyboard('one {Control>}v{/Control} three');
  arrive();
  await expect.element(page.getByLabelText('Late')).toHaveValue(`one ${await pasted} three`);
});

test('what is saved, sent or run in a pane that still loads happens there, after the words before it', async () => {
  const done: string[] = [];
  const { component, arrive } = createLatePane(({ keyboardRef }) => {
    const onKeyDown = ({ key, ctrlKey, currentTarget }: KeyboardEvent<HTMLTextAreaElement>) => {
      if (ctrlKey) done.push(`${key}: ${currentTarget.value}`);
    };
    return <textarea ref={keyboardRef} aria-label="Late" onKeyDown={onKeyDown} />;
  });
  await open(component);
  await openByMenu();
  await userEvent.keyboard('one{Control>}{Enter}{/Control} two{Control>}s{/Control}!');
  arrive();
  await expect.element(page.getByLabelText('Late')).toHaveValue('one two!');
  expect(done).toEqual(['Enter: one', 's: one two']);
});

test('what is typed for a pane waits for it however long it loads', async () => {
  const now = performance.now.bind(performance);
  let later = 0;
  const clock = vi.spyOn(performance, 'now').mockImplementation(() => now() + later);
  onTestFinished(() => clock.mockRestore());
  const { component, arrive } = createLatePane();
  await open(component);
  await openByMenu();
  await userEvent.keyboard('early ');
  later += 9000;
  await userEvent.keyboard('words');
  later += 9000;
  await userEvent.keyboard('!');
  later += 60_000;
  for (let frame = 0; frame < 3; frame++) await new Promise(requestAnimationFrame);
  arrive();
  await expect.element(page.getByLabelText('Late')).toHaveValue('early words!');
});

test('whoever clicks into a pane that still loads writes there, also before the menu has faded', async () => {
  const { component, arrive } = createLatePane();
  await open(component);
  const style = document.createElement('style');
  style.textContent =
    '[data-slot="dropdown-menu-content"][data-closed] { animation: none; transition: opacity 0.5s; opacity: 0 }';
  document.head.append(style);
  onTestFinished(() => style.remove());
  await openByMenu();
  await userEvent.click(document.querySelector('[data-qa-id="pane-loading"]')!);
  await userEvent.keyboard('early words');
  arrive();
  await expect.element(page.getByLabelText('Late')).toHaveValue('early words');
  await expect.element(page.getByLabelText('Late')).toHaveFocus();
});

test('an Enter that comes while the first words are put in sends them', async () => {
  const frames = vi.spyOn(window, 'requestAnimationFrame');
  const held: FrameRequestCallback[] = [];
  const sent: string[] = [];
  function Prompt({ keyboardRef }: PaneProps) {
    const field = useRef<HTMLTextAreaElement>(null);
    useEffect(() => {
      const focus = () => {
        frames.mockImplementation((run) => held.push(run));
        field.current?.focus();
      };
      keyboardRef({ focus });
    }, [keyboardRef]);
    const send = (event: KeyboardEvent<HTMLTextAreaElement>) => {
      if (event.key !== 'Enter') return;
      event.preventDefault();
      sent.push(event.currentTarget.value);
    };
    return <textarea ref={field} aria-label="Prompt" onKeyDown={send} />;
  }
  const { component, arrive } = createLatePane(Prompt);
  await open(component);
  await openByMenu();
  await userEvent.keyboard('go on');
  arrive();
  await expect.element(page.getByLabelText('Prompt')).toHaveFocus();
  await userEvent.keyboard('{Enter}');
  frames.mockRestore();
  for (const run of held) run(performance.now());
  await vi.waitFor(() => expect(sent).toEqual(['go on']));
});

test('an Enter that comes when a prompt has the keyboard, but not yet the first words, sends them', async () => {
  const sent: string[] = [];
  let handOver = () => {};
  function Prompt({ keyboardRef }: PaneProps) {
    const field = useRef<HTMLTextAreaElement>(null);
    useEffect(() => {
      field.current?.focus();
      handOver = () => keyboardRef(field.current);
    }, [keyboardRef]);
    const send = (event: KeyboardEvent<HTMLTextAreaElement>) => {
      if (event.key !== 'Enter') return;
      event.preventDefault();
      sent.push(event.currentTarget.value);
    };
    return <textarea ref={field} aria-label="Prompt" onKeyDown={send} />;
  }
  const { component, arrive } = createLatePane(Prompt);
  await open(component);
  await openByMenu();
  await userEvent.keyboard('go on');
  arrive();
  await expect.element(page.getByLabelText('Prompt')).toHaveFocus();
  await userEvent.keyboard('{Enter}');
  handOver();
  await vi.waitFor(() => expect(sent).toEqual(['go on']));
});

test('what is typed for a pane that still loads is not lost when it is asked for again, or left for a moment', async () => {
  const { component, arrive } = createLatePane();
  const { openByCommand, run } = await open(component);
  void openByCommand();
  await userEvent.keyboard('one ');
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

test('whoever writes elsewhere keeps the keyboard when a pane arrives or is opened by another process', async () => {
  const { component, arrive } = createLatePane();
  const { run, panes } = await open(component);
  await run('new-group-right');
  await page.getByRole('option', { name: 'Own' }).click();
  const text = page.getByLabelText('Text of a');
  await text.click();
  await userEvent.keyboard('one ');
  arrive();
  await expect.element(page.getByLabelText('Late')).toBeVisible();
  await userEvent.keyboard('two ');
  await panes.methods.open({ workSessionId: 's', kind: 'vorn.trial/notes', placement: 'group' });
  await expect.element(page.getByLabelText('Text of Notes')).toBeVisible();
  await userEvent.keyboard('three');
  await expect.element(text).toHaveValue('one two three');
});

test('what is typed while another process covers the pane is for that pane, and for no form of the new one', async () => {
  const { run, panes } = await open(({ keyboardRef }) => <input ref={keyboardRef} aria-label="Form" />);
  await userEvent.keyboard('one ');
  const clock = vi.spyOn(performance, 'now').mockReturnValue(performance.now());
  await panes.methods.open({ workSessionId: 's', kind: KIND });
  const form = page.getByLabelText('Form');
  await expect.element(form).toBeVisible();
  await userEvent.keyboard('two');
  clock.mockRestore();
  await expect.element(form).toHaveValue('');
  await run('pane-1');
  await expect.element(page.getByLabelText('Text of a')).toHaveValue('one two');
});

test('what is typed while another process covers a pane that stays alive is there when the person is back', async () => {
  const { panes } = await open(({ keyboardRef }) => <input ref={keyboardRef} aria-label="Kept" />, { keepAlive: true });
  await openByMenu();
  const kept = page.getByLabelText('Kept');
  await expect.element(kept).toHaveFocus();
  await userEvent.keyboard('one ');
  const clock = vi.spyOn(performance, 'now').mockReturnValue(performance.now());
  onTestFinished(() => clock.mockRestore());
  await panes.methods.activate({ workSessionId: 's', paneId: 'a' });
  await expect.element(page.getByLabelText('Text of a')).toBeVisible();
  await userEvent.keyboard('two');
  // Whoever sees the other pane may read there first.
  clock.mockReturnValue(performance.now() + 60_000);
  await page.getByRole('tab', { name: 'Pane' }).click();
  await expect.element(kept).toHaveValue('one two');
});

test('an editor in a root of its own keeps its writer, and gets what was typed before another process had opened it', async () => {
  function Editor({ keyboardRef }: PaneProps) {
    const place = useRef<HTMLDivElement>(null);
    useEffect(() => {
      const text = document.createElement('div');
      text.contentEditable = 'true';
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
  const { panes } = await open(Editor);
  const openBeside = (kind: string) => panes.methods.open({ workSessionId: 's', kind, placement: 'group' });
  const textOf = (index: number) => page.getByTestId('editor').nth(index).element().shadowRoot?.textContent;
  const isInEditor = () => expect.poll(() => document.activeElement?.shadowRoot).toBeTruthy();
  await openByMenu();
  await isInEditor();
  await userEvent.keyboard('one ');
  await openBeside('vorn.trial/notes');
  await expect.element(page.getByLabelText('Text of Notes')).toBeVisible();
  await userEvent.keyboard('two');
  expect(textOf(0)).toBe('one two');

  // Whoever writes in a pane has it in front: a click there is one for the button.
  await page.getByRole('button', { name: 'Open a file' }).click();
  // In a window that is just opening the page hears it, too.
  const heardByPage: globalThis.KeyboardEvent[] = [];
  addEventListener('keydown', (event) => void heardByPage.push(event));
  globalThis.takeTypedEarly = () => heardByPage.splice(0);
  await userEvent.keyboard('early');
  await openBeside(KIND);
  await expect.poll(() => textOf(1)).toBe('early');
  globalThis.takeTypedEarly = undefined;
  expect(textOf(0)).toBe('one two');
});

test('whoever sends a message writes the next one there, and whoever clicks on a link writes in what it opens', async () => {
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
            event.preventDefault();
            openLink();
          }}
        >
          Link
        </a>
      </>
    );
  }
  const { panes } = await open(Chat);
  await openByMenu();
  const message = page.getByLabelText('Message');
  await expect.element(message).toHaveFocus();
  await page.getByRole('button', { name: 'Send' }).click();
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
  await userEvent.keyboard('{Tab}{Tab}');
  await expect.element(page.getByRole('link', { name: 'Link' })).toHaveFocus();
  await userEvent.keyboard('{Enter}');
  await expect.element(notes).toHaveFocus();
});

test.each(['Words to read', 'More of them'])(
  'whoever clicks on "%s" beside a pane\'s field writes in it',
  async (words) => {
    const { run } = await open(({ keyboardRef }) => (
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
    await text.click();
    await page.getByText(words).click();
    await userEvent.keyboard('early words');
    await expect.element(beside).toHaveValue('early words');
    await expect.element(text).toHaveValue('');
  },
);

test.each(['goes', 'is disabled'])('whoever presses a button that %s writes on in its pane', async (what) => {
  function Pane({ keyboardRef }: PaneProps) {
    const [isPressed, setPressed] = useState(false);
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
  const { run } = await open(Pane);
  await run('new-group-right');
  await page.getByRole('option', { name: 'Own' }).click();
  await expect.element(page.getByLabelText('Beside')).toHaveFocus();
  await page.getByLabelText('Text of a').click();
  await page.getByRole('button', { name: 'Stop' }).click();
  await expect.element(page.getByLabelText('Beside')).toHaveFocus();
});

test('whoever clicks on a button that opens nothing writes on in its pane, and no word presses it again', async () => {
  const press = vi.fn();
  // As the buttons of a group do.
  const pressBySpace = (event: KeyboardEvent) => {
    if (event.key !== ' ') return;
    event.preventDefault();
    press();
  };
  await open(({ keyboardRef }) => (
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
  await userEvent.keyboard('thanks a lot{Enter}!');
  await expect.element(page.getByLabelText('Beside')).toHaveValue('thanks a lot\n!');
  expect(press).toHaveBeenCalledTimes(1);
});

test('what is typed on a button that is busy opening a pane is for that pane', async () => {
  let tell = (_paneId: string) => {};
  const opening = new Promise<string>((resolve) => (tell = resolve));
  function Pane() {
    const [isBusy, setBusy] = useState(false);
    const openOther = () => {
      setBusy(true);
      giveKeyboard(opening);
    };
    return (
      <Button disabled={isBusy} focusableWhenDisabled onClick={openOther}>
        Go on
      </Button>
    );
  }
  const { run } = await open(Pane);
  await run('new-group-right');
  await page.getByRole('option', { name: 'Own' }).click();
  await page.getByRole('button', { name: 'Go on' }).click();
  await userEvent.keyboard('first words');
  tell('a');
  await expect.element(page.getByLabelText('Text of a')).toHaveValue('first words');
});

test.each(['opens', 'fails to open'])('what is typed while a busy pane %s another one is kept', async (what) => {
  let end = () => {};
  const done = new Promise<void>((resolve) => (end = resolve));
  function Pane({ keyboardRef }: PaneProps) {
    const [isBusy, setBusy] = useState(false);
    const fork = async () => {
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
  const { panes } = await open(Pane);
  await openByMenu();
  await expect.element(page.getByLabelText('Source')).toHaveFocus();
  const frames: FrameRequestCallback[] = [];
  const nextFrame = vi.spyOn(window, 'requestAnimationFrame').mockImplementation((frame) => frames.push(frame));
  await page.getByRole('button', { name: 'Fork' }).click();
  await expect.poll(() => document.activeElement).toBe(document.body);
  // So quick that no frame comes before it.
  await userEvent.keyboard('one ');
  nextFrame.mockRestore();
  for (const frame of frames) requestAnimationFrame(frame);
  await new Promise(requestAnimationFrame);
  await new Promise(requestAnimationFrame);
  end();
  await userEvent.keyboard('two');
  await expect.element(page.getByLabelText(what === 'opens' ? 'Text of Notes' : 'Source')).toHaveValue('one two');
});

test('whoever comes back to the window writes on where they were, and an accent costs no word', async () => {
  const { component, arrive } = createLatePane();
  await open(component);
  const field = document.createElement('input');
  document.body.append(field);
  field.focus();
  await userEvent.keyboard('abc{Alt}');
  window.dispatchEvent(new Event('focus'));
  await userEvent.keyboard('def');
  expect(field.value).toBe('abcdef');
  field.remove();

  await openByMenu();
  await userEvent.keyboard('caf{ArrowLeft}');
  window.dispatchEvent(new Event('focus'));
  await userEvent.keyboard('e');
  arrive();
  await expect.element(page.getByLabelText('Late')).toHaveValue('cafe');
});

test('whoever clicks into a framed page of another pane writes there', async () => {
  const { run } = await open(({ keyboardRef }) => (
    <>
      <iframe title="Page" srcDoc="<input>" />
      <textarea ref={keyboardRef} aria-label="Beside" />
    </>
  ));
  await run('new-group-right');
  await page.getByRole('option', { name: 'Own' }).click();
  await expect.element(page.getByLabelText('Beside')).toHaveFocus();
  await page.getByLabelText('Text of a').click();
  await userEvent.keyboard('{ArrowRight}');
  const field = page.frameLocator(page.getByTitle('Page')).getByRole('textbox');
  await field.click();
  // The pane comes to the front a moment later.
  await new Promise((resolve) => setTimeout(resolve, 300));
  await userEvent.keyboard('words');
  await expect.element(field).toHaveValue('words');
});

test('whoever closes a pane writes in the next one, also while the main process is busy', async () => {
  await page.viewport(1224, 760);
  const { view, show, run, traffic } = await openSessionWindow({ sessions: { s: sessionPanes(['a', 'b']) } });
  await render(view);
  await show('s');
  await expect.element(page.getByLabelText('Text of a')).toHaveFocus();
  let answer = () => {};
  traffic.busyUntil = new Promise((resolve) => (answer = resolve));
  void run('close-pane');
  await vi.waitFor(() => expect(traffic.calls.map(({ method }) => method)).toContain('close'));
  await userEvent.keyboard('next');
  answer();
  await expect.element(page.getByLabelText('Text of b')).toHaveValue('next');
});

test('whoever opens another session writes there from the first letter on', async () => {
  const { view, show } = await openSessionWindow({ sessions: { s: sessionPanes(['a']), t: sessionPanes(['b']) } });
  await render(view);
  await show('s');
  const [text, other] = [page.getByLabelText('Text of a'), page.getByLabelText('Text of b')];
  await expect.element(text).toHaveFocus();
  await userEvent.keyboard('one');
  void show('t');
  await userEvent.keyboard('two');
  await expect.element(other).toHaveValue('two');
  void show('s');
  await userEvent.keyboard(' and three');
  await expect.element(text).toHaveValue('one and three');
  await expect.element(other).toHaveValue('two');
});

test('whoever leaves a pane that takes each key at once writes in the next one, also while the main process is busy', async () => {
  const taken: string[] = [];
  const take = (event: KeyboardEvent) => {
    event.preventDefault();
    taken.push(event.key);
  };
  const { run, traffic } = await open(({ keyboardRef }) => (
    <textarea ref={keyboardRef} aria-label="Web page" onKeyDown={take} />
  ));
  await openByMenu();
  await expect.element(page.getByLabelText('Web page')).toHaveFocus();
  let answer = () => {};
  traffic.busyUntil = new Promise((resolve) => (answer = resolve));
  void run('pane-1');
  await userEvent.keyboard('words');
  answer();
  await expect.element(page.getByLabelText('Text of a')).toHaveValue('words');
  expect(taken).toEqual([]);
});

test('whoever opens a session and at once goes on to another pane of it writes there', async () => {
  await page.viewport(1224, 760);
  const sessions = { s: sessionPanes(['a']), t: sessionPanes(['b', 'c']) };
  const { view, show, run, traffic } = await openSessionWindow({ sessions });
  await render(view);
  await show('s');
  await expect.element(page.getByLabelText('Text of a')).toHaveFocus();
  let answer = () => {};
  traffic.busyUntil = new Promise((resolve) => (answer = resolve));
  void show('t');
  void run('pane-2');
  await expect.element(page.getByLabelText('Text of b')).toBeVisible();
  await userEvent.keyboard('words');
  answer();
  await expect.element(page.getByLabelText('Text of c')).toHaveValue('words');
});

test('whoever finds a session that takes a while to show writes there, not in the one that they leave', async () => {
  let finish = (_restored: boolean) => {};
  const making = new Promise<boolean>((resolve) => (finish = resolve));
  const { view, show, run } = await openSessionWindow({
    sessions: { one: sessionPanes(['a']), two: sessionPanes(['b']) },
    restoreCopy: async (id) => id === 'two' && making,
  });
  await render(view);
  await show('one');
  await expect.element(page.getByLabelText('Text of a')).toHaveFocus();
  await run('search-work-sessions');
  await expect.element(page.getByRole('combobox')).toHaveFocus();
  await userEvent.keyboard('two{Enter}');
  await vi.waitFor(() => expect(document.querySelector('[role="dialog"]')).toBeNull());
  await userEvent.keyboard('words');
  finish(true);
  await expect.element(page.getByLabelText('Text of b')).toHaveValue('words');
});

test('whoever asks for a new session writes its first words at once', async () => {
  let choose = () => {};
  const whenChosen = new Promise<void>((resolve) => (choose = resolve));
  const { view, show, run, kernel } = await openSessionWindow({
    sessions: { s: sessionPanes(['a']) },
    workspaceOf: { s: 'w' },
    whenChosen,
  });
  const starter = ({ keyboardRef }: WorkSessionStarterProps) => <textarea ref={keyboardRef} aria-label="Prompt" />;
  kernel.sdkFor('vorn.trial').extensions.add(workSessionStarterPoint, { id: 'starter', title: 'Prompt' }, starter);
  await render(view);
  await show('s');
  await expect.element(page.getByLabelText('Text of a')).toHaveFocus();
  void run('new-work-session');
  await userEvent.keyboard('first words');
  await expect.element(page.getByLabelText('Prompt')).toHaveValue('first words');
  choose();

  await page.getByRole('heading').click();
  await userEvent.keyboard('!');
  await expect.element(page.getByLabelText('Prompt')).toHaveValue('first words!');
});

test('a session that comes over the New Session page has the keyboard, also right after the prompt had it', async () => {
  const panes = sessionPanes(['a']);
  const { view, show, kernel } = await openSessionWindow({
    sessions: { s: { ...panes, panes: panes.panes.map((pane) => ({ ...pane, kind: KIND })) } },
  });
  const starter = ({ keyboardRef }: WorkSessionStarterProps) => (
    <textarea ref={keyboardRef} aria-label="Prompt" onFocus={() => void show('s')} />
  );
  const { extensions } = kernel.sdkFor('vorn.trial');
  extensions.add(workSessionStarterPoint, { id: 'starter', title: 'Prompt' }, starter);
  const Slow = ({ keyboardRef }: PaneProps) => {
    const [isDrawn, setDrawn] = useState(false);
    useEffect(() => void setTimeout(setDrawn, 300, true), []);
    return <input ref={keyboardRef} aria-label="Slow" data-awaited={isDrawn ? undefined : 'drawing'} />;
  };
  extensions.add(paneKindPoint, { id: 'own', title: 'Own' }, { component: Slow, icon: () => null });
  await render(view);
  await expect.element(page.getByLabelText('Slow')).toHaveFocus();
});

/** The page on which a session begins, and what was written before it was there. */
async function openWithFirstWords() {
  const { kernel, view } = await openSessionWindow({ sessions: {} });
  const starter = ({ keyboardRef }: WorkSessionStarterProps) => <textarea ref={keyboardRef} aria-label="Prompt" />;
  kernel.sdkFor('vorn.trial').extensions.add(workSessionStarterPoint, { id: 'starter', title: 'Prompt' }, starter);
  await render(view);
  const prompt = page.getByLabelText('Prompt');
  await expect.element(prompt).toHaveFocus();
  globalThis.takeFirstWords = () => {
    globalThis.takeFirstWords = undefined;
    return { before: 'first words', selected: '', after: '' };
  };
  return prompt;
}

test('what was written in the first picture of the window stands in the prompt, and the keys after it follow', async () => {
  const prompt = await openWithFirstWords();
  const keys = [new KeyboardEvent('keydown', { key: 'Enter' }), new KeyboardEvent('keydown', { key: '!' })];
  globalThis.takeTypedEarly = () => keys.splice(0);
  // Whoever has pressed a button meanwhile has not written for nothing.
  (prompt.element() as HTMLElement).blur();
  dispatchEvent(new Event('firstframeend'));
  await expect.element(prompt).toHaveValue('first words\n!');
  globalThis.takeTypedEarly = undefined;
});

test('a chord from before the interface runs after the first words, and what was typed next goes where it leads', async () => {
  const prompt = await openWithFirstWords();
  const search = document.createElement('input');
  document.body.append(search);
  const done: string[] = [];
  const onChord = (event: Event) => {
    done.push((event as CustomEvent<string>).detail);
    search.focus();
  };
  addEventListener('desktopshellchord', onChord);
  const field = prompt.element() as HTMLTextAreaElement;
  field.addEventListener('keydown', ({ key }) => void done.push(`${key}: ${field.value}`));
  const keys = [
    { key: 'Enter', ctrlKey: true },
    { key: 'k', code: 'KeyK', ctrlKey: true },
    { key: 'k', code: 'KeyK', ctrlKey: true, repeat: true },
    { key: 'a' },
  ].map((key) => new KeyboardEvent('keydown', key));
  globalThis.takeTypedEarly = () => keys.splice(0);
  dispatchEvent(new Event('firstframeend'));
  await expect.element(search).toHaveValue('a');
  await expect.element(prompt).toHaveValue('first words');
  expect(done).toEqual(['Enter: first words', 'Ctrl+KeyK']);
  removeEventListener('desktopshellchord', onChord);
  search.remove();
  globalThis.takeTypedEarly = undefined;
});

test('a chord from before the interface is forgotten by who clicks before it could run', async () => {
  const { view, show } = await openSessionWindow({ sessions: { s: sessionPanes(['a']) } });
  await render(view);
  const chords: unknown[] = [];
  const onChord = (event: Event) => void chords.push((event as CustomEvent).detail);
  addEventListener('desktopshellchord', onChord);
  const keys = [new KeyboardEvent('keydown', { key: 'w', code: 'KeyW', ctrlKey: true })];
  globalThis.takeTypedEarly = () => keys.splice(0);
  giveKeyboard('not there yet');
  await userEvent.click(document.body);
  await show('s');
  await expect.element(page.getByLabelText('Text of a')).toHaveFocus();
  await userEvent.keyboard('words');
  await expect.element(page.getByLabelText('Text of a')).toHaveValue('words');
  expect(chords).toEqual([]);
  removeEventListener('desktopshellchord', onChord);
  globalThis.takeTypedEarly = undefined;
});

test('what was written in the first picture comes once a menu has closed that was opened meanwhile', async () => {
  const prompt = await openWithFirstWords();
  const menu = document.createElement('div');
  menu.innerHTML = '<input data-slot="popover-content" data-open>';
  document.body.append(menu);
  menu.querySelector('input')?.focus();
  dispatchEvent(new Event('firstframeend'));
  await userEvent.keyboard('{Escape}');
  menu.remove();
  (prompt.element() as HTMLElement).focus();
  await expect.element(prompt).toHaveValue('first words');
});

test('letters pressed before the page heard of a command are for the pane that it opens', async () => {
  await open(createLatePane().component);
  const text = page.getByLabelText('Text of a');
  (text.element() as HTMLElement).blur();
  let tellPane = (_paneId: string) => {};
  // The page was busy: what it hears now is younger than the letters that it hears next.
  const command = new Event('command');
  Object.defineProperty(command, 'timeStamp', { value: performance.now() + 60_000 });
  const onCommand = () => giveKeyboard(new Promise((resolve) => (tellPane = resolve)));
  document.addEventListener('command', onCommand, { once: true });
  document.dispatchEvent(command);
  await userEvent.keyboard('early');
  tellPane('a');
  await expect.element(text).toHaveValue('early');
});

/** A dialog with a field that has the keyboard. */
function openDialog() {
  const dialog = document.createElement('div');
  dialog.dataset['slot'] = 'dialog-content';
  dialog.dataset['open'] = '';
  const field = dialog.appendChild(document.createElement('input'));
  document.body.append(dialog);
  field.focus();
  const close = () => {
    delete dialog.dataset['open'];
    dialog.dataset['closed'] = '';
  };
  return { dialog, field, close };
}

test('letters pressed before the page could tell of a choice in the palette are for the pane that it opens', async () => {
  await open(createLatePane().component);
  const { dialog, field, close } = openDialog();
  let tellPane = (_paneId: string) => {};
  field.addEventListener('keydown', ({ key, timeStamp }) => {
    if (key !== 'Enter') return;
    // The page was busy: when it tells of the choice, the letters have long been pressed.
    const choice = new Event('choice');
    Object.defineProperty(choice, 'timeStamp', { value: timeStamp + 60_000 });
    field.dispatchEvent(choice);
  });
  field.addEventListener('choice', () => {
    close();
    giveKeyboard(new Promise((resolve) => (tellPane = resolve)));
  });
  await userEvent.keyboard('{Enter}early');
  dialog.remove();
  tellPane('a');
  await expect.element(page.getByLabelText('Text of a')).toHaveValue('early');
  expect(field.value).toBe('');
});

test('what is typed while a dialog closes is written where the keyboard was before', async () => {
  await open(createLatePane().component);
  const { dialog, field, close } = openDialog();
  close();
  await userEvent.keyboard('no letter ');
  dialog.remove();
  const text = page.getByLabelText('Text of a');
  (text.element() as HTMLElement).focus();
  await userEvent.keyboard('is lost');
  await expect.element(text).toHaveValue('no letter is lost');
  expect(field.value).toBe('');
});

test('a letter that was typed while a menu of a dialog closed is for no pane behind the dialog', async () => {
  const { run } = await open(createLatePane().component);
  const settings = openDialog();
  const menu = openDialog();
  menu.close();
  await userEvent.keyboard('lost');
  menu.dialog.remove();
  settings.dialog.tabIndex = -1;
  settings.dialog.focus();
  for (let frames = 0; frames < 5; frames++) await new Promise(requestAnimationFrame);
  settings.dialog.remove();
  await run('pane-1');
  await userEvent.keyboard('kept');
  await expect.element(page.getByLabelText('Text of a')).toHaveValue('kept');
});
