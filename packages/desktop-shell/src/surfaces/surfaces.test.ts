/*
 * Drives one shell, one window and one page through real key presses and clicks, and checks both
 * what the page shows and what comes back to the test's own process. The tests run in order and
 * share everything set up before the first: the folder, the window, the page and its text field.
 * What one leaves behind meets the next, so a test that opens a menu, a dialog or a window also
 * has to see it closed. A question or chooser is started without being awaited, answered by keys
 * or mouse, and only then is its promise awaited.
 */
import { mkdirSync, mkdtempSync, rmSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import type { Page } from 'playwright-core';
import { afterAll, beforeAll, expect, onTestFinished, test, vi } from 'vitest';
import type { MenuItem, ShellWindow } from '../DesktopShell';
import { startTestShell, type TestShell } from '../testing/startTestShell';

// What the shell draws in a page, used as a person does: with the keyboard and the mouse.

const folder = mkdtempSync(join(tmpdir(), 'surfaces-'));
let program: TestShell;
let window: ShellWindow;
let page: Page;

beforeAll(async () => {
  mkdirSync(join(folder, 'inside', 'deep'), { recursive: true });
  // Each file holds its own relative path as text. The tests of the chooser count and name these
  // entries, so a new one here changes their numbers.
  for (const name of ['a.txt', 'b.txt', 'c.md', 'inside/d.txt']) writeFileSync(join(folder, name), name);
  program = await startTestShell({
    'app.localhost': `<button data-application-menu>Menu</button><p>Some words</p><textarea></textarea>
      <dialog>An open dialog of the page</dialog><a href="https://example.com/a b">Link</a>`,
  });
  ({ window, page } = await program.openWindow('surfaces'));
});
afterAll(async () => {
  // The shell goes first, so that nothing of it still uses the folder when that is removed.
  await program.close();
  rmSync(folder, { recursive: true });
});

/**
 * Gets the label of each item made by `action` when it runs, in the order of the runs. A label
 * that stands here twice means that an item ran twice.
 */
const chosen: string[] = [];
const action = (label: string, enabled = true): MenuItem => ({
  type: 'action',
  label,
  enabled,
  accelerator: 'Ctrl+Alt+X',
  run: () => chosen.push(label),
});
/**
 * Presses one key after the other, each sent only when the one before is done. A string such as
 * 'Control+W' is a single press with the modifier held.
 */
const press = async (...keys: string[]) => {
  for (const key of keys) await page.keyboard.press(key);
};

test('the application menu opens by button and F10, not by Alt, and each way to choose runs the item once', async () => {
  chosen.length = 0;
  window.setApplicationMenu([
    {
      type: 'submenu',
      label: 'File',
      items: [action('New'), { type: 'separator' }, action('Closed', false), action('Save')],
    },
    { type: 'role', role: 'front' },
    { type: 'role', role: 'selectAll' },
  ]);
  await page.getByRole('button', { name: 'Menu' }).click();
  await page.getByRole('menuitem', { name: 'File' }).click();
  await page.getByRole('menuitem', { name: 'New' }).click();
  // `run` is called in this process, which may be later than the end of the click in the page, so
  // the check is repeated until it holds.
  await vi.waitFor(() => expect(chosen).toEqual(['New']));

  await page.fill('textarea', 'Text');
  await press('F10');
  await page.getByRole('menu').waitFor();
  // Of the three entries given only two are drawn: the role 'front' gets none. The role
  // 'selectAll' shows its usual key though no accelerator was set.
  expect(await page.getByRole('menuitem').allInnerTexts()).toEqual(['File', 'Select All\nCtrl+A']);
  // ArrowRight opens "File", the letter leads to "Save", and Enter runs it. 'New' must still stand
  // there just once, from the click before.
  await press('ArrowRight', 's', 'Enter');
  await vi.waitFor(() => expect(chosen).toEqual(['New', 'Save']));

  // Who goes to another window by Alt+Tab may leave an Alt alone here.
  const hear = vi.fn();
  window.on('chord', hear);
  window.setChords(['F2']);
  // An absent menu proves nothing until the page has handled Alt. F2 is sent after it, so once F2
  // is reported Alt has been dealt with. F2 is repeated because the page may not know the chord at
  // first.
  await press('Alt');
  await vi.waitFor(async () => {
    await press('F2');
    expect(hear).toHaveBeenCalled();
  });
  expect(await page.getByRole('menu').count()).toBe(0);
  window.setChords([]);
  await press('F10');
  await page.getByRole('menu').waitFor();
  // F10 puts the focus on the first item, "File", and ArrowUp goes round from there to the last,
  // "Select All".
  await press('ArrowUp', 'Enter');
  // Back in the field, the role does there what its name says.
  await vi.waitFor(async () => expect(await page.evaluate(() => document.activeElement?.tagName)).toBe('TEXTAREA'));
  // Compares with 'Text', which was filled into the field above, so a selection of the whole page
  // would not pass.
  const selectsAll = () =>
    vi.waitFor(async () => expect(await page.evaluate(() => String(getSelection()))).toBe('Text'));
  await selectsAll();

  // The button leaves the keyboard to the field as well.
  await press('End');
  await page.getByRole('button', { name: 'Menu' }).click();
  await page.getByRole('menuitem', { name: 'Select All' }).click();
  await selectsAll();
});

test('a role of the menu answers to its usual keys, unless it has others or the page records keys', async () => {
  // The answer false keeps the window open, so the same window can be asked again and again.
  const mayClose = vi.fn(() => false);
  window.setCloseHandler(mayClose);
  const reported: string[] = [];
  window.on('chord', (chord) => reported.push(chord));
  const reports = (chord: string) =>
    vi.waitFor(async () => {
      // A chord may be pressed several times before the page knows it, and its late reports can
      // arrive during the wait for the next one. Hence the check looks for the chord among all
      // that came, and hence each call below uses two new keys.
      await press(chord);
      expect(reported.splice(0)).toContain(chord);
    });
  /** How often the window was asked to close. The first key tells when the page knows its keys, the last when it has had them. */
  const askedBy = async ([first, last]: [string, string], accelerator?: string, options = {}) => {
    // Forgets the calls of the round before, but keeps the answer false.
    mayClose.mockClear();
    window.setApplicationMenu([{ type: 'role', role: 'close', accelerator }]);
    window.setChords([first, last], options);
    await reports(first);
    await press('Control+W');
    await reports(last);
    return mayClose.mock.calls.length;
  };
  // Without an accelerator the role listens to Ctrl+W: one press, one question.
  expect(await askedBy(['F2', 'F3'])).toBe(1);
  // Alt+F4 takes the place of the usual key and is not added to it, so Ctrl+W asks nothing.
  expect(await askedBy(['F4', 'F6'], 'Alt+F4')).toBe(0);
  // The keys of the menu rest here while the chords go on: F7 and F8 must still be reported for
  // `askedBy` to return at all.
  expect(await askedBy(['F7', 'F8'], undefined, { menuRests: true })).toBe(0);
  window.setChords([]);
});

test('the keys of the menu work while a button has the keyboard that rests, and refuses all keys', async () => {
  const mayClose = vi.fn(() => false);
  window.setCloseHandler(mayClose);
  window.setApplicationMenu([{ type: 'role', role: 'close' }]);
  const button = await page.evaluateHandle(() => {
    const resting = document.createElement('button');
    // A button with `ariaDisabled` can still have the focus, which one with `disabled` could not.
    // The handler that returns false cancels the default of each key, and the menu has to hear
    // Ctrl+W in spite of it.
    Object.assign(resting, { ariaDisabled: 'true', onkeydown: () => false });
    document.body.append(resting);
    resting.focus();
    return resting;
  });
  // Registered before the checks, so the button also goes when one of them fails.
  onTestFinished(() => button.evaluate((resting) => resting.remove()));
  await vi.waitFor(async () => {
    await press('Control+W');
    expect(mayClose).toHaveBeenCalled();
  });
});

test('the second click on an entry of a menu is nothing to what lies below', async () => {
  await page.evaluate(() => {
    // The title of the body serves as a log that can be read from outside. `detail` is the number
    // of the click in its series, 1 for a single one and 2 for the second of a double click.
    const note = ({ type, detail }: MouseEvent) => (document.body.title += `${type} ${detail} `);
    for (const type of ['mousedown', 'click', 'dblclick'] as const) document.addEventListener(type, note);
  });
  void window.showMenu([action('New')], { x: 50, y: 50 });
  const entry = page.getByRole('menuitem', { name: 'New' });
  await entry.click();
  await entry.waitFor({ state: 'detached' });
  // Whatever the first click wrote does not count, only what follows once the entry has gone.
  await page.evaluate(() => (document.body.title = ''));
  // The mouse has not moved, so this press falls on the page where the entry was. Unheld, it would
  // log a mousedown and a click with 2, and a dblclick.
  await page.mouse.down({ clickCount: 2 });
  await page.mouse.up({ clickCount: 2 });
  expect(await page.getAttribute('body', 'title')).toBe('');
  // A fresh click close by gets through again. It also shows that the empty title above was not
  // due to listeners that hear nothing.
  await page.mouse.click(60, 60);
  expect(await page.getAttribute('body', 'title')).toBe('mousedown 1 click 1 ');
});

test('a context menu lies above an open dialog, and Copy copies what was selected', async () => {
  const stop = window.on('context-menu', ({ x, y, selectionText }) => {
    // The selected text becomes the label of a second item, so the menu is built from what the
    // event reports.
    void window.showMenu([{ type: 'role', role: 'copy' }, action(selectionText)], { x, y });
  });
  onTestFinished(stop);
  await page.evaluate(() => getSelection()?.selectAllChildren(document.querySelector('p')!));
  await page.click('p', { button: 'right' });
  // The menu has gone before the page hears what was chosen.
  const hasCopied = page.evaluate(
    () => new Promise<void>((resolve) => addEventListener('copy', () => resolve(), { once: true })),
  );
  // The wait for 'copy' was begun without `await`: the listener has to be there before this click,
  // and awaiting it any earlier would never end.
  await page.getByRole('menuitem', { name: 'Copy' }).click();
  await hasCopied;
  // Emptied so that the field holds nothing but what is pasted.
  await page.fill('textarea', '');
  await page.focus('textarea');
  await press('Control+KeyV');
  await vi.waitFor(async () => expect(await page.inputValue('textarea')).toBe('Some words'));

  // A modal dialog lies in the top layer and makes the rest of the page inert. The click on "Copy"
  // succeeds only if the menu lies above the dialog and is not inert itself.
  await page.evaluate(() => document.querySelector('dialog')!.showModal());
  await page.click('dialog', { button: 'right' });
  await page.getByRole('menuitem', { name: 'Copy' }).click();
  await page.getByRole('menu').waitFor({ state: 'detached' });
  // Left open, the dialog would keep the page inert for the tests that follow.
  await page.evaluate(() => document.querySelector('dialog')!.close());
});

test('who opens a context menu by key begins at the first item that can be used', async () => {
  const run = vi.fn();
  const stop = window.on('context-menu', ({ x, y, byKey }) => {
    void window.showMenu(
      [
        { type: 'role', role: 'undo', enabled: false },
        { type: 'action', label: 'Look up', run },
      ],
      { x, y, byKey },
    );
  });
  onTestFinished(stop);
  await page.focus('textarea');
  await press('Shift+F10');
  await page.getByRole('menu').waitFor();
  // The first item is disabled, so Enter reaches `run` only if the focus has passed over it to
  // "Look up".
  await press('Enter');
  await vi.waitFor(() => expect(run).toHaveBeenCalledOnce());
});

test('the menu undoes what an editor with a history of its own can take back', async () => {
  const offered: boolean[] = [];
  const stop = window.on('context-menu', ({ x, y, canUndo, canRedo }) => {
    offered.push(canUndo, canRedo);
    void window.showMenu([{ type: 'role', role: 'undo' }], { x, y });
  });
  onTestFinished(stop);
  await page.evaluate(() => {
    const editor = document.createElement('div');
    editor.contentEditable = 'true';
    editor.textContent = 'drawn';
    // Tells the shell what the editor can take back. With 'undo' alone the event reports `canUndo`
    // as true and `canRedo` as false.
    editor.dataset['editHistory'] = 'undo';
    editor.addEventListener('keydown', (event) => {
      // The text changes by Ctrl+Z and in no other way, so 'undone' shows that the role reached
      // the editor as that key.
      if (!event.ctrlKey || event.key !== 'z') return;
      event.preventDefault();
      editor.textContent = 'undone';
    });
    document.querySelector('p')!.append(editor);
  });
  await page.click('p > div', { button: 'right' });
  await page.getByRole('menuitem', { name: 'Undo' }).click();
  await page.getByText('undone').waitFor();
  expect(offered).toEqual([true, false]);
  await page.evaluate(() => document.querySelector('p > div')!.remove());
});

test('a menu that opens in a corner keeps its distance from the edges', async () => {
  const [width, height] = await page.evaluate(() => [innerWidth, innerHeight] as const);
  void window.showMenu(
    Array.from({ length: 8 }, (_, index) => action(`Item ${index}`)),
    { x: width, y: height },
  );
  const menu = page.getByRole('menu');
  // While the menu is still moving or growing its box would be measured too early.
  await menu.evaluate((element) => Promise.all(element.getAnimations().map(({ finished }) => finished)));
  const box = (await menu.boundingBox())!;
  // Asked for at the very corner, the menu is moved inwards until 8 pixels are left on both sides.
  // In a page of 1000 by 700 it ends at 992 and 692.
  expect([box.x + box.width, box.y + box.height]).toEqual([width - 8, height - 8]);
  await press('Escape');
  await menu.waitFor({ state: 'detached' });
});

test('the word under the pointer can be replaced', async () => {
  const words: string[] = [];
  const stop = window.on('context-menu', ({ word }) => void words.push(word));
  await page.fill('textarea', 'helo you');
  // The position lies within the first word, and a click in the middle of the field could miss the
  // text.
  await page.click('textarea', { button: 'right', position: { x: 10, y: 10 } });
  await vi.waitFor(() => expect(words).toEqual(['helo']));
  // No word is named: it replaces the one that was clicked last, and leaves " you" as it was.
  await window.replaceWord('hello');
  expect(await page.inputValue('textarea')).toBe('hello you');
  stop();
});

// Each row has a name for the title, the keys, and the index of the button that answers. The arrow
// starts at the default, 1, and leads to 0: ArrowRight goes to the button before it in the array.
test.each([
  ['Enter', ['Enter'], 1],
  ['Escape', ['Escape'], 2],
  ['the arrow keys', ['ArrowRight', 'Enter'], 0],
])('a message box answers %s', async (_name, keys, answer) => {
  const options = { message: 'Delete it?', buttons: ['Delete', 'Keep', 'Cancel'], defaultId: 1, cancelId: 2 };
  const answered = program.shell.dialogs.message(options, window);
  await page.getByRole('alertdialog').waitFor();
  await press(...keys);
  expect(await answered).toBe(answer);
});

test('a question that nobody expects hears no key but Escape before the person has gone to a button', async () => {
  const options = { message: 'Leave?', buttons: ['Leave', 'Stay'], isUnexpected: true };
  const turnedAway = program.shell.dialogs.message(options, window);
  const box = page.getByRole('alertdialog');
  await box.waitFor();
  // Whoever writes in vim presses that, too, before they see the question.
  await press('Enter', ' ', 'Escape');
  expect(await box.isVisible()).toBe(true);
  // The Escape right behind the other keys closed nothing, but a later one does. It is pressed
  // anew at each try until the box has gone.
  await expect.poll(() => press('Escape').then(() => box.isVisible())).toBe(false);
  // Without a `cancelId` Escape answers with the last button, here 1.
  expect(await turnedAway).toBe(1);
  const answered = program.shell.dialogs.message(options, window);
  await box.waitFor();
  await press('Enter', ' ', 'Tab');
  const leave = box.getByRole('button', { name: 'Leave' });
  expect(await leave.evaluate((button) => button.matches(':focus'))).toBe(true);
  // Once Tab has reached "Leave", the other keys count as well: ArrowLeft goes on to "Stay", index
  // 1, and Enter takes it.
  await press('ArrowLeft', 'Enter');
  expect(await answered).toBe(1);
});

test('what is typed goes into the field of a question, and into that of one that nobody expects only after Tab', async () => {
  const options = { message: 'Who are you?', buttons: ['OK', 'Cancel'], text: 'Ann' };
  for (const [isUnexpected, text] of [
    [false, 'abc'],
    [true, 'c'],
  ] as const) {
    const answered = program.shell.dialogs.prompt({ ...options, isUnexpected }, window);
    await page.getByRole('alertdialog').waitFor();
    // What is typed replaces 'Ann' and is not added to it. In the second round 'a', 'b' and the
    // first Enter are lost, Tab leads into the field, and only 'c' arrives.
    await press('a', 'b', ...(isUnexpected ? ['Enter', 'Tab'] : []), 'c', 'Enter');
    expect(await answered).toEqual({ button: 0, text });
  }
});

test('keys of the program rest while a message box is open', async () => {
  const pressed: string[] = [];
  window.on('chord', (chord) => pressed.push(chord));
  window.setChords(['Enter']);
  const answered = program.shell.dialogs.message({ message: 'Ready?', buttons: ['Yes'] }, window);
  await page.getByRole('alertdialog').waitFor();
  await press('Enter');
  // With the answer here the key has been handled, so the empty list below is not just a report
  // that is still on its way.
  expect(await answered).toBe(0);
  expect(pressed).toEqual([]);
  window.setChords([]);
});

test('a question is still asked when the page of its window hangs', async () => {
  const { window: hanging, page: busy } = await program.openWindow('hanging');
  const isBusy = new Promise((resolve) => hanging.on('message', resolve));
  // What is said before the bridge's socket is open waits in the page, and this one never has time again.
  const isOpen = `desktopShell.request('any').catch(() => {})`;
  // The script never ends, so its promise is not awaited. It fails at the latest when the window
  // closes, and that failure is caught here.
  busy.evaluate(`${isOpen}.then(() => { desktopShell.send('busy'); for (;;); })`).catch(() => {});
  await isBusy;
  const answered = program.shell.dialogs.message({ message: 'Close it?', buttons: ['Close', 'Wait'] }, hanging);
  // The third window, after that of the tests and the hanging one, is the question itself, which
  // cannot be drawn in a page that is busy.
  await vi.waitFor(() => expect(program.shell.windows).toHaveLength(3));
  // Closing the window of the question counts as turning away: 1, the last button.
  await program.shell.windows.at(-1)!.close();
  expect(await answered).toBe(1);
  await hanging.close();
});

test('a question that is taken back closes, and is answered as by Escape', async () => {
  const over = new AbortController();
  const options = { message: 'Close it?', buttons: ['Close', 'Wait'], signal: over.signal };
  const answered = program.shell.dialogs.message(options, window);
  // This question stands in a window of its own too, so the abort must not come before there are
  // two.
  await vi.waitFor(() => expect(program.shell.windows).toHaveLength(2));
  over.abort();
  expect(await answered).toBe(1);
  // Checked without waiting: by the time the answer comes, that window is no longer counted.
  expect(program.shell.windows).toHaveLength(1);
});

/**
 * The page has a dialog element of its own, but a closed one is hidden and not found by its role.
 * That leaves the chooser.
 */
const chooser = () => page.getByRole('dialog');

test('files are chosen by mouse in a folder that was entered, or by typing a path', async () => {
  const filters = [
    { name: 'Texts', extensions: ['txt'] },
    { name: 'All', extensions: ['*'] },
  ];
  const several = program.shell.dialogs.open({ multiple: true, defaultPath: folder, filters }, window);
  await page.getByRole('option', { name: 'a.txt' }).waitFor();
  // The first filter holds at the start: "a.txt", "b.txt" and the folder "inside" are listed,
  // "c.md" is not. Folders pass each filter.
  expect(await page.getByRole('listbox').getByRole('option').count()).toBe(3);
  await page.getByRole('option', { name: 'a.txt' }).click();
  await page.getByRole('option', { name: 'b.txt' }).click({ modifiers: ['Control'] });
  await chooser().getByRole('button', { name: 'Open' }).click();
  expect(await several).toEqual([join(folder, 'a.txt'), join(folder, 'b.txt')]);

  const typed = program.shell.dialogs.open({ defaultPath: folder }, window);
  await page.getByRole('option', { name: 'inside' }).dblclick();
  await page.getByRole('option', { name: 'd.txt' }).waitFor();
  await page.keyboard.type('missing.txt');
  await press('Enter');
  const problem = page.getByText(`There is no "missing.txt" in "${join(folder, 'inside')}".`);
  await problem.waitFor();
  // A change of the name takes the complaint away. The path is read from the folder that was
  // entered, so '..' leads from "inside" back to "c.md".
  await page.getByRole('textbox', { name: 'Name or path' }).fill('../c.md');
  await problem.waitFor({ state: 'detached' });
  await press('Enter');
  expect(await typed).toEqual([join(folder, 'c.md')]);
});

test('typing chooses the first file that begins so, and the arrow keys go on from there', async () => {
  const opened = program.shell.dialogs.open({ defaultPath: folder }, window);
  await page.getByRole('option', { name: 'a.txt' }).waitFor();
  // The case of letters does not matter: 'A' finds "a.txt".
  await page.keyboard.type('A');
  expect(await page.getByRole('option', { selected: true }).innerText()).toContain('a.txt');
  await press('ArrowDown');
  // After an arrow key a new name begins. Added to the 'A' from before, the letters would be
  // 'Ab.', and no file begins so.
  await page.keyboard.type('b.');
  await press('Enter');
  expect(await opened).toEqual([join(folder, 'b.txt')]);
});

test('Tab leads into the list of files', async () => {
  const opened = program.shell.dialogs.open({ defaultPath: folder }, window);
  await page.getByRole('option', { name: 'a.txt' }).waitFor();
  // The list comes before the place where the focus begins, so the way into it is backwards.
  await press('Shift+Tab');
  await press('ArrowDown');
  await press('Enter');
  expect(await opened).toEqual([join(folder, 'a.txt')]);
});

test('a folder is chosen, and turning away chooses nothing', async () => {
  const inside = program.shell.dialogs.open({ directory: true, defaultPath: folder }, window);
  await page.getByRole('option', { name: 'inside' }).click();
  await chooser().getByRole('button', { name: 'Choose' }).click();
  expect(await inside).toEqual([join(folder, 'inside')]);

  const deeper = program.shell.dialogs.open({ directory: true, defaultPath: folder }, window);
  await chooser().waitFor();
  // With the slash at the end Enter goes into the folder. Without it, as with 'deep' below, the
  // folder is the choice.
  await page.keyboard.type('inside/');
  await press('Enter');
  await page.getByRole('listbox', { name: join(folder, 'inside') }).waitFor();
  await page.keyboard.type('deep');
  await press('Enter');
  expect(await deeper).toEqual([join(folder, 'inside', 'deep')]);

  const none = program.shell.dialogs.open({ defaultPath: folder }, window);
  await chooser().waitFor();
  await press('Escape');
  expect(await none).toEqual([]);
});

test('a file that nobody expects gets no words for its name that were meant for something else', async () => {
  const options = { defaultPath: join(folder, 'new.txt'), isUnexpected: true };
  const saved = program.shell.dialogs.save(options, window);
  await chooser().waitFor();
  await page.keyboard.type('yes');
  // Neither the letters nor Enter have any effect: the name stays as proposed and the chooser
  // remains open.
  await press('Enter');
  const name = page.getByRole('textbox', { name: 'Name' });
  expect(await name.inputValue()).toBe('new.txt');
  await name.click();
  // The click may have put the caret anywhere in the name. From the end, '2' makes "new.txt2".
  await press('End');
  await page.keyboard.type('2');
  await press('Enter');
  expect(await saved).toBe(join(folder, 'new.txt2'));
});

test('saving over a file asks first', async () => {
  const saved = program.shell.dialogs.save({ defaultPath: join(folder, 'a.txt') }, window);
  await chooser().waitFor();
  await press('Enter');
  await page.getByText('"a.txt" exists already.').waitFor();
  // The second Enter agrees to the question, and only then does the promise give the path.
  await press('Enter');
  expect(await saved).toBe(join(folder, 'a.txt'));
});
