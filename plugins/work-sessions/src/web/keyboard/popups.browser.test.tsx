/*
 * Checks who gets the letters that are typed while a menu or dialog closes, or before the page has
 * heard what the person chose. Such moments are built by hand: a plain dialog from openDialog,
 * events with a time stamp of their own, a click taken apart into its steps. Keys are typed first,
 * then the dialog is removed or the pane is named, and the value of a field shows where they went.
 * In the other order the letters would reach the field by themselves and prove nothing.
 */
import { LabelledSelect } from '@vorn/ui';
import { expect, onTestFinished, test } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { createLatePane, openOwnPaneWindow } from '../../testing/openOwnPaneWindow';
import { giveKeyboard } from './giveKeyboard';

test('letters pressed before the page heard of a command are for the pane that it opens', async () => {
  await openOwnPaneWindow(createLatePane().component);
  const text = page.getByLabelText('Text of a');
  (text.element() as HTMLElement).blur();
  // Replaced as soon as giveKeyboard gets its promise, since a promise runs its executor at once.
  // Calling it later names the pane.
  let tellPane = (_paneId: string) => {};
  // The page was busy: what it hears now is younger than the letters that it hears next.
  const command = new Event('command');
  // An event takes its time stamp from a getter of its prototype, so a property of its own has to
  // cover it. A minute ahead, it is younger than the keys typed below.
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
  // This slot is one of those that popups.ts looks for, so focusedPopup finds the dialog around
  // its field.
  dialog.dataset['slot'] = 'dialog-content';
  dialog.dataset['open'] = '';
  const field = dialog.appendChild(document.createElement('input'));
  document.body.append(dialog);
  field.focus();
  // Only marks the dialog as closing, which is what isClosing reads. It stays in the page with the
  // keyboard in its field until a test removes it, as during a closing animation.
  const close = () => {
    delete dialog.dataset['open'];
    dialog.dataset['closed'] = '';
  };
  return { dialog, field, close };
}

test('letters pressed before the page could tell of a choice in the palette are for the pane that it opens', async () => {
  await openOwnPaneWindow(createLatePane().component);
  const { dialog, field, close } = openDialog();
  let tellPane = (_paneId: string) => {};
  field.addEventListener('keydown', ({ key, timeStamp }) => {
    if (key !== 'Enter') return;
    // The page was busy: when it tells of the choice, the letters have long been pressed.
    const choice = new Event('choice');
    Object.defineProperty(choice, 'timeStamp', { value: timeStamp + 60_000 });
    // Dispatching is synchronous: the dialog is closing and the keyboard promised before the
    // keydown of Enter is over, so before the first letter.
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
  // The field had the keyboard while the letters were typed, and still must not have written them.
  expect(field.value).toBe('');
});

test('what is typed while a dialog closes is written where the keyboard was before', async () => {
  await openOwnPaneWindow(createLatePane().component);
  const { dialog, field, close } = openDialog();
  close();
  const text = page.getByLabelText('Text of a');
  const steps: string[] = [];
  text.element().addEventListener('keydown', (event) => {
    const { key } = event as KeyboardEvent;
    // Letters have a key of one character. What is longer, such as ArrowUp, leaves no trace in the
    // text and is noted here.
    if (key.length > 1) steps.push(key);
  });
  await userEvent.keyboard('{ArrowUp}no letter ');
  dialog.remove();
  (text.element() as HTMLElement).focus();
  await userEvent.keyboard('is lost');
  await expect.element(text).toHaveValue('no letter is lost');
  expect(steps).toEqual(['ArrowUp']);
  expect(field.value).toBe('');
});

test('an arrow that was pressed while a dialog closed is for the row that has the keyboard back, and Enter for no pane', async () => {
  await openOwnPaneWindow(createLatePane().component);
  const { dialog, close } = openDialog();
  close();
  const row = document.body.appendChild(document.createElement('button'));
  onTestFinished(() => row.remove());
  const heard: string[] = [];
  // Events made by a script are not trusted, so this leaves out the real presses and notes the
  // keys that are passed on.
  const hear = ({ key, target, isTrusted }: KeyboardEvent) =>
    !isTrusted && heard.push(`${key} ${target === row ? 'on the row' : 'elsewhere'}`);
  window.addEventListener('keydown', hear);
  onTestFinished(() => window.removeEventListener('keydown', hear));
  await userEvent.keyboard('{ArrowUp}{Enter}');
  dialog.remove();
  row.focus();
  await expect.poll(() => heard).toEqual(['ArrowUp on the row', 'Enter on the row']);
  expect(document.activeElement).toBe(row);
});

test('a letter that was typed while a menu of a dialog closed is for no pane behind the dialog', async () => {
  const { run } = await openOwnPaneWindow(createLatePane().component);
  const settings = openDialog();
  const menu = openDialog();
  menu.close();
  await userEvent.keyboard('lost');
  menu.dialog.remove();
  // A div takes the focus only with a tabindex. This dialog was not closed, so it still stands
  // before the pane.
  settings.dialog.tabIndex = -1;
  settings.dialog.focus();
  // Gives letters that were held back time to turn up in the wrong place before the dialog goes.
  for (let frames = 0; frames < 5; frames++) await new Promise(requestAnimationFrame);
  settings.dialog.remove();
  await run('pane-1');
  await userEvent.keyboard('kept');
  // The whole value is compared: had the earlier letters been kept, it would be "lostkept".
  await expect.element(page.getByLabelText('Text of a')).toHaveValue('kept');
});

test('letters that come before the click on a menu is heard are for the pane that it opens', async () => {
  await openOwnPaneWindow(({ keyboardRef }) => <textarea ref={keyboardRef} aria-label="New" />);
  await page.getByRole('button', { name: 'Add tab', exact: true }).click();
  const item = page.getByRole('menuitem', { name: 'Own' });
  await item.hover();
  await expect.element(item).toHaveFocus();
  const pressed = item.element() as HTMLElement;
  // The press alone, without its click. While it lasts, isClosing takes a menu around the item for
  // one that goes.
  pressed.dispatchEvent(new PointerEvent('pointerdown', { bubbles: true }));
  await userEvent.keyboard('no letter is lost');
  pressed.dispatchEvent(new PointerEvent('pointerup', { bubbles: true }));
  // Pointer events made by a script bring no click with them, so it follows by itself.
  pressed.click();
  await expect.element(page.getByLabelText('New')).toHaveValue('no letter is lost');
});

test('a list from which something was chosen before keeps the keyboard from no pane', async () => {
  const labels = { web: 'web', server: 'server' };
  const { openByCommand, run } = await openOwnPaneWindow(
    () => <LabelledSelect aria-label="Folder" labels={labels} value="web" onValueChange={() => {}} />,
    { keepAlive: true },
  );
  await openByCommand();
  // Opened and used once, the list may stay in the page, hidden. popupsBeside has to pass over it,
  // or it would count as a popup beside the pane.
  await page.getByRole('combobox', { name: 'Folder' }).click();
  await page.getByRole('option', { name: 'server' }).click();
  await run('pane-1');
  await userEvent.keyboard('kept');
  await expect.element(page.getByLabelText('Text of a')).toHaveValue('kept');
});
