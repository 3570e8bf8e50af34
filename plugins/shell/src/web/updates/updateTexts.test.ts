/*
 * Checks the texts made from an updater state: the status line, the install question and the
 * filter for release notes. The cases build their states from one set of idle defaults and name
 * only the fields that matter.
 */
import type { UpdaterState } from '@vorn/kernel';
import { expect, it } from 'vitest';
import { describeInstallUpdate, notesWithContent, updateStatusText } from './updateTexts';

/**
 * The given fields are spread last, so they win over the defaults.
 */
const state = (fields: Partial<UpdaterState>): UpdaterState => ({
  enabled: true,
  status: 'idle',
  track: 'stable',
  installedTrack: 'stable',
  currentVersion: '1.2.0',
  availableVersion: null,
  downloadedVersion: null,
  downloadUrl: null,
  message: null,
  checkedAt: null,
  releaseNotes: [],
  ...fields,
});

// In the third row the default track `stable` meets an installed preview, so 1.3.0-preview.2 is
// cut to 1.3.0 and awaited.
it.each([
  [{ status: 'downloaded', downloadedVersion: '1.2.3' }, 'Version 1.2.3 is ready to install.'],
  [{ status: 'up-to-date' }, "You're up to date."],
  [
    { status: 'up-to-date', installedTrack: 'preview', currentVersion: '1.3.0-preview.2' },
    'Waiting for Stable 1.3.0 or later.',
  ],
  [{ status: 'error' }, 'Updates are unavailable.'],
  [{ status: 'available', availableVersion: '2.0' }, 'Version 2.0 is available to download.'],
] as const)('says of %j: %s', (fields, text) => {
  expect(updateStatusText(state(fields))).toBe(text);
});

it('warns only where the program stays closed for long', () => {
  expect(describeInstallUpdate(state({}), 'Linux x86_64').note).toBeUndefined();
  expect(describeInstallUpdate(state({ downloadedVersion: '2' }), 'Win32')).toMatchObject({
    title: 'Install update 2 and restart Vorn Zudovuz?',
    note: expect.stringContaining('several minutes'),
  });
});

it('leaves out notes that only link to a changelog', () => {
  // The body's single line is dropped as a changelog link, so only the copy with an item remains.
  const note = { version: '1', title: '', publishedAt: '', items: [], bodyMarkdown: ' **Full Changelog**: x\n' };
  expect(notesWithContent([note, { ...note, items: ['New'] }])).toHaveLength(1);
});
