// What a letter takes in a file with one long line, such as a minified script, and in a small one.
import { mkdirSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';
import { typeLetters } from './terminals.mjs';
import { call } from './work.mjs';

const LONG_LINE = 'function add(one,other){return one+other}'.repeat(10_000).slice(0, 400_000);
const EDITOR = 'div[data-edits-text]';

/**
 * @param {import('playwright-core').Page} page
 * @param {string} dataFolder
 */
export async function measureEditor(page, dataFolder) {
  const folder = join(dataFolder, 'files');
  mkdirSync(folder);
  writeFileSync(join(folder, 'small.js'), 'const one = 1;\n');
  writeFileSync(join(folder, 'long.js'), LONG_LINE);
  const folders = [{ path: folder, isPrimary: true }];
  const workspace = await call(page, 'vorn.work-sessions/workspaces', 'create', { name: 'Files', folders });
  const session = { title: 'Long lines', workspaceId: workspace.id };
  const { id } = await call(page, 'vorn.work-sessions/work-sessions', 'create', session);
  await page.getByText('Long lines').first().click();
  /** @param {string} name */
  const typeIn = async (name) => {
    const ref = { type: 'vorn.work-sessions/file', id: join(folder, name) };
    await call(page, 'vorn.work-sessions/panes', 'openObject', { workSessionId: id, ref });
    await page.getByRole('textbox', { name }).waitFor();
    await page.locator(EDITOR).click({ position: { x: 200, y: 12 } });
    return typeLetters(page, page, EDITOR);
  };
  return { small: await typeIn('small.js'), long: await typeIn('long.js') };
}
