/*
 * Tests the notebook editor on a real shared notebook document, mostly by pressing keys through
 * the command table and comparing a one-line picture of the cells. Other tests change the document
 * directly, as another person or the agent would, and check selection, undo and the identity of
 * cells. Running is a mock, so no kernel takes part.
 */
import { type YCodeCell, type YMarkdownCell, YNotebook } from '@jupyter/ydoc';
import { FROM_OTHERS } from '@vorn/notebook-client/protocol';
import { expect, test, vi } from 'vitest';
import { createCommandKeys } from './commandKeys';
import { NotebookEditor } from './NotebookEditor';

/**
 * Makes one code cell per source, with its index as id: "0", "1" and so on.
 */
function open(...sources: string[]) {
  const notebook = YNotebook.create({
    data: {
      cells: sources.map((source, index) => ({ cell_type: 'code', id: String(index), source, metadata: {} })),
      metadata: {},
      nbformat: 4,
      nbformat_minor: 5,
    } as never,
  });
  const run = vi.fn();
  // The editor asks this set through a callback, so a test can mark a cell as running after the
  // editor exists.
  const running = new Set<string>();
  const editor = new NotebookEditor(notebook, run, (id) => running.has(id));
  let time = 0;
  const commandOf = createCommandKeys(() => time);
  const press = (...keys: string[]) => {
    for (const name of keys) {
      // Keys are 100 ms apart on a clock of the test's own, so two D presses fall well within the
      // 1000 ms that a pair may take.
      time += 100;
      // The key stands last in a name: "held+Shift+Enter" gives the key "Enter" with the modifiers
      // "Shift" and "held".
      const [key = '', ...modifiers] = name.split('+').reverse();
      commandOf({
        key,
        code: key.length > 1 ? key : `Key${key.toUpperCase()}`,
        keyCode: 0,
        shiftKey: modifiers.includes('Shift'),
        ctrlKey: modifiers.includes('Ctrl'),
        altKey: modifiers.includes('Alt'),
        metaKey: false,
        repeat: modifiers.includes('held'),
      })?.(editor);
    }
  };
  // Draws the cells in order, joined by spaces: ">" marks the chosen one, "|" the one being edited
  // and "#" a Markdown cell. An empty cell leaves just its mark, so "a | b" is three cells with
  // the empty middle one being edited.
  const shown = () =>
    editor
      .getCells()
      .map((cell) => {
        const isChosen = cell.id === editor.getSelection().cellId;
        const mark = isChosen ? (editor.getSelection().isEditing ? '|' : '>') : '';
        return `${mark}${cell.cell_type === 'markdown' ? '#' : ''}${cell.source}`;
      })
      .join(' ');
  return { editor, press, run, running, shown, wait: (ms: number) => (time += ms) };
}

// Each case starts with cells "a" and "b", the first one chosen. In "one D is none" the arrow
// between resets the pair, so the second D counts as a first one again.
test.each<[string, string[], string]>([
  ['run and go on', ['Shift+Enter'], 'a >b'],
  ['run, stay', ['Ctrl+Enter'], '>a b'],
  ['run, new cell below', ['Alt+Enter'], 'a | b'],
  ['run the last one', ['ArrowDown', 'Shift+Enter'], 'a b |'],
  ['new ones above and below', ['a', 'ArrowDown', 'b'], ' a > b'],
  ['edit', ['j', 'Enter'], 'a |b'],
  ['to text and back', ['m'], '>#a b'],
  ['delete', ['d', 'd'], '>b'],
  ['delete, bring back', ['d', 'd', 'z'], '>a b'],
  ['one D is none', ['d', 'ArrowDown', 'd'], 'a >b'],
  ['the last cell leaves an empty one', ['d', 'd', 'd', 'd'], '>'],
  ['a held D is one', ['d', 'held+d', 'held+d'], '>a b'],
  ['a held Shift+Enter runs one cell', ['Shift+Enter', 'held+Shift+Enter', 'held+Shift+Enter'], 'a >b'],
  ['a held arrow walks on', ['a', 'ArrowDown', 'held+ArrowDown'], ' a >b'],
])('keys: %s', (_, keys, expected) => {
  const { press, shown } = open('a', 'b');
  press(...keys);
  expect(shown()).toBe(expected);
});

// The key at the place of B types "и" here, yet it must insert a cell below as "b" does.
test('the keys of cells count by their place in a layout without Latin letters', () => {
  const { editor, shown } = open('a');
  const modifiers = { shiftKey: false, ctrlKey: false, altKey: false, metaKey: false, repeat: false };
  createCommandKeys()({ key: 'и', code: 'KeyB', keyCode: 66, ...modifiers })?.(editor);
  expect(shown()).toBe('a >');
});

// Turning the cell into text drops its outputs. Restoring brings them back but must not bring back
// the old source, which would lose what was written since.
test('results that a change of type took come back, and the text stays as it is now', () => {
  const { editor, press, shown } = open('a', 'b');
  const results = [{ output_type: 'stream', name: 'stdout', text: 'done' }];
  (editor.getCells()[0] as YCodeCell).setOutputs(results as never);
  press('m');
  editor.getCells()[0]!.setSource('new');
  press('y', 'z');
  expect(shown()).toBe('>new b');
  expect(editor.getCells()[0]!.toJSON()).toMatchObject({ outputs: results });
});

test('pictures in a text that a change of type took come back', () => {
  const { editor, press } = open('a');
  press('m');
  const attachments = { 'plot.png': { 'image/png': 'aGk=' } };
  (editor.getCells()[0] as YMarkdownCell).setAttachments(attachments);
  press('y', 'm', 'z');
  expect(editor.getCells()[0]!.toJSON()).toMatchObject({ attachments });
});

test('only code runs, in its order', () => {
  const { editor, press, run } = open('a', '  ', 'b', 'c');
  press('m');
  editor.runAll();
  // Cell "0" has become Markdown and cell "1" holds only spaces, so both are left out.
  expect(run).toHaveBeenLastCalledWith(['2', '3']);
});

test('the keyboard stays where it was when somebody else deletes its cell', () => {
  const { editor, press, shown } = open('a', 'b', 'c');
  press('ArrowDown');
  editor.notebook.deleteCell(1);
  expect(shown()).toBe('a >c');
});

test('who writes while somebody else deletes their cell gives no commands until they pause', () => {
  // The clock is faked before the editor is opened, so that whatever it times follows the test.
  vi.useFakeTimers();
  const { editor, press } = open('a', 'b');
  press('Enter');
  editor.notebook.deleteCell(0);
  // Each key that is taken begins the wait anew: the first three come 2300 ms after the deletion
  // in all and still count as writing. Only a gap of 1000 ms ends it.
  const isStillForText = [500, 900, 900, 1000].map((pause) => {
    vi.advanceTimersByTime(pause);
    return editor.takeKeyForGoneText();
  });
  vi.useRealTimers();
  expect(isStillForText).toEqual([true, true, true, false]);
});

// Here the person removed the cell themselves, so no letters meant for its text are still on their
// way.
test('who deletes the cell that they write in gives commands at once', () => {
  const { editor, press } = open('a', 'b');
  press('Enter');
  editor.delete();
  expect(editor.takeKeyForGoneText()).toBe(false);
});

test('a text takes back its own changes, and none of another one', () => {
  const { editor, shown } = open('a', 'b');
  const [first, second] = editor.getCells().map((cell) => ({ cell, history: editor.historyOf(cell) }));
  first!.cell.ysource.insert(1, '!');
  second!.cell.ysource.insert(1, '?');
  // The second undo has nothing left to take back, and must not reach for the "!" in the other
  // cell.
  for (let times = 0; times < 2; times++) second!.history.undo();
  expect(shown()).toBe('>a! b');
});

test('what the agent has replaced comes back step by step, and what a cell came with stays', () => {
  const { editor } = open('a');
  const { notebook } = editor;
  // The origin of the transaction marks the change as somebody else's, as distinct from the edits
  // made directly on the text below.
  const asAgent = (change: () => void) => notebook.ydoc.transact(change, FROM_OTHERS);
  asAgent(() => notebook.addCell({ cell_type: 'code', source: 'new' }));
  for (const cell of editor.getCells()) {
    const before = cell.source;
    cell.ysource.insert(cell.ysource.length, ' mine');
    asAgent(() => cell.setSource('theirs'));
    cell.ysource.insert(0, 'not ');
    const history = editor.historyOf(cell);
    const steps = Array.from({ length: 4 }, () => {
      history.undo();
      return cell.source;
    });
    // For "a" the text is "not theirs" before the first undo, then "theirs", "a mine" and "a". The
    // fourth undo changes nothing, because the text that a cell came with is no step, even in the
    // cell that the agent added.
    expect(steps).toEqual(['theirs', `${before} mine`, before, before]);
  }
});

test('however fast a text is written, each line is taken back by itself', () => {
  const { editor } = open('');
  const cell = editor.getCells()[0]!;
  const history = editor.historyOf(cell);
  // Letters arrive one by one without a pause, so time cannot separate the steps. A line break
  // begins a new one, and undo takes it away together with the line after it.
  for (const letter of 'a = 1\nb = 2\nc') cell.ysource.insert(cell.ysource.length, letter);
  history.undo();
  expect(cell.source).toBe('a = 1\nb = 2');
  history.undo();
  expect(cell.source).toBe('a = 1');
});

// A shared type cannot be put in a second place once it is in the document, so a swap has to
// recreate one of the two cells. Comparing objects shows which one was kept: normally the chosen
// cell, but the running neighbour when there is one.
test('of two cells that change places the running one stays what it is, else the chosen one', () => {
  const { editor, running, shown } = open('a', 'b');
  const chosen = editor.getCells()[0];
  editor.shift(1);
  expect(shown()).toBe('b >a');
  expect(editor.getCells()[1]).toBe(chosen);
  const runningCell = editor.getCells()[0]!;
  running.add(runningCell.id);
  editor.shift(-1);
  expect(shown()).toBe('>a b');
  expect(editor.getCells()[1]).toBe(runningCell);
});

test('whoever was writing when the page went writes on there, and no letter is a command', () => {
  const { editor } = open('one', 'two');
  // Opens a second editor on the same notebook, as a page that begins anew would, with the
  // remembered cell and whether it was being edited.
  const choose = (cellId: string, wasEditing?: boolean) =>
    new NotebookEditor(editor.notebook, vi.fn(), () => false, cellId, wasEditing).getSelection();
  expect(choose('1', true)).toMatchObject({ cellId: '1', isEditing: true, cursor: 'end' });
  expect(choose('1')).toEqual({ cellId: '1', isEditing: false });
  // Somebody else has deleted that cell since.
  expect(choose('gone', true)).toEqual({ cellId: '0', isEditing: false });
});
