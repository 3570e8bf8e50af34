/*
 * Checks that what is typed after opening a pane reaches that pane, and that whoever writes
 * elsewhere by then is left alone. openFinder shows a pane with several ways to open notes and
 * holds back the answer to that call. A test acts, types, and then calls answer, so that the first
 * letters come before the notes exist and the last ones after. The two tests at the end type while
 * no field has the keyboard and ask for the pane afterwards.
 */
import { type PaneProps, panesObject } from '@vorn/plugin-work-sessions/contracts';
import { useEffect, useRef } from 'react';
import { expect, onTestFinished, test, vi } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { openByMenu, openOwnPaneWindow } from '../../testing/openOwnPaneWindow';

/**
 * A pane of another plugin, with a field, a link and, in a root of its own, a row. They open notes, which take their time;
 * the link looks for them first. Beside them is room for a message.
 */
async function openFinder() {
  // Set once the pane is shown. The handlers look the variable up when they run, so they get the
  // later function.
  let openNotes = (): unknown => undefined;
  let find = () => {};
  const found = new Promise<void>((resolve) => (find = resolve));
  function Finder({ keyboardRef }: PaneProps) {
    const rows = useRef<HTMLDivElement>(null);
    useEffect(() => {
      const row = document.createElement('button');
      row.textContent = 'Row';
      row.addEventListener('click', () => openNotes());
      // A second attachShadow on the same element throws, so a root that is there is used again if
      // the effect runs twice.
      (rows.current!.shadowRoot ?? rows.current!.attachShadow({ mode: 'open' })).replaceChildren(row);
    }, []);
    return (
      <>
        <input ref={keyboardRef} aria-label="Search" onKeyDown={({ key }) => key === 'Enter' && openNotes()} />
        <textarea aria-label="Message" />
        <div ref={rows} />
        <a
          href="#notes"
          onClick={async (event) => {
            event.preventDefault();
            const link = event.currentTarget;
            link.ariaBusy = 'true';
            await found;
            openNotes();
            link.ariaBusy = null;
          }}
        >
          Link
        </a>
      </>
    );
  }
  const { kernel, traffic } = await openOwnPaneWindow(Finder);
  await openByMenu();
  await expect.element(page.getByLabelText('Search')).toHaveFocus();
  let answer = () => {};
  // Set after the finder itself has opened, so what waits is the call for the notes.
  traffic.busyUntil = new Promise((resolve) => (answer = resolve));
  openNotes = () =>
    kernel
      .sdkFor('vorn.trial')
      .domainObjects.get(panesObject)
      ?.methods.open({ workSessionId: 's', kind: 'vorn.trial/notes', placement: 'group' });
  return { answer, find, openNotes };
}

test.each(['a click on a row', 'a click on a link', 'Enter in a field'])(
  'what is typed after %s is for the pane that this opens, however long that takes',
  async (way) => {
    const { answer, find } = await openFinder();
    let pressedAt = 0;
    const notePress = ({ timeStamp }: Event) => void (pressedAt = timeStamp);
    // With Enter this notes the first key, the "n" before it. That letter belongs to the search
    // field and is missing from the notes.
    window.addEventListener(way === 'Enter in a field' ? 'keydown' : 'pointerdown', notePress, { once: true });
    // The argument still reads the real clock, as the spy passes calls on until it has a value.
    // Time stamps of events go on regardless.
    const clock = vi.spyOn(performance, 'now').mockReturnValue(performance.now());
    onTestFinished(() => clock.mockRestore());
    if (way === 'Enter in a field') await userEvent.keyboard('n{Enter}');
    else if (way === 'a click on a link') await page.getByRole('link', { name: 'Link' }).click();
    else await page.getByRole('button', { name: 'Row' }).click();
    await userEvent.keyboard('first ');
    // By then a pressed button would have opened nothing.
    clock.mockReturnValue(pressedAt + 1000);
    for (let frame = 0; frame < 4; frame++) await new Promise(requestAnimationFrame);
    // Matters for the link alone, which asks for the notes only after this. So it has to come
    // before the answer.
    find();
    answer();
    await userEvent.keyboard('words');
    await expect.element(page.getByLabelText('Text of Notes')).toHaveValue('first words');
  },
);

test.each([
  { field: 'Search', first: 'one ' },
  // This Enter opens nothing.
  { field: 'Message', first: 'one{Enter}' },
])('whoever goes to write elsewhere before a pane is asked for stays there: $field', async ({ field, first }) => {
  const { answer, openNotes } = await openFinder();
  // As a link does that looks for its file first.
  await page.getByLabelText(field).click();
  await userEvent.keyboard(first);
  // The last key was a letter in the focused field, or Enter in a textarea. isPaneAwaited accepts
  // Enter only in an input, so the notes are promised nothing.
  openNotes();
  await userEvent.keyboard('two ');
  answer();
  await expect.element(page.getByLabelText('Text of Notes')).toBeVisible();
  await userEvent.keyboard('three');
  // Enter leaves a line break in the textarea: "one{Enter}" becomes "one", a new line, then "two
  // three".
  await expect.element(page.getByLabelText(field)).toHaveValue(`${first.replace('{Enter}', '\n')}two three`);
});

test('a sentence that goes on while nobody has the keyboard keeps the blank between its words', async () => {
  const { openByCommand } = await openOwnPaneWindow(({ keyboardRef }) => <input ref={keyboardRef} aria-label="Own" />);
  // The clock stands still, so that a slow machine does not make a pause in the sentence.
  const clock = vi.spyOn(performance, 'now').mockReturnValue(performance.now());
  onTestFinished(() => clock.mockRestore());
  await userEvent.keyboard('one');
  (document.activeElement as HTMLElement).blur();
  await userEvent.keyboard(' two');
  void openByCommand();
  // "one" stayed in the field that had the keyboard then. The blank after it is the first key for
  // the new pane.
  await expect.element(page.getByLabelText('Own')).toHaveValue(' two');
});

test('a line that ends with Enter while nobody has the keyboard is for the pane to come', async () => {
  // A textarea, because an input could not hold the line break that Enter has to leave.
  const { openByCommand } = await openOwnPaneWindow(({ keyboardRef }) => (
    <textarea ref={keyboardRef} aria-label="Own" />
  ));
  (document.activeElement as HTMLElement).blur();
  await userEvent.keyboard('go on{Enter}');
  void openByCommand();
  await expect.element(page.getByLabelText('Own')).toHaveValue('go on\n');
});
