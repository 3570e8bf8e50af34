/*
 * Checks without a browser how text becomes file targets and how these become marks on Markdown
 * nodes. The tables give words, inline code, pictures and links to the detecting functions or to
 * the remark plugin. Later tests pass small trees built by hand through the plugin and read the
 * marks back from the nodes. The last one counts the calls that the batcher makes.
 */
import { expect, test } from 'vitest';
import {
  addressedFileTarget,
  fileParentSuffixes,
  inlineCodeFileTarget,
  resolveWorkspaceFileTarget,
  splitTokenPunctuation,
} from './detect';
import { FileExistenceBatcher } from './existence';
import { createRemarkFileLinks, readFileMark } from './remarkFileLinks';

/**
 * The first path becomes the primary folder, so the order of the arguments matters.
 */
const folders = (...paths: string[]) => paths.map((path, index) => ({ path, isPrimary: index === 0 }));

/** `folder > path:line:column`, or nothing. */
const shown = (target: ReturnType<typeof resolveWorkspaceFileTarget>) =>
  target &&
  [`${target.workspaceDirectory} > ${target.relativePath}`, target.line, target.column].filter(Boolean).join(':');

test.each([
  ['src/app.py', '/w > src/app.py'],
  ['src/app.py:42', '/w > src/app.py:42'],
  ['src/app.py:42:7', '/w > src/app.py:42:7'],
  ['main.py:42', '/w > main.py:42'],
  ['src/app.py#L5C2', '/w > src/app.py:5:2'],
  ['main.py:42-50', '/w > main.py:42'],
  ['src/app.py#L5-L9', '/w > src/app.py:5'],
  ['docs/Übersicht.md:3', '/w > docs/Übersicht.md:3'],
  ['文档/说明.md', '/w > 文档/说明.md'],
  ['app/(shop)/[slug]/page.tsx', '/w > app/(shop)/[slug]/page.tsx'],
  ['müller.de/x.html', undefined],
  ['sam@example.com', undefined],
  ['<docs/my%20notes.md?x=1>', undefined],
  ['./docs/my%20notes.md?x=1', '/w > docs/my notes.md'],
  ['../outside.md', undefined],
  ['/w/sub/a.py', '/w/sub > a.py'],
  ['file:///w/a.py#L5', '/w > a.py:5'],
  ['/api/users', undefined],
  ['/api/users.py', undefined],
  ['https://example.com/a.ts', undefined],
  ['mailto:sam@example.com', undefined],
  ['example.com/org/repo', undefined],
  ['foo.de/x.py', undefined],
  ['foo.de/x.py:3', '/w > foo.de/x.py:3'],
  ['localhost/x.py', undefined],
  ['10.0.0.1/x.py', undefined],
  ['.github/workflows/test.yml', '/w > .github/workflows/test.yml'],
  ['word', undefined],
  ['', undefined],
])('the words "%s" mean %s', (text, expected) => {
  expect(shown(resolveWorkspaceFileTarget(text, folders('/w', '/w/sub')))).toBe(expected);
});

test('paths with a drive letter compare without case, and links count from the file they stand in', () => {
  expect(shown(resolveWorkspaceFileTarget('C:\\Work\\App\\src\\A.py', folders('c:/work/app')))).toBe(
    'c:/work/app > src/A.py',
  );
  // The address counts from the folder of `docs/guide/b.md`: one step up from `docs/guide` is
  // `docs`, which gives `docs/a.md`.
  expect(shown(resolveWorkspaceFileTarget('../a.md', folders('/w'), 'docs/guide/b.md'))).toBe('/w > docs/a.md');
  expect(resolveWorkspaceFileTarget('a.py', [])).toBeUndefined();
});

// A bare name such as `Makefile` or `main.py` is not enough here, but a line number makes
// `Makefile:12` a target. A slash alone doesn't do either, as `a/b` shows.
test.each([
  ['src/app.py', '/w > src/app.py'],
  ['Makefile:12', '/w > Makefile:12'],
  ['Makefile', undefined],
  ['utils', undefined],
  ['a/b', undefined],
  ['main.py', undefined],
  ['foo bar.py', undefined],
  ['git/x.com', '/w > git/x.com'],
  ['app/[slug]/page.tsx:12-20', '/w > app/[slug]/page.tsx:12'],
])('the code "%s" means %s', (text, expected) => {
  expect(shown(inlineCodeFileTarget(text, folders('/w')))).toBe(expected);
});

// Addresses are decoded and lose their query, and they count from the folder of `docs/guide.md`.
// An address with a host is no file, also when it has no scheme.
test.each([
  ['Screen%20shot%20(1).png', 'docs/Screen shot (1).png'],
  ['../images/logo@2x.png', 'images/logo@2x.png'],
  ['übersicht.png?raw=true', 'docs/übersicht.png'],
  ['https://example.com/a.png', undefined],
  ['//example.com/a.png', undefined],
])('the picture %s of a Markdown file is the file %s', (address, path) => {
  expect(addressedFileTarget(address, folders('/work'), 'docs/guide.md')?.relativePath).toBe(path);
});

test.each([
  ['notes/to%20do.md#L3', 'notes/to do.md'],
  ['übersicht.md', 'übersicht.md'],
  ['#chapter', undefined],
  ['https://example.com/a%20b.md', undefined],
])('the link to %s leads to the file %s', (url, path) => {
  // The first call takes the options, and the second gives the function that marks a tree.
  const mark = createRemarkFileLinks({ folders: folders('/w') })();
  const [link] = mark({ type: 'root', children: [{ type: 'link', url }] }).children;
  // A link without a mark gives `undefined` here, which is what the rows without a file expect.
  expect(readFileMark(link?.data?.hProperties?.dataFileMark)?.target.relativePath).toBe(path);
});

// The three parts are what stands before, the word, and what stands after. A line number stays
// with the word, while a colon with nothing behind it goes to the end.
test('punctuation around a word is no part of it', () => {
  expect(splitTokenPunctuation('("src/a.ts:2").')).toEqual(['("', 'src/a.ts:2', '").']);
  expect(splitTokenPunctuation('src/a.ts:')).toEqual(['', 'src/a.ts', ':']);
  expect(splitTokenPunctuation('„(app/[slug]/ä.ts)“,')).toEqual(['„(', 'app/[slug]/ä.ts', ')“,']);
});

test('files of one name are told apart by their folders', () => {
  // Only names that occur more than once get an entry, so `src/main.ts` is left out.
  const suffixes = fileParentSuffixes(['a/x/index.md', 'b/x/index.md', 'src/main.ts']);
  expect([...suffixes]).toEqual([
    ['a/x/index.md', 'a/x'],
    ['b/x/index.md', 'b/x'],
  ]);
});

test('files of the same path in two folders are told apart by these, and a copy goes by the name of what it copies', () => {
  const both = folders('/home/web/.vorn/worktrees/fix-1', '/home/server');
  // The relative path falls to the first folder, the absolute one to the second. Both end in
  // `src/a.ts`, so the suffix has to reach up to the folder's name. For the worktree that is
  // `web`, not `fix-1`.
  const links = ['src/a.ts', '/home/server/src/a.ts'].map((url) => ({ type: 'link', url }));
  const marked = createRemarkFileLinks({ folders: both })()({ type: 'root', children: links }).children;
  const suffixes = marked.map(({ data }) => readFileMark(data?.hProperties?.dataFileMark)?.parentSuffix);
  expect(suffixes).toEqual(['web/src', 'server/src']);
});

test('a text that grows is looked at block by block, and its nodes stay as they were', () => {
  const text = (value: string) => ({ type: 'text', value });
  const first = { type: 'paragraph', children: [text('See src/a.ts:2, or https://example.com/a.ts.')] };
  // The copy is taken before marking, to prove later that the plugin leaves the node it was given
  // unchanged.
  const before = structuredClone(first);
  const mark = createRemarkFileLinks({ folders: folders('/w'), linksWords: true })();
  const [settled] = mark({ type: 'root', children: [first] }).children;
  expect(first).toEqual(before);
  // The text is cut around the one word that is a file. The web address is no target, so it stays
  // in the remaining text together with the comma.
  expect(settled?.children?.map(({ type, value }) => value ?? type)).toEqual([
    'See ',
    'link',
    ', or https://example.com/a.ts.',
  ]);
  expect(readFileMark(settled?.children?.[1]?.data?.hProperties?.dataFileMark)).toEqual({
    target: { workspaceDirectory: '/w', relativePath: 'src/a.ts', line: 2 },
    isGuess: true,
  });
  const next = { type: 'paragraph', children: [text('and more')] };
  expect(mark({ type: 'root', children: [first, next] }).children).toEqual([settled, next]);
  // `toBe` asks for the very same object. The plugin remembers results by the identity of the
  // block, so `first` has to be passed again itself, not a copy of it.
  expect(mark({ type: 'root', children: [first] }).children[0]).toBe(settled);
});

test('1,300 files are asked for in three calls', async () => {
  const calls: number[] = [];
  const batcher = new FileExistenceBatcher(async ({ relativePaths }) => {
    calls.push(relativePaths.length);
    return { paths: relativePaths.filter((path) => path !== '7') };
  });
  const file = (index: number) => ({ workspaceDirectory: '/w', relativePath: String(index) });
  // All 1,300 questions are asked in one synchronous run, before the microtask of the batcher, and
  // so they share one flush.
  const answers = await Promise.all(Array.from({ length: 1300 }, (_none, index) => batcher.exists(file(index))));
  expect(calls).toEqual([512, 512, 276]);
  // Files that exist turn into -1 and are filtered out, which leaves the indexes of the missing
  // ones.
  expect(answers.map((exists, index) => (exists ? -1 : index)).filter((index) => index >= 0)).toEqual([7]);
});
