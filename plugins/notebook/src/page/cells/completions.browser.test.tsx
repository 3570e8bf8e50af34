import { autocompletion, completionStatus } from '@codemirror/autocomplete';
import { insertNewline } from '@codemirror/commands';
import { EditorView, keymap } from '@codemirror/view';
import type { NotebookClient } from '@vorn/notebook-client/protocol';
import { expect, test } from 'vitest';
import { userEvent } from 'vitest/browser';
import { completeFromPython, offerKeys, startCompletionAfterWord } from './completions';

const NAMES = ['int', 'input', 'in', 'total', '%pdb'];

/** In one piece: Python is asked once, however long the machine takes for a key. */
const write = (text: string) => document.execCommand('insertText', false, text);

/** An editor whose Python answers when the test says so. */
function openEditor() {
  const answers: (() => void)[] = [];
  const request = (_method: string, { code, cursor }: { code: string; cursor: number }) =>
    new Promise((resolve) => {
      // For "total to" with the cursor at 8 the word starts at 6, so "to" is looked up and would
      // be replaced.
      const start = code.slice(0, cursor).search(/\w*$/);
      // The percent sign is left out of the comparison, so "pd" matches "%pdb" and the filter in
      // completeFromPython has something to drop.
      const matches = NAMES.filter((name) => name.replace('%', '').startsWith(code.slice(start, cursor)));
      answers.push(() => resolve({ matches, start, end: cursor }));
    });
  const client = { state: { lifecycle: 'Running', runs: {} }, request } as unknown as NotebookClient;
  // The offer keys come first, and Enter and Tab reach the later bindings only when these return
  // false. The default keymap is off because it would take Enter before acceptUnlessWhole. Without
  // the zero delay, a key pressed just after the offers open would not accept one.
  const view = new EditorView({
    parent: document.body,
    extensions: [
      keymap.of([...offerKeys, { key: 'Enter', run: insertNewline }, { key: 'Tab', run: startCompletionAfterWord }]),
      autocompletion({ override: [completeFromPython(client)], defaultKeymap: false, interactionDelay: 0 }),
    ],
  });
  view.focus();
  const type = async (text: string) => {
    // Requests from earlier typing are forgotten, so that the poll below waits for the one that
    // this text causes.
    answers.length = 0;
    write(text);
    await expect.poll(() => answers.length).toBeGreaterThan(0);
    for (const answer of answers) answer();
    await expect.poll(() => completionStatus(view.state)).not.toBe('pending');
  };
  return { view, answers, type };
}

// The first Enter completes "tot", and the second finds no offer open and breaks the line. For
// "in" the selected offer equals the word, so Enter closes the list and goes on to the new line.
// For "total" the sole match is the word itself, and no list opens.
test('Enter takes an offer, but begins a new line after a word that is whole', async () => {
  const { view, type } = openEditor();
  await type('tot');
  expect(completionStatus(view.state)).toBe('active');
  await userEvent.keyboard('{Enter}{Enter}');
  expect(view.state.doc.toString()).toBe('total\n');
  await type('in');
  expect(completionStatus(view.state)).toBe('active');
  await userEvent.keyboard('{Enter}');
  expect(view.state.doc.toString()).toBe('total\nin\n');
  await type('total');
  expect(completionStatus(view.state)).toBe(null);
});

// While typing, "%pdb" is dropped for "pd" and no match remains, so Enter breaks the line. Tab
// records the document as asked in, which lets the command through.
test('a command of IPython is no end of a name that somebody writes, until they ask', async () => {
  const { view, answers, type } = openEditor();
  await type('import pandas as pd');
  await userEvent.keyboard('{Enter}');
  expect(view.state.doc.toString()).toBe('import pandas as pd\n');
  await type('pd');
  answers.length = 0;
  await userEvent.keyboard('{Tab}');
  await expect.poll(() => answers.length).toBeGreaterThan(0);
  for (const answer of answers) answer();
  await expect.poll(() => completionStatus(view.state)).toBe('active');
});

test('Tab asks for offers and takes one', async () => {
  const { view, answers, type } = openEditor();
  await type('total to');
  await userEvent.keyboard('{Tab}');
  expect(view.state.doc.toString()).toBe('total total');
  answers.length = 0;
  // Backspace leaves "total tota" with no offer open, so Tab falls through to asking.
  await userEvent.keyboard('{Backspace}{Tab}');
  await expect.poll(() => answers.length).toBeGreaterThan(0);
  for (const answer of answers) answer();
  await expect.poll(() => completionStatus(view.state)).toBe('active');
});

test('who writes on after asking for offers gets none where they are then', async () => {
  const { view, answers } = openEditor();
  write('to');
  await userEvent.keyboard('{Tab}');
  await expect.poll(() => answers.length).toBeGreaterThan(0);
  write('tal()');
  // The list is emptied while answering, so the last check shows that no further request was made.
  // The text is no longer the one asked in, and no word stands before the cursor after "tal()".
  for (const answer of answers.splice(0)) answer();
  await expect.poll(() => completionStatus(view.state)).toBe(null);
  expect(answers).toHaveLength(0);
});

test('nothing is offered in a cell that the person has left', async () => {
  const { view, answers } = openEditor();
  write('in');
  await expect.poll(() => answers.length).toBeGreaterThan(0);
  // The answer arrives after the focus is gone, and completeFromPython then discards it.
  view.contentDOM.blur();
  for (const answer of answers) answer();
  await expect.poll(() => completionStatus(view.state)).toBe(null);
});
