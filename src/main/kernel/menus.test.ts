/*
 * Tests how key chords are written as accelerators, how the model of an app menu is tidied when it
 * is rendered, and which entries a context menu has for the thing that was clicked. Rendered
 * context menus are reduced to short texts, so that order and separators can be compared in one
 * line.
 */
import type { MenuItem } from '@vorn/desktop-shell';
import { expect, test } from 'vitest';
import { acceleratorText } from './accelerators';
import { renderAppMenu } from './appMenu';
import { buildContextMenuItems } from '../platform/contextMenu';

// `Meta` is `Cmd` on the mac and `Super` on linux. `NumpadEnter` yields undefined, so a chord may
// have no text at all.
test.each([
  ['Shift+Meta+KeyB', 'mac', 'Shift+Cmd+B'],
  ['Shift+Meta+KeyB', 'linux', 'Shift+Super+B'],
  ['Alt+ArrowLeft', 'linux', 'Alt+Left'],
  ['Ctrl+Numpad5', 'linux', 'Ctrl+num5'],
  ['Ctrl+NumpadEnter', 'linux', undefined],
] as const)('%s on %s shows %s', (chord, platform, text) => {
  expect(acceleratorText(chord, platform)).toBe(text);
});

const labels = (items: readonly MenuItem[]): unknown[] =>
  items.map((item) => {
    if (item.type === 'submenu') return [item.label, labels(item.items)];
    return item.type === 'action' ? item.label : item.type === 'role' ? item.role : '|';
  });

test('a menu has no entry that does nothing and no separator at an end', () => {
  const ran: string[] = [];
  const commands = {
    title: (key: string) => (key === 'vorn.a/known' ? 'Known' : undefined),
    chord: () => 'Ctrl+KeyK',
    run: (key: string) => void ran.push(key),
  };
  // Only `Known` is left. The submenu goes because its command has no title, and the separator
  // before it then stands at the end and goes too.
  const items = renderAppMenu(
    [
      { type: 'separator' },
      { type: 'separator' },
      { type: 'command', command: 'vorn.a/known' },
      { type: 'separator' },
      {
        type: 'submenu',
        label: 'Empty',
        items: [{ type: 'separator' }, { type: 'command', command: 'vorn.a/unknown' }],
      },
    ],
    commands,
    'linux',
  );
  expect(items).toMatchObject([{ type: 'action', label: 'Known', accelerator: 'Ctrl+K' }]);
  if (items[0]?.type === 'action') items[0].run();
  expect(ran).toEqual(['vorn.a/known']);
});

/**
 * A click on nothing in particular, which each case overrides in part. `canPaste` is true here,
 * yet the first case expects an empty menu: paste needs a text field or a terminal.
 */
const nothing = {
  x: 0,
  y: 0,
  word: '',
  linkUrl: '',
  selectionText: '',
  isEditable: false,
  isTerminal: false,
  canUndo: false,
  canRedo: false,
  canCut: false,
  canCopy: false,
  canPaste: true,
  canSelectAll: false,
};
const ignore = () => {};
const actions = { openExternal: ignore, copyText: ignore, replaceWord: ignore, learnWord: ignore };

// `isTerminal` outweighs `isEditable`: a terminal has no undo, redo or cut. `Inspect Element`
// depends only on whether an `inspect` action is passed.
test.each([
  ['nothing, packaged', {}, actions, []],
  ['nothing, in development', {}, { ...actions, inspect: () => {} }, ['Inspect Element']],
  ['selected text', { selectionText: 'a' }, actions, ['copy']],
  ['a mail link', { linkUrl: 'mailto:a@b.c' }, actions, ['Copy Link']],
  ['a link', { linkUrl: 'https://a.b/' }, actions, ['Open Link in Default Browser', 'Copy Link']],
  ['a text field', { isEditable: true }, actions, ['undo', 'redo', '|', 'cut', 'copy', 'paste', '|', 'selectAll']],
  ['a terminal', { isEditable: true, isTerminal: true }, actions, ['copy', 'paste', '|', 'selectAll']],
])('the context menu of %s', (_name, request, available, expected) => {
  expect(labels(buildContextMenuItems({ ...nothing, ...request }, available))).toEqual(expected);
});

test.each([
  [
    ['hello', 'help'],
    ['hello', 'help', '|', 'Add to Dictionary', '|', 'copy'],
  ],
  [[], ['No Guesses Found', '|', 'Add to Dictionary', '|', 'copy']],
])('a misspelled word that may mean %j has corrections first', (suggestions, expected) => {
  // The selected text adds `copy`, which must come after the corrections and the dictionary entry.
  expect(labels(buildContextMenuItems({ ...nothing, selectionText: 'a' }, actions, suggestions))).toEqual(expected);
});
