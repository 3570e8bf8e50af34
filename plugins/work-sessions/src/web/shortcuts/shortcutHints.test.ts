/*
 * Checks which tab gets which label for the held modifiers, by calling shortcutHintLabels directly
 * with fixed chords and the linux platform.
 */
import { expect, test } from 'vitest';
import { shortcutHintLabels } from './shortcutHints';

const chords = ['1', '2', '3', '4', '5', '6', '7', '8', '9'].map((digit) => [`Ctrl+Digit${digit}`]);
const tabs = (count: number) => Array.from({ length: count }, (_tab, index) => `tab ${index + 1}`);
const labels = (count: number, modifiers: string, ofCommands = chords) =>
  Object.fromEntries(shortcutHintLabels(tabs(count), modifiers, ofCommands, 'linux'));

test('of twelve tabs the first eight and the last one have keys', () => {
  expect(labels(12, 'Ctrl')).toEqual({
    ...Object.fromEntries(tabs(8).map((id, index) => [id, `Ctrl+${index + 1}`])),
    'tab 12': 'Ctrl+9',
  });
});

test('the last of three tabs shows its own number', () => {
  // Digit 3 labels tab 3 first; digit 9 then picks the same tab, and the label already there
  // stays.
  expect(labels(3, 'Ctrl')).toEqual({ 'tab 1': 'Ctrl+1', 'tab 2': 'Ctrl+2', 'tab 3': 'Ctrl+3' });
});

test('only the chord with exactly the held modifiers counts', () => {
  expect(labels(3, 'Ctrl+Shift')).toEqual({});
  // Each chord is cut at its last plus: Alt+Shift+KeyA leaves Alt+Shift and matches, Shift+Digit2
  // leaves Shift and gives tab 2 nothing.
  expect(labels(2, 'Alt+Shift', [['Ctrl+Digit1', 'Alt+Shift+KeyA'], ['Shift+Digit2']])).toEqual({
    'tab 1': 'Alt+Shift+A',
  });
});
