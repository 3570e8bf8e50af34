/*
 * Saves pages into a temporary folder that is the workspace, and looks at the files that come out.
 */
import { mkdtemp, readdir, readFile, rm } from 'node:fs/promises';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { expect, onTestFinished, test } from 'vitest';
import { htmlPagesObject } from '../../contracts';
import { startChatMain } from '../testing/startChatMain';

test('pages of one title are saved beside each other, and only into a workspace folder', async () => {
  const folder = await mkdtemp(join(tmpdir(), 'pages-'));
  onTestFinished(() => rm(folder, { recursive: true }));
  const { get } = await startChatMain({ workspaceFolder: folder });
  const { save } = get(htmlPagesObject).methods;
  const savePage = (title: string, html = title) => save({ workspaceDirectory: folder, title, html });
  expect(await savePage('Report', 'first')).toEqual({ relativePath: 'Report.html' });
  expect(await savePage('Report', 'second')).toEqual({ relativePath: 'Report 2.html' });
  // 120 characters go in and 80 are left in the file name.
  await savePage('報告'.repeat(60));
  expect((await readdir(folder)).toSorted()).toEqual(['Report 2.html', 'Report.html', `${'報告'.repeat(40)}.html`]);
  expect(await readFile(join(folder, 'Report.html'), 'utf8')).toBe('first');
  // The parent of the workspace folder is refused as well: being near one is not enough.
  await expect(save({ workspaceDirectory: tmpdir(), title: 'x', html: 'x' })).rejects.toThrow(
    "That folder isn't a workspace folder.",
  );
});
