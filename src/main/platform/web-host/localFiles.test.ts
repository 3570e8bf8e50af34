/*
 * Calls serveLocalFile without a browser, on real files in a temporary folder, and checks the
 * status, headers and body that come back. `get` turns a name into a request and, unless a test
 * brings its own check, allows just what lies below `allowed`. The files are made once, and the
 * tests share them.
 */
import { mkdirSync, mkdtempSync, realpathSync, rmSync, symlinkSync, truncateSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { localFileUrlFromPath } from '@vorn/plugin-browser/contracts';
import { afterAll, beforeAll, expect, test } from 'vitest';
import { LOCAL_FILE_MAX_BYTES, serveLocalFile } from './localFiles';

/**
 * The check is asked about real paths, so the prefix that `get` compares must be real too, even
 * where the temporary folder is reached by a link.
 */
const folder = realpathSync(mkdtempSync(join(tmpdir(), 'local-files-')));
const allowed = join(folder, 'allowed');
beforeAll(() => {
  mkdirSync(allowed);
  for (const file of ['allowed/my page.html', 'allowed/large', 'allowed/too-large', 'secret.txt']) {
    writeFileSync(join(folder, file), '<p>');
  }
  // Grows the file with zero bytes to exactly the limit, which is still served; one byte more is
  // refused.
  truncateSync(join(allowed, 'large'), LOCAL_FILE_MAX_BYTES);
  truncateSync(join(allowed, 'too-large'), LOCAL_FILE_MAX_BYTES + 1);
  symlinkSync(join(folder, 'secret.txt'), join(allowed, 'link.txt'));
});
afterAll(() => rmSync(folder, { recursive: true }));

const get = (name: string, authorize = async (path: string) => (path.startsWith(`${allowed}/`) ? [allowed] : [])) =>
  serveLocalFile(new Request(localFileUrlFromPath(join(allowed, name))), authorize);

test('an allowed file is served as what it is, and may reach nothing', async () => {
  const { status, headers } = await get('my page.html');
  expect([status, headers.get('Content-Type'), headers.get('Cache-Control')]).toEqual([
    200,
    'text/html; charset=utf-8',
    'no-store',
  ]);
  expect(headers.get('Content-Security-Policy')).toContain("connect-src 'none'");
  expect((await get('large')).status).toBe(200);
});

test.each([
  ['in another charset is read in the one that it names', '<meta charset="windows-1252">Größe', 'latin1', 'text/html'],
  ['with a broken letter keeps its others', 'Größe, Straße', 'utf8', 'text/html; charset=utf-8'],
] as const)('a page %s', async (_what, text, encoding, type) => {
  // 0xff never occurs in UTF-8, so both pages reach the count of letters. Latin-1 leaves three
  // broken and none readable, and the charset goes; the other has ö, ß, ß and one broken, 3 * 2 >=
  // 4, and keeps it.
  writeFileSync(join(allowed, 'old.html'), Buffer.concat([Buffer.from(text, encoding), Buffer.of(0xff)]));
  expect((await get('old.html')).headers.get('Content-Type')).toBe(type);
});

test.each([
  ['one that is missing', 'missing.html'],
  ['one outside', '../secret.txt'],
  ['a link to one outside', 'link.txt'],
  ['a folder', '.'],
  ['one that is too large', 'too-large'],
  ['any, when the check fails', 'my page.html', () => Promise.reject(new Error('no'))],
])('a file is not found: %s', async (_which, name, authorize?: () => Promise<string[]>) => {
  const answer = await get(name, authorize);
  expect([answer.status, await answer.text()]).toEqual([404, 'Not found']);
});
