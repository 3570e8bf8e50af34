/*
 * Checks in a real browser that the question about deleting a preset keeps its title while it
 * closes. The row gets a stub in place of the service, with just enough state to list one preset.
 */
import { expect, test } from 'vitest';
import { page } from 'vitest/browser';
import { render } from 'vitest-browser-react';
import { DEFAULT_READING_SETTINGS, type ReadingPreset } from '../../themes';
import type { ReadingService } from '../service';
import { ReadingPresetsRow } from './ReadingPresetsRow';
import '../../styles.css';

test('the question about a preset names it until it is out of sight', async () => {
  const preset: ReadingPreset = { id: 'a', name: 'Evening', settings: DEFAULT_READING_SETTINGS, updatedAt: 0 };
  const state = { settings: preset.settings, appMode: 'light', presets: { presets: [preset], activeId: null } };
  const preferences = { get: () => state, subscribe: () => () => {}, presets: {} };
  const reading = { preferences } as unknown as ReadingService;
  const asked: boolean[] = [];
  await render(<ReadingPresetsRow reading={reading} qaId="reading" onAsk={(isAsking) => asked.push(isAsking)} />);
  await page.getByRole('button', { name: 'Reading presets' }).click();
  await page.getByRole('menuitem', { name: 'Delete Evening' }).click();
  const question = page.getByRole('alertdialog', { name: 'Delete Evening?' });
  // Holds the element itself, so that its text and its removal can still be checked when the
  // dialog is closing.
  const title = question.getByRole('heading').element();
  const titles = new Set([title.textContent]);
  // Collects passing texts too: a title that lost the name for a moment would leave a second entry
  // in the set.
  new MutationObserver(() => titles.add(title.textContent)).observe(title, {
    childList: true,
    characterData: true,
    subtree: true,
  });
  await question.getByRole('button', { name: 'Cancel' }).click();
  // The titles are compared after the removal, or a late change would be missed.
  await expect.poll(() => title.isConnected).toBe(false);
  expect([...titles]).toEqual(['Delete Evening?']);
  expect(asked).toEqual([true, false]);
});
