/*
 * Writes a `windows.json` by hand and checks which of its entries `WindowMemory` still hands out
 * after reading it.
 */
import { mkdtempSync, rmSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { expect, onTestFinished, test } from 'vitest';
import { WindowMemory } from './WindowMemory';

test('a place that the browser would refuse is forgotten', () => {
  const folder = mkdtempSync(join(tmpdir(), 'window-memory-'));
  onTestFinished(() => rmSync(folder, { recursive: true }));
  const bounds = { left: 10, top: 20, width: 800, height: 600 };
  // Every entry but the first breaks one rule: a state that is a number or unknown, bounds without
  // width and height, a width given as text. `'800'` fails because the check converts nothing.
  const windows = {
    usable: { bounds, state: 'maximized' },
    number: { bounds, state: 5 },
    unknown: { bounds, state: 'huge' },
    half: { bounds: { left: 10, top: 20 }, state: 'normal' },
    text: { bounds: { ...bounds, width: '800' }, state: 'normal' },
  };
  writeFileSync(join(folder, 'windows.json'), JSON.stringify(windows));
  const memory = WindowMemory.of(folder);
  expect(Object.keys(windows).filter((name) => memory.recall(name))).toEqual(['usable']);
});
