/*
 * Checks how mention candidates are listed and ranked, how their ids are made, and that a
 * serialized id is found again in the text around it.
 */
import { expect, test } from 'vitest';
import { fileMentionCodec } from './fileMentionCodec';
import { fileMentionId, listMentionCandidates, rankMentionCandidates } from './fileMentions';

const listed = (folder: string, ...paths: string[]) => ({ folder, files: { paths, truncated: false } });

test('a name counts more than a path, and what lies higher up comes first', () => {
  const files = [
    'docs/read/guide.md',
    'lib/thread.py',
    'docs/reader.md',
    'src/',
    'src/main.ts',
    'README.md',
    'Gru\u0308n/a',
  ];
  const candidates = listMentionCandidates([listed('/w/app', ...files)]);
  const found = (query: string) => rankMentionCandidates(candidates, query).map(({ id }) => id);
  // README.md and reader.md start with the query, so both have rank 1, and depth 1 goes before
  // depth 2. thread.py has it inside the name (rank 2), guide.md in its path alone (rank 3).
  expect(found('read')).toEqual(['README.md', 'docs/reader.md', 'lib/thread.py', 'docs/read/guide.md']);
  expect(found('readme.md')).toEqual(['README.md']);
  // The query has one composed letter and the path a `u` with a combining mark. They meet because
  // both sides are normalized, while the id keeps the listed spelling.
  expect(found('grün')).toEqual(['Gru\u0308n/a']);
  expect(found('')[0]).toBe('README.md');
  expect(found('')).not.toContain('src/');
});

test('folders of the same name are told apart by their whole path', () => {
  // With more than one list the ids are whole paths. `app` occurs twice, so its descriptions are
  // whole too, and the closing slash of `/b/app/` does not double.
  const candidates = listMentionCandidates([listed('/a/app', 'x'), listed('/b/app/', 'x'), listed('/c/lib', 'x')]);
  expect(candidates.map(({ id, description }) => [id, description])).toEqual([
    ['/a/app/x', '/a/app/x'],
    ['/b/app/x', '/b/app/x'],
    ['/c/lib/x', 'lib/x'],
  ]);
});

test.each([
  ['src/app.py', '@/src/app.py'],
  ['docs/my notes.md', '@"/docs/my notes.md"'],
  ['a"b', '@"/a\\"b"'],
  ['/w/app/x', '@/w/app/x'],
])('%s reaches the agent as %s, and is found there again', (id, text) => {
  expect(fileMentionCodec.serialize({ id })).toBe(`${text} `);
  const [before, mention, after] = fileMentionCodec.parse(`see ${text} and me@home`);
  expect(before).toEqual({ kind: 'text', text: 'see ' });
  // An absolute id loses its first slash on the way back, so the expected one is stripped here as
  // well.
  expect(mention).toMatchObject({ kind: 'mention', type: 'file', id: id.replace(/^\//, '') });
  expect(after).toEqual({ kind: 'text', text: ' and me@home' });
});

test.each([
  ['/w/app/docs', true, ['/w/app'], 'docs/'],
  ['/w/app/docs/a.md', false, ['/w/app'], 'docs/a.md'],
  ['/w/app/docs/a.md', false, ['/w/app', '/w/lib'], '/w/app/docs/a.md'],
  ['/elsewhere/a.md', false, ['/w/app'], '/elsewhere/a.md'],
])('%s is mentioned by its way from the only folder', (path, isFolder, folders, id) => {
  const all = folders.map((folder, index) => ({ path: folder, isPrimary: index === 0 }));
  expect(fileMentionId(path, all, isFolder)).toBe(id);
});
