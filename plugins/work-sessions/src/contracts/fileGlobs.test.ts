/*
 * Pins down how path patterns behave in two places: in choosing the opener of an object and in
 * filtering batches of file changes. The pattern tests run plain strings through the compiled
 * expression, and the filter tests compare positions in one shared batch. The last test replaces
 * the watcher with a small fake, so that batches can be sent by hand.
 */
import { describe, expect, it, test } from 'vitest';
import { globToRegExp, openerForObject, openerPoint } from './openers';
import { toSlashPath } from './paths';
import { createFileWatchFilter, escapeGlob, type FileChange, pathGlob, watchFileChanges } from './watcher';

test.each([
  ['*.html', ['/site/index.HTML', 'index.html'], ['/site/index.html.bak', '/site/indexhtml']],
  ['docs/*.md', ['/repo/docs/a.md'], ['/repo/docs/sub/a.md', '/repo/mydocs/a.md']],
  ['docs/**', ['/repo/docs/sub/a.md'], ['/repo/docs']],
  ['a?(1)+.txt', ['/ab(1)+.txt'], ['/a/(1)+.txt', '/ab11.txt']],
])('the pattern %s of an opener', (pattern, matching, others) => {
  const expression = globToRegExp(pattern);
  // Filtering for the wrong paths, rather than asserting one by one, makes a failure show which
  // paths broke the rule.
  expect(matching.filter((path) => !expression.test(path))).toEqual([]);
  expect(others.filter((path) => expression.test(path))).toEqual([]);
});

test('the first opener that matches an object opens it', () => {
  // Both entries match `/x/plan.ipynb`, so the order of the list decides; swapped, the general one
  // would win.
  const openers = [
    { match: { type: 'a.b/file', pattern: '*.ipynb' }, pane: 'notebook' },
    { match: { type: 'a.b/file' }, pane: 'files' },
  ].map((metadata) => ({ metadata }));
  const extensions = { list: (point: unknown) => (point === openerPoint ? openers : []) as never };
  const open = (type: string, id: string) => openerForObject(extensions, { type, id });
  expect(open('a.b/file', '/x/plan.ipynb')).toBe('notebook');
  expect(open('a.b/file', '/x/plan.md')).toBe('files');
  expect(open('a.b/url', 'https://x/plan.ipynb')).toBeUndefined();
});

describe('what a listener picks of a batch', () => {
  // The expected numbers below are positions in this array, so append new changes at the end. The
  // last two differ only in a backslash that belongs to a file name.
  const changes: FileChange[] = [
    { path: '/w/a [1] (old)!/notes.md', type: 'update' },
    { path: '/w/.env', type: 'create' },
    { path: 'C:\\w\\src\\x.ts', type: 'delete' },
    { path: '/v/back\\slash.txt', type: 'update' },
    { path: '/v/back/slash.txt', type: 'update' },
  ];
  // `indexOf` compares by identity: a filter that returned copies would give -1.
  const picked = (...options: Parameters<typeof createFileWatchFilter>) =>
    createFileWatchFilter(...options)(changes).map((change) => changes.indexOf(change));

  // An empty `types` picks nothing, whereas an empty `includes` picks everything.
  test.each([
    ['everything', {}, [0, 1, 2, 3, 4]],
    ['a name with a backslash', { includes: [pathGlob('/v/back\\slash.txt')] }, [3]],
    ['no type', { types: [] }, []],
    ['one type', { types: ['create' as const] }, [1]],
    ['all paths when no include is given', { includes: [] }, [0, 1, 2, 3, 4]],
    ['hidden files too', { includes: ['/w/**'] }, [0, 1]],
    ['all but the excluded', { includes: ['/w/**'], excludes: ['**/*.md'] }, [1]],
    ['paths with backslashes', { includes: ['C:/w/src/**'] }, [2]],
  ])('%s', (_, options, expected) => {
    expect(picked(options)).toEqual(expected);
  });

  it('finds a file and a folder whose names hold special characters', () => {
    const folder = '/w/a [1] (old)!';
    expect(picked({ includes: [`${escapeGlob(folder)}/**`] })).toEqual([0]);
    expect(picked({ includes: [escapeGlob(`${folder}/notes.md`)] })).toEqual([0]);
    expect(picked({ includes: [escapeGlob(toSlashPath('C:\\w\\src\\x.ts'))] })).toEqual([2]);
  });
});

test('who watches one file also hears that the folder around it is there again', () => {
  let tell: (batch: { root: string; changes: FileChange[] }) => void = () => {};
  const watcher = { on: (_event: string, listener: typeof tell) => void (tell = listener) };
  // Calls `added` at once, so `tell` is already the real listener when the first batch is sent.
  const track = (_object: unknown, { added }: { added: (handle: typeof watcher) => void }) => added(watcher);
  const heard: FileChange[][] = [];
  const includes = [pathGlob('/w/a.md')];
  void watchFileChanges({ domainObjects: { track } as never }, { includes, types: ['create', 'update'] }, (changes) =>
    heard.push(changes),
  );
  const back: FileChange = { path: '/w', type: 'create' };
  tell({ root: '/w', changes: [{ path: '/w/b.md', type: 'update' }] });
  tell({ root: '/w', changes: [back] });
  // The batch with only `b.md` causes no call at all, not a call with an empty list.
  expect(heard).toEqual([[back]]);
});
