/*
 * Checks what becomes of keys that were pressed before the interface could hear them. The tests
 * stand in for the early page through two globals: `takeFirstWords` gives the text already
 * written, and `takeTypedEarly` gives the keys that came after it. An event or a request for the
 * keyboard then sets off the hand-over, and the tests compare the fields, the chords that ran and
 * their order. Each test that sets `takeTypedEarly` clears it again, since a global would outlast
 * the test.
 */
import { nextFrame } from '@vorn/ui';
import { afterEach, expect, test } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { render } from 'vitest-browser-react';
import { addPrompt } from '../../testing/openOwnPaneWindow';
import { openSessionWindow } from '../../testing/openSessionWindow';
import { sessionPanes } from '../../testing/sessionPanes';
import { giveKeyboard } from './giveKeyboard';

// The last letter is taken in with the next frame. Until then a test's chords still run, and would take those of the next.
afterEach(nextFrame);

/** The page on which a session begins, and what was written before it was there. */
async function openWithFirstWords() {
  // Without any session the window shows the page on which one begins. Its prompt must have the
  // keyboard before the words are offered.
  const { kernel, view } = await openSessionWindow({ sessions: {} });
  addPrompt(kernel);
  await render(view);
  const prompt = page.getByLabelText('Prompt');
  await expect.element(prompt).toHaveFocus();
  // Gives the words once: it removes itself before it answers, so a second taker finds nothing and
  // the text cannot be put in twice.
  globalThis.takeFirstWords = () => {
    globalThis.takeFirstWords = undefined;
    return { before: 'first words', selected: '', after: '' };
  };
  return prompt;
}

test('what was written in the first picture of the window stands in the prompt, and the keys after it follow', async () => {
  const prompt = await openWithFirstWords();
  const keys = [new KeyboardEvent('keydown', { key: 'Enter' }), new KeyboardEvent('keydown', { key: '!' })];
  // Taking the keys empties the list, so a later call answers none. They are never dispatched as
  // events, and this is their only way in.
  globalThis.takeTypedEarly = () => keys.splice(0);
  // Whoever has pressed a button meanwhile has not written for nothing.
  (prompt.element() as HTMLElement).blur();
  dispatchEvent(new Event('firstframeend'));
  // The early Enter arrives as a line break and does not send the prompt.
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
  // Notes the text as it stands when each key arrives, which shows whether the first words were in
  // before it.
  field.addEventListener('keydown', ({ key }) => void done.push(`${key}: ${field.value}`));
  // Ctrl+Enter belongs to the words and goes to the prompt. Ctrl+K is the first chord, its repeat
  // is dropped because a held chord counts once, and the a waits until the chord has led
  // somewhere.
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
  // No pane has this id, so the wish stays open and the chord is still waiting when the click
  // comes.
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
  // The two attributes make this input pass for an open popover, which holds back the words as
  // long as it is there.
  menu.innerHTML = '<input data-slot="popover-content" data-open>';
  document.body.append(menu);
  menu.querySelector('input')?.focus();
  dispatchEvent(new Event('firstframeend'));
  await userEvent.keyboard('{Escape}');
  menu.remove();
  (prompt.element() as HTMLElement).focus();
  await expect.element(prompt).toHaveValue('first words');
});
