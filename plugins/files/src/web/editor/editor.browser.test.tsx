/*
 * Drives the file editor in a real browser with keys, mouse, clipboard and input-method events,
 * and judges the outcome mainly by the controller's draft, by what is drawn and by what can be
 * copied. openEditor puts a FileEditorView over a document controller whose disk is a plain
 * object. What is typed runs from the editor into the draft, while a change by somebody else goes
 * the other way: a test sets disk.contents and then calls controller.refresh. The editor follows
 * some frames later, so many expectations poll. The tests share one page, hence some of them clean
 * up after themselves or open a text that no other test has used.
 */
import '@vorn/ui/styles.css';
import { createInMemoryTransport } from '@vorn/kernel';
import { KernelProvider } from '@vorn/kernel/react';
import { createRendererKernel } from '@vorn/kernel/window';
import { Activity, useSyncExternalStore } from 'react';
import { expect, onTestFinished, test, vi } from 'vitest';
import { cdp, page, userEvent } from 'vitest/browser';
import { render } from 'vitest-browser-react';
import type { UnsavedText } from '../../contracts';
import { FileDocumentController } from '../document/FileDocumentController';
import { mouse } from '../testing/mouse';
import { FileEditorView } from './FileEditorView';

/**
 * Renders one editor over its own kernel, controller and disk, and returns the handles to drive
 * it. The controller has read the text before the first render, but the editor may take the
 * keyboard later, which isReady and type wait for. With kept, the controller finds an unsaved text
 * of an earlier run when it opens the file.
 */
async function openEditor(contents: string, kept: UnsavedText | null = null, editable = true) {
  const transport = createInMemoryTransport();
  const kernel = createRendererKernel({
    windowId: 'w',
    platform: 'linux',
    transport: transport.connectRenderer('w'),
    registrations: [],
  });
  // Stands for the file. A test plays another program by assigning contents, and nothing in the
  // editor learns of it before the controller reads again.
  const disk = { contents };
  const controller = new FileDocumentController({
    saves: { last: Promise.resolve() },
    // The revision is the text itself, so two reads of equal text have equal revisions and every
    // other text counts as a change.
    read: async () => ({
      kind: 'text',
      contents: disk.contents,
      byteLength: disk.contents.length,
      truncated: false,
      revision: disk.contents,
    }),
    // Saving succeeds if the revision that the controller expects is the text on disk now. It
    // answers with the revision 's' but does not store the text, so a test that goes on after a
    // save sets disk.contents itself or lets the next refresh find the old text.
    write: async ({ expectedRevision }) =>
      expectedRevision === disk.contents
        ? { status: 'saved', revision: 's' }
        : { status: 'conflict', diskRevision: disk.contents },
    keepText: async () => {},
    changeKeptText: async () => true,
    keptText: async () => kept,
  });
  await controller.open({ workspaceDirectory: '/app', relativePath: 'a.txt' });
  // Filled by the ref callback once the editor can take the keyboard. Until then it is null, and
  // that is what isReady polls.
  let keyboard: { focus(): void } | null = null;
  const keyboardRef = (target: typeof keyboard) => void (keyboard = target);
  let name = 'a.txt';
  let revealLine: number | undefined;
  // Reads name and revealLine from the enclosing variables, so rename and reveal assign them first
  // and render again afterwards. The pane's id is the text it was opened with: two tests with the
  // same text would share the view that is remembered for it, which is why some texts below differ
  // by a line break or a few digits.
  function Editor() {
    const { editorRevision } = useSyncExternalStore(controller.subscribe, controller.getState);
    return (
      <FileEditorView
        paneId={contents}
        controller={controller}
        name={name}
        editable={editable}
        textKey={editorRevision ?? ''}
        revealLine={revealLine}
        revealColumn={undefined}
        revealRequest={undefined}
        keyboardRef={keyboardRef}
      />
    );
  }
  // Activity hides the editor without throwing its React state away, which is how the tests put a
  // pane to sleep and wake it. The pane is 200 pixels high, so a long text shows about eleven
  // lines of 18 pixels. The button stands behind it as the next stop of the Tab key and as a place
  // outside the text.
  const show = (mode: 'visible' | 'hidden') => (
    <KernelProvider kernel={kernel}>
      <Activity mode={mode}>
        <div data-testid="pane" style={{ height: 200, display: 'flex' }}>
          <Editor />
        </div>
        <button type="button">What follows</button>
      </Activity>
    </KernelProvider>
  );
  const { rerender } = await render(show('visible'));
  const isReady = () => expect.poll(() => keyboard).not.toBeNull();
  return {
    controller,
    disk,
    show: (mode: 'visible' | 'hidden') => rerender(show(mode)),
    isReady,
    rename(newName: string) {
      name = newName;
      return rerender(show('visible'));
    },
    reveal(line: number) {
      revealLine = line;
      return rerender(show('visible'));
    },
    // Gives the keyboard to the editor and then presses keys where the caret already is; it does
    // not move the caret. The text lies in a shadow root, so document.activeElement names the
    // host, and it is enough that the pane contains that. Without the wait the first keys could go
    // to whatever had the keyboard before.
    async type(letters: string) {
      await isReady();
      keyboard!.focus();
      // The editor takes the keyboard when it is drawn.
      const pane = page.getByTestId('pane').element();
      await expect.poll(() => pane.contains(document.activeElement)).toBe(true);
      await userEvent.keyboard(letters);
    },
  };
}

// The caret starts before the text, so 'one ' gives 'one old'. After the sleep 'two ' has to land
// behind 'one ', which shows that the caret came back together with the text. The click at a
// height of 180 is below the single line and puts the caret at its end, so 'er' makes 'older'.
test('an editor that slept still has what was typed into it, and typing goes on from there, or at the end after a click below it', async () => {
  const { controller, show, type } = await openEditor('old');
  await type('one ');
  await expect.poll(() => controller.getState().draft).toBe('one old');
  await show('hidden');
  await show('visible');
  await expect.element(page.getByText('one old')).toBeVisible();
  await type('two ');
  await expect.poll(() => controller.getState().draft).toBe('one two old');

  // The menu offers to take it back.
  await page.getByText('one two old').click({ button: 'right' });
  const { firstElementChild: scroller } = page.getByTestId('pane').element();
  expect(scroller?.getAttribute('data-edit-history')).toContain('undo');

  await page.getByTestId('pane').click({ position: { x: 100, y: 180 } });
  await userEvent.keyboard('er');
  await expect.poll(() => controller.getState().draft).toBe('one two older');
});

// The caret stands behind 'older' when the keyboard is lost. Had focus() put it back at the start,
// the result would be ' oneolder' and not 'older one'.
test('who clicked into a text and pressed a button beside it writes on where they were', async () => {
  const { controller, isReady, type } = await openEditor('old');
  await isReady();
  await page.getByText('old').click();
  await userEvent.keyboard('{End}er');
  await expect.poll(() => controller.getState().draft).toBe('older');
  (document.activeElement as HTMLElement).blur();
  await type(' one');
  await expect.poll(() => controller.getState().draft).toBe('older one');
});

// All of the text is selected, and the middle click at its left edge has to insert there and not
// replace the selection. The pattern asks for at least one pasted character before the old text,
// and its s flag lets that character be a line break, as the pasted words are not known here.
test('the middle button pastes between selected words, and takes none of them away', async () => {
  const { controller, isReady } = await openEditor('one two');
  await isReady();
  await userEvent.click(page.getByText('one two'));
  await userEvent.keyboard('{Control>}a{/Control}');
  // It pastes what was selected last, which may have been in the page of another test.
  await userEvent.click(page.getByText('one two'), { button: 'middle', position: { x: 1, y: 5 } });
  await expect.poll(() => controller.getState().draft).toMatch(/.one two$/s);
});

// The text is drawn before its editor exists. The mousedown goes to the right end of the second
// line, so the place has to be remembered until the editor comes: 's' must give 'twos', whereas a
// forgotten click would leave the caret at the start of the text.
test('what is typed after a click into a text whose editor is still to come stands where the click was', async () => {
  const { controller, type } = await openEditor('one\ntwo');
  const scroller = page.getByTestId('pane').element().firstElementChild as HTMLElement;
  const text = () => scroller.querySelector('diffs-container')?.shadowRoot?.querySelectorAll('[data-line]')[1];
  // The second line is awaited frame by frame, and the click follows without another wait, so that
  // it comes as early as possible.
  while (!text()) await new Promise(requestAnimationFrame);
  const { right, top } = text()!.getBoundingClientRect();
  const place = { clientX: right - 5, clientY: top + 5, bubbles: true, composed: true };
  text()!.dispatchEvent(new MouseEvent('mousedown', place));
  // The browser gives the keyboard to this as long as nothing in the text can take it.
  scroller.focus();
  expect(document.activeElement?.matches('[data-beside-field]')).toBe(true);
  await type('s');
  await expect.poll(() => controller.getState().draft).toBe('one\ntwos');
});

// Two marks compete here, the browser's own selection and the element that the editor draws. The
// browser's has to carry the colour and the editor's has to be hidden, though still present. The
// odd colour set on the root element makes sure that the one read back comes from this property.
test('the browser marks what is selected among Hebrew words: the editor would mark it at the other end of the line', async () => {
  document.documentElement.style.setProperty('--selected-fill', 'rgb(1, 2, 3)');
  onTestFinished(() => void document.documentElement.style.removeProperty('--selected-fill'));
  const { type } = await openEditor('שלום עולם');
  await type('{Control>}{Shift>}{ArrowRight}{/Shift}{/Control}');
  const words = page.getByText('שלום עולם').element();
  const drawn = () => (words.getRootNode() as ShadowRoot).querySelector('[data-selection-range]');
  await expect.poll(drawn).not.toBeNull();
  expect(getSelection()?.toString()).toBe('שלום');
  expect(getComputedStyle(words, '::selection').backgroundColor).toBe('rgb(1, 2, 3)');
  expect(getComputedStyle(drawn()!).visibility).toBe('hidden');
});

// The first chord selects the first 'one', and Ctrl+D adds the second, hence two carets. Here the
// editor's own marks have to stay visible, unlike with the single selection of the test before,
// although the line has Hebrew letters too.
test('each of several places that are selected is marked, also in a file with Hebrew words', async () => {
  const { type } = await openEditor('one one שלום');
  await type('{Control>}{Shift>}{ArrowRight}{/Shift}d{/Control}');
  const root = page.getByText('one one').element().getRootNode() as ShadowRoot;
  await expect.poll(() => root.querySelectorAll('[data-caret]')).toHaveLength(2);
  expect(getComputedStyle(root.querySelector('[data-selection-range]')!).visibility).toBe('visible');
});

test('a line that is shown has the caret, but whoever writes goes on where they are', async () => {
  const { controller, isReady, reveal, type } = await openEditor('one\ntwo\nthree');
  await isReady();
  const elsewhere = page.getByRole('button', { name: 'What follows' }).element() as HTMLElement;
  elsewhere.focus();
  // It is shown with the next frame, and an editor takes the keyboard some frames later.
  const frames = async (count: number) => {
    for (let frame = 0; frame < count; frame++) await new Promise(requestAnimationFrame);
  };
  const draft = () => expect.poll(() => controller.getState().draft);
  await reveal(2);
  await frames(10);
  expect(document.activeElement).toBe(elsewhere);
  await type('x');
  await draft().toBe('one\nxtwo\nthree');
  // Who has only just come has asked for the line.
  await frames(40);
  // The clock stands still from the key to the end of the request, so that the line is asked for
  // at the very moment of writing, however slowly the test runs. It has to run again before the
  // following steps.
  const clock = vi.spyOn(performance, 'now').mockReturnValue(performance.now());
  await userEvent.keyboard('y');
  await reveal(1);
  await frames(10);
  clock.mockRestore();
  await userEvent.keyboard('z');
  await draft().toBe('one\nxyztwo\nthree');
  // Who clicks on a link to a line goes on there. The text may no longer have it.
  window.dispatchEvent(new Event('pointerdown'));
  await reveal(9);
  await frames(10);
  await userEvent.keyboard('!');
  await draft().toBe('one\nxyztwo\n!three');
  // They may write before it is shown.
  await type('?');
  await reveal(1);
  await frames(10);
  await userEvent.keyboard('1 ');
  await draft().toBe('1 one\nxyztwo\n!?three');
});

test('a line far down in a text is scrolled to', async () => {
  const { isReady, reveal } = await openEditor(Array.from({ length: 400 }, (_, index) => `entry ${index}`).join('\n'));
  await isReady();
  for (const line of [250, 100]) {
    await reveal(line);
    await expect.element(page.getByText(`entry ${line - 1}`, { exact: true })).toBeInViewport();
  }
});

// Speaks to the browser's input method directly, since plain key presses do not compose. A
// composition is provisional until insertText ends it. '저' is ended and '자' begun in one go, then
// '자' becomes '장' and is ended too, so the draft has to be '=저장' with neither syllable missing or
// doubled.
test('Korean syllables follow one another, and none is lost', async () => {
  const { controller, type } = await openEditor('');
  await type('=');
  const compose = (text: string) =>
    cdp().send('Input.imeSetComposition', { text, selectionStart: text.length, selectionEnd: text.length });
  const end = (text: string) => cdp().send('Input.insertText', { text });
  await compose('저');
  // The next one begins before the screen shows the first.
  await Promise.all([end('저'), compose('자')]);
  await new Promise((resolve) => setTimeout(resolve, 100));
  expect(page.getByRole('textbox').element().textContent).toContain('=저자');
  await compose('장');
  await end('장');
  expect(controller.getState().draft).toBe('=저장');
});

/** What Ctrl+C takes. The tests that run beside this one have the same clipboard. */
async function copied(): Promise<string> {
  // The listener has to be in place before the keys are pressed. It sits on the window in the
  // bubbling phase, so it runs after the editor's own handlers below have filled the event's data.
  // If no copy event comes, the promise stays open and the test runs into its time limit.
  const text = new Promise<string>((resolve) => {
    const tell = ({ clipboardData }: ClipboardEvent) => resolve(clipboardData?.getData('text/plain') ?? '');
    window.addEventListener('copy', tell, { once: true });
  });
  await userEvent.keyboard('{Control>}c{/Control}');
  return text;
}

const manyLines = Array.from({ length: 3000 }, (_, index) => `line ${index}`);

test('of a long text that is only read everything can be copied, and nothing be changed', async () => {
  const { controller } = await openEditor(manyLines.join('\n'), null, false);
  await expect.poll(() => page.getByRole('textbox').element().ariaReadOnly).toBe('true');
  await page.getByText('line 4', { exact: true }).click();
  await userEvent.keyboard('{Control>}a{/Control}');
  expect(await copied()).toBe(manyLines.join('\n'));
  await page.getByText('line 5', { exact: true }).click();
  await expect.poll(copied).toBe('line 5\n');
  await userEvent.keyboard('{Control>}x/{/Control}{Alt>}{ArrowDown}{/Alt}letters{Enter}{Backspace}');
  expect(controller.getState().draft).toBe(manyLines.join('\n'));
  await userEvent.keyboard('{Control>}f{/Control}');
  const panel = document.querySelector('[data-search-panel-overlay]')!.shadowRoot!;
  expect(panel.querySelector('[data-can-replace]')).toBeNull();
  await userEvent.keyboard('line 200');
  await expect.poll(() => panel.textContent).toContain('1/11');
  await userEvent.keyboard('{Enter}');
  await expect.poll(() => panel.textContent).toContain('2/11');
  await userEvent.keyboard('{Escape}');
  // The text gets the keyboard back some frames later.
  const text = page.getByRole('textbox').element();
  await expect.poll(() => text.matches(':focus')).toBe(true);
  // In a text that cannot be changed Tab has nothing to indent, so it leads straight on to the
  // button, without the Escape that an editable text asks for first.
  await userEvent.keyboard('{Tab}');
  await expect.element(page.getByRole('button', { name: 'What follows' })).toHaveFocus();
});

// Lays an element with a menu's classes over the whole page and asks which element is on top at a
// corner of the search panel.
test('menus lie above the search', async () => {
  const { type } = await openEditor('one\ntwo');
  await type('{Control>}f{/Control}');
  const { left, top } = document
    .querySelector('[data-search-panel-overlay]')!
    .shadowRoot!.querySelector('[data-editor-widget]')!
    .getBoundingClientRect();
  const menu = document.body.appendChild(document.createElement('div'));
  onTestFinished(() => menu.remove());
  menu.className = 'fixed inset-0 z-50';
  expect(document.elementFromPoint(left + 10, top + 10)).toBe(menu);
});

test('who drags further than the view reaches selects all lines from where they began', async () => {
  // Of another text than above, or the view would come back where that was left.
  const { isReady } = await openEditor(`${manyLines.join('\n')}\n`);
  await isReady();
  const line = page.getByText('line 4', { exact: true });
  await line.click({ position: { x: 0, y: 5 } });
  const scroller = page.getByTestId('pane').element().firstElementChild!;
  const { bottom } = scroller.getBoundingClientRect();
  const { left, top } = line.element().getBoundingClientRect();
  // Hides the imported mouse within this test: it builds pointer events for the page instead of
  // moving the browser's real pointer. They are composed, or the one sent to a line would not
  // leave the shadow root.
  const mouse = (type: string, clientY: number) =>
    new PointerEvent(type, { clientX: left, clientY, bubbles: true, composed: true });
  line.element().dispatchEvent(mouse('pointerdown', top + 5));
  document.body.dispatchEvent(mouse('pointermove', bottom + 50));
  scroller.scrollTop = 18 * 1000;
  await expect.element(page.getByText('line 1000', { exact: true })).toBeVisible();
  document.body.dispatchEvent(mouse('pointermove', bottom + 51));
  document.body.dispatchEvent(mouse('pointerup', bottom + 51));
  const lines = (await copied()).split('\n');
  expect(lines[0]).toBe('line 4');
  expect(lines.length).toBeGreaterThan(1000);
});

// The press lands below 'three', where there is no letter, and the pointer then goes to the left
// of 'two'. The selection has to start from the end of the text and reach back to the beginning of
// that line.
test('who drags up from below the text selects its last lines', async () => {
  const { isReady } = await openEditor('one\ntwo\nthree');
  await isReady();
  await page.getByText('one').click();
  const { left, top } = page.getByText('two').element().getBoundingClientRect();
  await mouse('mousePressed', left + 50, top + 100);
  await mouse('mouseMoved', left - 20, top + 5);
  await mouse('mouseReleased', left - 20, top + 5);
  expect(await copied()).toBe('two\nthree');
});

// The text moves by 90 pixels, five lines, between press and release, while the pointer moves by
// one. Taken for a drag, this would select several lines. A copy that is exactly one line with its
// line break shows that nothing is selected, because that is what a bare caret copies.
test('nobody selects in the text who clicks while it still moves, or drags in the search', async () => {
  const { isReady } = await openEditor(manyLines.slice(0, 2000).join('\n'));
  await isReady();
  await page.getByText('line 4', { exact: true }).click();
  const scroller = page.getByTestId('pane').element().firstElementChild!;
  const { left, top, height } = scroller.getBoundingClientRect();
  const [x, y] = [left + 80, top + height / 2];
  scroller.scrollTop = 18 * 100;
  await expect.element(page.getByText('line 100', { exact: true })).toBeVisible();
  await mouse('mousePressed', x, y);
  scroller.scrollTop += 90;
  await mouse('mouseMoved', x + 1, y);
  await mouse('mouseReleased', x + 1, y);
  expect(await copied()).toMatch(/^line 1\d\d\n$/);
  // Now the drag starts in the search field and ends at the corner of the page. The field has to
  // keep the keyboard, which it would lose if the text took the drag for its own.
  await userEvent.keyboard('{Control>}f{/Control}');
  const panel = document.querySelector('[data-search-panel-overlay]')!.shadowRoot!;
  const field = panel.querySelector(':focus')!.getBoundingClientRect();
  await mouse('mousePressed', field.left + 5, field.top + 5);
  await mouse('mouseMoved', 1, 1);
  await mouse('mouseReleased', 1, 1);
  expect(panel.querySelector(':focus')).not.toBeNull();
});

test('PageDown and PageUp turn whole pages, take the caret along, and with Shift select from where it was', async () => {
  const { controller, isReady } = await openEditor(manyLines.slice(1).join('\n'));
  await isReady();
  (page.getByTestId('pane').element() as HTMLElement).style.height = '600px';
  await expect.element(page.getByText('line 33', { exact: true })).toBeVisible();
  await page.getByText('line 3', { exact: true }).click();
  await userEvent.keyboard('{PageDown}!{PageDown}!{PageDown}!{PageUp}{PageUp}{PageUp}!');
  const lines = controller.getState().draft.split('\n');
  expect(lines.flatMap((line, index) => (line.includes('!') ? index + 1 : []))).toEqual([3, 35, 67, 99]);
  await userEvent.keyboard('{Shift>}{PageDown}{PageDown}{PageDown}{/Shift}');
  expect((await copied()).split('\n')).toHaveLength(97);
});

// Each line is long enough to wrap, and the height of lines that were not yet drawn is not known,
// so a page that is turned by a guessed height could skip some.
test('PageUp leaves out nothing where broken lines above have not been drawn yet', async () => {
  const { isReady } = await openEditor(manyLines.map((line) => `${line} `.repeat(20)).join('\n'));
  await isReady();
  await page.getByText('line 1 line').click({ position: { x: 5, y: 5 } });
  const pane = page.getByTestId('pane').element();
  // Presses the key, gives the view 100 milliseconds to settle and returns the numbers of the
  // lines in view, in their order. A line that is cut by the edge of the pane counts as well.
  const linesInView = async (key: string) => {
    await userEvent.keyboard(key);
    await new Promise((resolve) => setTimeout(resolve, 100));
    const { top, bottom } = pane.getBoundingClientRect();
    const lines = Array.from(pane.querySelector('diffs-container')!.shadowRoot!.querySelectorAll('[data-line]'));
    const boxes = lines.map((line) => ({
      number: Number(line.getAttribute('data-line')),
      box: line.getBoundingClientRect(),
    }));
    return boxes.filter(({ box }) => box.bottom > top && box.top < bottom).map(({ number }) => number);
  };
  let below = await linesInView('{Control>}{End}{/Control}');
  for (let count = 0; count < 4; count++) {
    const above = await linesInView('{PageUp}');
    expect(above.at(-1)).toBeGreaterThanOrEqual(below[0]! - 1);
    expect(above[0]).toBeLessThan(below[0]!);
    below = above;
  }
});

// The keys after the rename are pressed without giving the editor the keyboard again. 'y' landing
// behind 'x' therefore shows that the editor, its focus and its caret survived. After the change
// on disk 'z' still belongs behind 'xy', which gives 'xyzone two'.
test('a file that is renamed keeps its editor, which has the new name, also when somebody else changes it then', async () => {
  const { controller, disk, rename, type } = await openEditor('one');
  await type('x');
  await rename('b.txt');
  await expect.element(page.getByRole('textbox', { name: 'b.txt' })).toHaveTextContent('x');
  await userEvent.keyboard('y');
  await expect.element(page.getByRole('textbox', { name: 'b.txt' })).toHaveTextContent('xyone');
  await controller.save(controller.getState().draft);
  disk.contents = 'xyone two';
  await controller.refresh();
  await expect.element(page.getByText('xyone two')).toBeVisible();
  await userEvent.keyboard('z');
  await expect.poll(() => controller.getState().draft).toBe('xyzone two');
});

// More than one colour among the pieces of the line means that the new language is in use. One
// undo then has to take back 'x' and 'y' together, typed before and after the rename, so the
// history has to live through the change of language.
test('a file that is renamed into another language goes on there with its edits', async () => {
  const { controller, rename, type } = await openEditor('let one = 1;');
  await type('x');
  await controller.save(controller.getState().draft);
  await rename('b.ts');
  await type('y');
  const colours = () =>
    new Set(
      Array.from(document.querySelector('diffs-container')!.shadowRoot!.querySelectorAll('[data-line] span')).map(
        (span) => getComputedStyle(span).color,
      ),
    ).size;
  await expect.poll(colours).toBeGreaterThan(1);
  await userEvent.keyboard('{Control>}z{/Control}');
  await expect.poll(() => controller.getState().draft).toBe('let one = 1;');
});

test('a long text comes back where it was read, also when the caret stands elsewhere', async () => {
  const { show, type } = await openEditor(Array.from({ length: 400 }, (_, index) => `line ${index}`).join('\n'));
  await type('{ArrowDown}');
  // The editor scrolls to the caret in its next frame.
  await new Promise(requestAnimationFrame);
  const scroller = () => page.getByTestId('pane').element().firstElementChild!;
  const read = page.getByText('line 170', { exact: true });
  scroller().scrollTop = 3000;
  await expect.element(read).toBeVisible();
  for (let time = 0; time < 2; time++) {
    await show('hidden');
    await show('visible');
    await expect.element(read).toBeVisible();
    await type('{Shift}');
    for (let frame = 0; frame < 3; frame++) await new Promise(requestAnimationFrame);
    expect(scroller().scrollTop).toBe(3000);
  }
});

test('an unsaved text of the last run is shown where it was written, although another pane has the keyboard', async () => {
  const lines = Array.from({ length: 400 }, (_, index) => `row ${index}`).join('\n');
  const place = { line: 300, character: 2 };
  await openEditor(lines, {
    path: '/app/a.txt',
    contents: `${lines}!`,
    originalContents: lines,
    revision: lines,
    place,
  });
  await expect.element(page.getByText('row 300', { exact: true })).toBeInViewport();
});

test('a text whose lines wrap comes back at the line that was read, and takes the arrows at once', async () => {
  const { controller, show, type } = await openEditor(
    Array.from({ length: 400 }, (_, index) => `line ${index} ${'goes on and on '.repeat(40)}`).join('\n'),
  );
  await type('{Shift}');
  await new Promise(requestAnimationFrame);
  const scroller = () => page.getByTestId('pane').element().firstElementChild!;
  const read = () =>
    page
      .getByText(/^line 50 /)
      .element()
      .closest('[data-line]')!
      .getBoundingClientRect().top;
  // Lines that were never drawn count as one row each.
  while (!page.getByText(/^line 50 /).query()) {
    scroller().scrollTop += 150;
    await new Promise(requestAnimationFrame);
  }
  // Lines that have just been drawn get their real heights and may still push the others, so the
  // position is read some frames later.
  for (let frame = 0; frame < 5; frame++) await new Promise(requestAnimationFrame);
  const top = read();
  await show('hidden');
  await show('visible');
  await expect.element(page.getByText(/^line 50 /)).toBeInTheDocument();
  await expect.poll(read).toBeCloseTo(top, 0);
  await type('{ArrowRight}new');
  await expect.poll(() => controller.getState().draft).toMatch(/^lnewine 0 /);
});

test.each(['x', 'déjà ', 'a 编辑 😀'])(
  'one endless line of %j can be written on, and is read sideways',
  async (words) => {
    // The text comes to about 300,000 characters whatever the words are, because repeat drops the
    // fraction: the third sample counts seven, the emoji being two of them, and is repeated 42,857
    // times, which makes 299,999. The samples mix plain, accented, wide and paired characters.
    const { controller, type } = await openEditor(`${words.repeat(300_000 / words.length)} first`);
    await type('{End} last');
    await expect.poll(() => controller.getState().draft.slice(-11)).toBe(' first last');
    const text = page.getByTestId('pane').element().querySelector('diffs-container')!.shadowRoot!;
    await expect.poll(() => text.querySelector('code')?.scrollLeft).toBeGreaterThan(240_000);
    // What is far away is not drawn, and yet the caret stands at its letter.
    const line = () => text.querySelector('[data-line]');
    // More than ten elements in the line show that it was cut into pieces.
    await expect.poll(() => line()?.querySelectorAll('span').length).toBeGreaterThan(10);
    const wayToCaret = () =>
      text.querySelector('[data-caret]')!.getBoundingClientRect().left -
      line()!.lastElementChild!.getBoundingClientRect().right;
    // A precision of -1 allows less than 5 pixels between the caret and the end of the last piece.
    // Pieces out of view get their width from a count of letters, so even a small error in it
    // would add up over the line and part the two.
    await expect.poll(wayToCaret).toBeCloseTo(0, -1);
  },
);

// Escape arms Tab to leave the text, and the click that follows takes this back, so the first Tab
// indents. Right after the second Escape it moves on to the button, and the draft has to be the
// same as before.
test('Tab indents, and after Escape it leads out of the text', async () => {
  const { controller, type } = await openEditor('text');
  await type('{Escape}');
  await page.getByText('text').click({ position: { x: 1, y: 5 } });
  await userEvent.keyboard('{Tab}');
  const indented = await vi.waitFor(() => {
    expect(controller.getState().draft).toMatch(/^\s+text$/);
    return controller.getState().draft;
  });
  await userEvent.keyboard('{Escape}{Tab}');
  await expect.element(page.getByRole('button', { name: 'What follows' })).toHaveFocus();
  expect(controller.getState().draft).toBe(indented);
});

// The step is taken from the file's own lines. The second case selects 'b' to 'c' and indents
// twice: the empty line stays empty, and the line with 'd', where the selection merely ends, stays
// as it is. The three spaces inside the comment and the eight before a parameter do not count
// against the two and four of the blocks. In the last case the file is empty, so the typed 'b'
// sets the step, and one Backspace removes the whole indentation.
test.each([
  ['lint:\n\tgo vet\n', '{Control>}{End}{/Control}{Tab}go', 'lint:\n\tgo vet\n\tgo'],
  [
    'a:\nb\n\nc\n\td',
    '{ArrowDown}{Shift>}{ArrowDown}{ArrowDown}{ArrowDown}{/Shift}{Tab}{Tab}',
    'a:\n\t\tb\n\n\t\tc\n\td',
  ],
  ['if a:\n    b\n', '{Control>}{End}{/Control}{Tab}c', 'if a:\n    b\n    c'],
  ['/* GNU\n   b */\n{\n  c;\n', '{Control>}{End}{/Control}{Tab}d', '/* GNU\n   b */\n{\n  c;\n  d'],
  [
    'def a(\n        b):\n    c\nif d:\n    e\n',
    '{Control>}{End}{/Control}{Tab}f',
    'def a(\n        b):\n    c\nif d:\n    e\n    f',
  ],
  ['a\nb\n    c', '{Shift>}{ArrowDown}{ArrowDown}{/Shift}{Tab}', '    a\n    b\n    c'],
  ['', 'if a:{Enter}    b{Enter}{Backspace}if c:{Enter}{Tab}d', 'if a:\n    b\nif c:\n    d'],
])('Tab indents %j as the file does', async (text, keys, expected) => {
  const { controller, type } = await openEditor(text);
  await type(keys);
  await expect.poll(() => controller.getState().draft).toBe(expected);
});

// An empty text gives no hint, so the name alone has to decide. The file is opened as a.txt and
// gets its name afterwards, so the step must follow the rename.
test.each([
  ['a.py', '    '],
  ['a.go', '\t'],
  ['Makefile', '\t'],
])('Tab indents an empty %s as is usual in its language', async (name, indentation) => {
  const { controller, rename, type } = await openEditor('');
  await rename(name);
  await type('{Tab}a');
  await expect.poll(() => controller.getState().draft).toBe(`${indentation}a`);
});

// In userEvent.keyboard two opening braces type one. The closing bracket removes the two spaces
// before it, and a single undo brings them back along with taking the bracket away. Shift+Home
// then selects just 'a' and not its indentation, 'b' replaces it, and Home goes to the first
// letter and, pressed again, to the very start, where '1' lands.
test('a closing bracket goes back to where its block begins, in one step of the history, and Home to the first letter', async () => {
  const { controller, type } = await openEditor('');
  const draft = () => expect.poll(() => controller.getState().draft);
  await type('{{{Enter}a{Enter}}');
  await draft().toBe('{\n  a\n}');
  await userEvent.keyboard('{Control>}z{/Control}');
  await draft().toBe('{\n  a\n  ');
  await userEvent.keyboard('{ArrowUp}{End}{Shift>}{Home}{/Shift}b{Home}{Home}1');
  await draft().toBe('{\n1  b\n  ');
});

// The second Enter empties the line that it leaves but still hands its indentation on to 'b'. New
// lines take the line ending of the file, as the second case shows.
test.each([
  ['    a', '    a\n\n    b'],
  ['\ta\r\n', '\ta\r\n\r\n\tb\r\n'],
])('Enter twice after %j leaves the line between without spaces', async (text, expected) => {
  const { controller, type } = await openEditor(text);
  await type('{End}{Enter}{Enter}b');
  await expect.poll(() => controller.getState().draft).toBe(expected);
});

test('chords are where the layout has their letter, and a sign for which it needs Shift counts', async () => {
  const { controller, type } = await openEditor('one\n');
  await type('two');
  // Sends a key whose letter and position disagree, as on other layouts, to the element that has
  // the focus inside the shadow root. Ctrl+W in the place of Z must not undo, so 'twoone' stays.
  // Ctrl+Z in the place of Y has to. The slash comes with Shift and still has to make a comment.
  const press = (key: string, code: string, keyCode: number, shiftKey = false) => {
    const modifiers = { ctrlKey: true, shiftKey, bubbles: true, cancelable: true, composed: true };
    const text = document.activeElement?.shadowRoot?.activeElement;
    text?.dispatchEvent(new KeyboardEvent('keydown', { key, code, keyCode, ...modifiers }));
    return expect.poll(() => controller.getState().draft);
  };
  // W on a French keyboard, Z and / on a German one.
  await press('w', 'KeyZ', 87).toBe('twoone\n');
  await press('z', 'KeyY', 90).toBe('one\n');
  await press('/', 'Digit7', 55, true).toBe('// one\n');
});

test.each(['Cargo.toml', 'report.pl'])('a line of %s becomes a comment that its language knows', async (name) => {
  const { controller, rename, type } = await openEditor('edition = "2021"\n');
  await rename(name);
  await type('{Control>}/{/Control}');
  await expect.poll(() => controller.getState().draft).toBe('# edition = "2021"\n');
});

// The listener cancels every Ctrl chord before the page sees it, and the search has to open all
// the same. It is taken away once the search has its word. The 400 lines of five characters make
// 2000, so the slice is the last line, where 'words' is still selected after Escape and gets
// replaced.
test('Ctrl+F finds words far from the caret, and what is typed after Escape replaces them', async () => {
  const { controller, type } = await openEditor(`${'line\n'.repeat(400)}last words`);
  const stop = new AbortController();
  const asDesktopShell = (event: KeyboardEvent) => event.ctrlKey && event.preventDefault();
  document.addEventListener('keydown', asDesktopShell, { capture: true, signal: stop.signal });
  await type('{Control>}f{/Control}words');
  stop.abort();
  await expect.element(page.getByText('1/1')).toBeVisible();
  await userEvent.keyboard('{Escape}letters');
  await expect.poll(() => controller.getState().draft.slice(2000)).toBe('last letters');
});

// Takes the focus from the search and waits a little, since a panel that closes or changes on
// losing it might do so with a delay. The means to replace must still be there.
test('whoever replaces one word after the other still can when the pressed button has lost the keyboard', async () => {
  const { isReady } = await openEditor('one two one');
  await isReady();
  await page.getByText('one two one').click();
  await userEvent.keyboard('{Control>}f{/Control}one');
  const panel = document.querySelector('[data-search-panel-overlay]')!.shadowRoot!;
  panel.querySelector<HTMLElement>(':focus')!.blur();
  await new Promise((resolve) => setTimeout(resolve, 100));
  expect(panel.querySelector('[data-can-replace]')).not.toBeNull();
});

test('in a narrow pane the search covers no word that it has found, not even in the first lines', async () => {
  const { innerWidth, innerHeight } = window;
  await page.viewport(360, 640);
  const { type } = await openEditor('one\ntwo\nthree\nfour\n'.padEnd(2000, '\n'));
  await type('{Control>}f{/Control}three');
  await expect.element(page.getByText('1/1')).toBeVisible();
  const panel = () =>
    document.querySelector('[data-search-panel-overlay]')?.shadowRoot?.querySelector('[data-editor-widget]');
  const found = page.getByText('three', { exact: true });
  // Measures from the lower edge of the panel to the upper edge of the word. 'three' is in the
  // third line, where the view cannot scroll up any further to bring it out from under the panel.
  await expect
    .poll(() => found.element().getBoundingClientRect().top - panel()!.getBoundingClientRect().bottom)
    .toBeGreaterThan(0);
  await page.viewport(innerWidth, innerHeight);
});

// The caret stands behind the 't' of the second line. The new text has a line more above it and
// another word below, so the '-' has to land in what is now the third line, as 't-wo', and not at
// the old line or offset.
test('what somebody else changes in the file leaves the caret where it is among the words', async () => {
  const { controller, disk, type } = await openEditor('one\ntwo\nthree\n');
  await type('{ArrowDown}{ArrowRight}');
  disk.contents = 'zero\none\ntwo\n3\nfour\n';
  await controller.refresh();
  await expect.element(page.getByText('four')).toBeVisible();
  await userEvent.keyboard('-');
  await expect.poll(() => controller.getState().draft).toBe('zero\none\nt-wo\n3\nfour\n');
});

test.each([
  ['in the middle', 3000, 170, (text: string) => `new\nnew\nnew\n${text}`],
  ['at the top', 0, 1, (text: string) => `${text}end`],
])('what somebody else writes moves nothing for who reads %s of the file', async (_where, scrollTop, line, change) => {
  const { controller, disk, type } = await openEditor(
    Array.from({ length: 400 }, (_, index) => `line ${index}`).join('\n') + scrollTop,
  );
  // The caret is elsewhere.
  await type(scrollTop === 0 ? '{Control>}{End}{/Control}' : '{ArrowDown}');
  await new Promise(requestAnimationFrame);
  page.getByTestId('pane').element().firstElementChild!.scrollTop = scrollTop;
  const lineAt = (index: number) => page.getByText(`line ${index}`, { exact: true });
  // After a long way the editor first draws what is in view, and puts it where it belongs with the lines around it.
  await expect.element(lineAt(line + 15)).toBeInTheDocument();
  // The words are the line itself until they have their colours.
  const topOfLine = () => lineAt(line).element().closest('[data-line]')!.getBoundingClientRect().top;
  const top = topOfLine();
  disk.contents = change(controller.getState().draft);
  await controller.refresh();
  for (let frame = 0; frame < 5; frame++) await new Promise(requestAnimationFrame);
  // The line has to be at exactly the same pixel. In the first case three lines are added above
  // it, so the view has to scroll along by their height. In the second the text grows at the end,
  // where the caret is, and that must not pull the view down.
  expect(topOfLine()).toBe(top);
});

// The draft has to equal the text on disk to the last character, or the file would count as
// changed by the user. That includes a switch between the two kinds of line endings, and a lone
// carriage return inside a line, which must survive in a file whose lines end otherwise.
test.each([
  ['one\r\ntwo\r\n', 'one\ntwo\nfour\n'],
  ['one\ntwo\n', 'one\r\ntwo\r\nfour\r\n'],
  ['10 %\r20 %\ntwo\nthree\n', '10 %\r20 %\ntwo\nfour\n'],
])('a file that changes on disk from %j to %j is no unsaved change', async (before, after) => {
  const { controller, disk, type } = await openEditor(before);
  await type('{ArrowDown}');
  disk.contents = after;
  await controller.refresh();
  await expect.element(page.getByText('four')).toBeVisible();
  expect(controller.getState().draft).toBe(after);
});

test('a file that becomes again what it was before a save is shown so', async () => {
  const { controller, type } = await openEditor('before\n');
  await type('typed ');
  await expect.element(page.getByText('typed before')).toBeVisible();
  await controller.save(controller.getState().draft);
  // The disk of this test has kept the old text, as if git had taken the change back.
  await controller.refresh();
  await expect.element(page.getByText('before', { exact: true })).toBeVisible();
  await expect.element(page.getByText('typed before')).not.toBeInTheDocument();
});

// The change on disk becomes a step of the same history, between the user's own two. Three undos
// lead through the states backwards to the first text, and three redos forwards to the last. The
// caret has to be behind 'own ' again, so '!' gives 'own !two'.
test('own words before and after a change of somebody else are taken back and come again, one after the other', async () => {
  const { controller, disk, type } = await openEditor('one\ntwo\n');
  const draft = () => expect.poll(() => controller.getState().draft);
  await type('{ArrowDown}my ');
  await controller.save(controller.getState().draft);
  disk.contents = 'zero\none\nmy two\nthree\n';
  await controller.refresh();
  await draft().toBe('zero\none\nmy two\nthree\n');
  await userEvent.keyboard('own ');
  const states = ['one\ntwo\n', 'one\nmy two\n', 'zero\none\nmy two\nthree\n', 'zero\none\nmy own two\nthree\n'];
  await draft().toBe(states[3]);
  for (const state of states.slice(0, 3).toReversed()) {
    await userEvent.keyboard('{Control>}z{/Control}');
    await draft().toBe(state);
  }
  for (const state of states.slice(1)) {
    await userEvent.keyboard('{Control>}{Shift>}z{/Shift}{/Control}');
    await draft().toBe(state);
  }
  // The caret is at its words.
  await userEvent.keyboard('!');
  await draft().toBe('zero\none\nmy own !two\nthree\n');
});

test('own words that are taken back can come again when somebody else has changed the file, and undoing that change is no reason to overwrite it', async () => {
  const { controller, disk, show, type } = await openEditor('one\n');
  const draft = () => expect.poll(() => controller.getState().draft);
  const undo = () => userEvent.keyboard('{Control>}z{/Control}');
  const redo = () => userEvent.keyboard('{Control>}{Shift>}z{/Shift}{/Control}');
  const save = () => controller.save(controller.getState().draft);
  await type('my ');
  disk.contents = 'one\ntheirs\n';
  await undo();
  await draft().toBe('one\n');
  await redo();
  await draft().toBe('my one\n');
  await undo();

  // As long as 'my ' could be redone, the new text on disk was not put in its place. Leaving the
  // text lets it in.
  await page.getByRole('button', { name: 'What follows' }).click();
  await draft().toBe('one\ntheirs\n');
  await show('hidden');
  await show('visible');
  await type('{Control>}z{/Control}');
  await draft().toBe('one\n');
  // The write succeeds only for the revision 'one\ntheirs\n', which is on disk. Undoing that
  // change shows a text that belongs to the revision before it, so saving has to be refused, or it
  // would silently remove the other's line. The same holds for what is typed from there and for
  // going back and forth.
  expect(await save()).toBe(false);
  await userEvent.keyboard('own ');
  await draft().toBe('own one\n');
  expect(await save()).toBe(false);
  await undo();
  await redo();
  expect(await save()).toBe(false);

  await controller.open({ workspaceDirectory: '/app', relativePath: 'a.txt', forceReload: true });
  await draft().toBe('one\ntheirs\n');
  await undo();
  await draft().toBe('own one\n');
  await redo();
  // The redo leads to the text that the disk really has, so what is typed on top of it may be
  // saved, and the write finds the revision it expects.
  await userEvent.keyboard('!');
  await draft().toBe('one\ntheirs!\n');
  expect(await save()).toBe(true);
});

// Each text has 10,000 lines of 81 characters, 810,000 in all, and no line in common with the
// next, so every step of the history replaces everything. Even so, four undos have to lead back
// through all of them to the text before 'x'.
test('own words in a long text are taken back also after a program has written it anew three times', async () => {
  const texts = ['a', 'b', 'c', 'd'].map((letter) => `${letter.repeat(80)}\n`.repeat(10_000));
  const { controller, disk, type } = await openEditor(texts[0]!);
  // Polls for a boolean, so that a mismatch does not print texts of this size.
  const isText = (text: string) => expect.poll(() => controller.getState().draft === text).toBe(true);
  await type('x');
  await isText(`x${texts[0]}`);
  await controller.save(controller.getState().draft);
  for (const text of texts.slice(1)) {
    disk.contents = text;
    await controller.refresh();
  }
  for (const text of [texts[2]!, texts[1]!, `x${texts[0]}`, texts[0]!]) {
    await userEvent.keyboard('{Control>}z{/Control}');
    await isText(text);
  }
});

test('a file that a program writes again and again holds little more than its text', async () => {
  const { controller, disk, isReady } = await openEditor('0\n');
  await isReady();
  // Writes new random lines the given number of times, lets the editor draw after each, and
  // returns the heap in use. Garbage is collected first, or what is merely waiting to be freed
  // would count too.
  const write = async (count: number) => {
    for (let time = 0; time < count; time++) {
      disk.contents = Array.from({ length: 4000 }, () => `${Math.random()}`).join('\n');
      await controller.refresh();
      await new Promise(requestAnimationFrame);
    }
    await cdp().send('HeapProfiler.collectGarbage');
    return (await cdp().send('Runtime.getHeapUsage')).usedSize;
  };
  // The first five writes fill whatever is set up once, so that the comparison sees only growth.
  // The next 25 may add less than 12,000,000 bytes together, that is 480,000 for each.
  const before = await write(5);
  expect((await write(25)) - before).toBeLessThan(12_000_000);
});
