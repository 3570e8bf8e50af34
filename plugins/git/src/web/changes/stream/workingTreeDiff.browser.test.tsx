/*
 * Runs StreamedWorkingTreeDiff in a browser against a stubbed fetch, and checks the state it shows
 * while patches load, refresh, fail or are left half read. A test queues its responses in
 * `answers`, opens a diff, and waits for its load state before it looks at the items. `answers`,
 * `asked` and `contents` are shared by the whole module, and only `asked` is emptied before a
 * test. So a test has to set its answers before it opens a diff, and its contents before it loads
 * whole files.
 */
import { processFile } from '@pierre/diffs';
import { createTwoFilesPatch } from 'diff';
import { beforeEach, expect, test, vi } from 'vitest';
import { waitForFrame } from './pace';
import { hashDiffChunk, StreamedWorkingTreeDiff } from './StreamedWorkingTreeDiff';

/**
 * Replaces the one line of each file, so a patch of three files counts three added and three
 * deleted lines.
 */
const patchOf = (files: Record<string, string>) =>
  Object.entries(files)
    .map(
      ([path, line]) => `diff --git a/${path} b/${path}\n--- a/${path}\n+++ b/${path}\n@@ -1 +1 @@\n-old\n+${line}\n`,
    )
    .join('');

/** What the main process answers, one after the other; the last one stays. */
let answers: (() => Response | Promise<Response>)[];
const asked: string[] = [];

// `answers` and `contents` still hold what the test before left there.
beforeEach(() => {
  asked.length = 0;
  vi.stubGlobal('fetch', async (url: string) => {
    asked.push(new URL(url).search);
    // The last answer is not taken out, so further requests get it again. Answers are functions
    // because the body of a Response can be read only once.
    return (answers.length > 1 ? answers.shift() : answers[0])?.();
  });
});

const request = { directory: '/w', unlimited: false };
const text = (body: string, init?: ResponseInit) => () => new Response(body, init);

let contents = { oldContents: '', newContents: '' };
const readContents = async () => contents;

/**
 * Waits for either end, so that tests of failures can use it as well. The answers have to be in
 * place before `open` asks for the first one.
 */
async function load(...given: typeof answers) {
  answers = given;
  const diff = new StreamedWorkingTreeDiff(readContents);
  diff.open(request);
  await vi.waitFor(() => expect(['ready', 'error']).toContain(diff.getState().loadState));
  return diff;
}

test('a refresh keeps what has not changed as it stands, opens what has, and treats new files as asked', async () => {
  // Between the two patches `a` stays the same, `b` has another line, `c` goes and `d` comes.
  const diff = await load(text(patchOf({ a: '1', b: '1', c: '1' })), text(patchOf({ a: '1', b: '2', d: '1' })));
  diff.toggleItemCollapsed('a');
  diff.toggleItemCollapsed('b');
  // Taken after the toggles, so the identity check below is about the collapsed item.
  const [a] = diff.getState().items;
  await diff.refresh();
  const { items, diffStats } = diff.getState();
  expect(items.map(({ id, collapsed }) => [id, Boolean(collapsed)])).toEqual([
    ['a', true],
    ['b', false],
    ['d', false],
  ]);
  // Compares identity: an unchanged file must keep its very object, not get an equal one.
  expect(items[0]).toBe(a);
  expect(items[1]?.version).toBeGreaterThan(1);
  expect(diffStats).toEqual({ fileCount: 3, addedLines: 3, deletedLines: 3 });
});

test('a refresh that finds nothing new leaves the list and the tree as they are', async () => {
  const diff = await load(text(patchOf({ a: '1', b: '1' })));
  const { items, treeSource } = diff.getState();
  await diff.refresh();
  // An equal copy would not do here, since `toBe` asks for the same array.
  expect(diff.getState().items).toBe(items);
  expect(diff.getState().treeSource).toBe(treeSource);
});

// The first load succeeds in all four cases, and the refresh gets the answer of the row. Three of
// them keep the one file and tell the error beside it; the 404 empties the list and ends as an
// error.
test.each([
  ['unreachable', () => Promise.reject(new TypeError('Failed to fetch')), 'ready', 'Failed to fetch'],
  ['busy', text('Git is busy.', { status: 503 }), 'ready', 'Git is busy.'],
  ['no patch', text('nonsense'), 'ready', 'The working directory diff could not be loaded.'],
  ['no repository', text('Not a git repository.', { status: 404 }), 'error', null],
])('a refresh that is answered with "%s" ends as %3$s', async (_, answer, loadState, refreshError) => {
  const diff = await load(text(patchOf({ a: '1' })), answer);
  await diff.refresh();
  expect(diff.getState()).toMatchObject({ loadState, refreshError, refreshing: false });
  expect(diff.getState().items).toHaveLength(loadState === 'ready' ? 1 : 0);
});

test('a folder that cannot be read any more is not said to have no changes', async () => {
  // An empty patch is ready with no files. The failed refresh must then end as an error, while a
  // list that has files stays ready when git is busy.
  const diff = await load(text(''), text('The index file is corrupt.', { status: 500 }));
  expect(diff.getState().loadState).toBe('ready');
  await diff.refresh();
  expect(diff.getState()).toMatchObject({ loadState: 'error', error: { message: 'The index file is corrupt.' } });
});

// Only a whole number that JavaScript can hold exactly counts as a size. 1.5 is not whole and the
// twenty digits are beyond the exact range, so both give null.
test.each([
  ['12582912', 12_582_912],
  ['1.5', null],
  ['99999999999999999999', null],
])('a diff that is too large tells its size: %s', async (header, patchByteLength) => {
  const diff = await load(text('Too large.', { status: 413, headers: { 'X-Patch-Byte-Length': header } }));
  expect(diff.getState().error).toEqual({ message: 'Too large.', status: 413, patchByteLength });
});

test('refreshes that are asked for while one runs become one', async () => {
  const diff = await load(text(patchOf({ a: '1' })));
  // One request comes from the load, one from the first refresh, and one from the three that were
  // asked for meanwhile, which makes three.
  await Promise.all([diff.refresh(), diff.refresh(), diff.refresh(), diff.refresh()]);
  expect(asked).toHaveLength(3);
});

test('what was read of another folder does not reach the list', async () => {
  let late: ReadableStreamDefaultController<Uint8Array> | undefined;
  // `start` runs within the constructor, so `late` is set before the diff is opened.
  const slow = new ReadableStream<Uint8Array>({ start: (controller) => void (late = controller) });
  answers = [() => new Response(slow), text(patchOf({ other: '1' }))];
  const diff = new StreamedWorkingTreeDiff(readContents);
  diff.open(request);
  await vi.waitFor(() => expect(diff.getState().loadState).toBe('streaming'));
  diff.open({ directory: '/other', unlimited: true });
  // The first folder's files arrive only after the second folder was opened, and must be dropped.
  late?.enqueue(new TextEncoder().encode(patchOf({ a: '1', b: '1' })));
  late?.close();
  await vi.waitFor(() => expect(diff.getState().loadState).toBe('ready'));
  // Leaves the late files time to turn up, since a check made at once could pass too early.
  await new Promise((resolve) => setTimeout(resolve, 20));
  expect(diff.getState().items.map(({ id }) => id)).toEqual(['other']);
  expect(asked).toEqual(['?cwd=%2Fw', '?cwd=%2Fother&unlimited=1']);
});

test('who goes to another folder while files still come in finds only its own there', async () => {
  const many = Array.from({ length: 2000 }, (_, index) => [`file-${index}`, '1']);
  answers = [text(patchOf(Object.fromEntries(many))), text(patchOf({ other: '1' }))];
  const diff = new StreamedWorkingTreeDiff(readContents);
  // Subscribes before opening, so that the first change of state is not missed. Later changes call
  // `resolve` again, which does nothing.
  await new Promise<void>((resolve) => {
    // Two frames later the first files have been read, and wait for the window to draw.
    diff.subscribe(() => void waitForFrame().then(waitForFrame).then(resolve));
    diff.open(request);
  });
  diff.open({ directory: '/other', unlimited: false });
  await vi.waitFor(() => expect(diff.getState().loadState).toBe('ready'));
  expect(diff.getState().items.map(({ id }) => id)).toEqual(['other']);
});

const numbers = Array.from({ length: 30 }, (_, index) => `${index + 1}\n`).join('');

/** The folder's file is this from now on, and git compares it with the numbers. */
function change(newContents: string) {
  // Set when `change` is called, not when its answer is sent, so the last call decides what
  // `readContents` gives.
  contents = { oldContents: numbers, newContents };
  // Everything before the first `---` is cut off, because the git header takes the place of the
  // library's own separator line.
  const patch = createTwoFilesPatch('a/n', 'b/n', numbers, newContents, undefined, undefined, { context: 3 });
  return text(`diff --git a/n b/n\n${patch.slice(patch.indexOf('---'))}`);
}

test('who leaves while files still come in finds those that were there, and then all', async () => {
  const patch = patchOf(Object.fromEntries(Array.from({ length: 2000 }, (_, index) => [`file-${index}`, '1'])));
  // Is never closed, so the first read cannot reach its end and the diff is left in the middle of
  // it.
  const unfinished = new ReadableStream<Uint8Array>({
    start: (controller) => controller.enqueue(new TextEncoder().encode(patch)),
  });
  answers = [() => new Response(unfinished), text(patch)];
  const diff = new StreamedWorkingTreeDiff(readContents);
  diff.open(request);
  await vi.waitFor(() => expect(diff.getState().items).not.toHaveLength(0));
  diff.close();
  const { items } = diff.getState();
  diff.open(request);
  // The files read before leaving show at once, before the second answer has been read.
  expect(diff.getState().items).toBe(items);
  await vi.waitFor(() => expect(diff.getState().loadState).toBe('ready'));
  expect(diff.getState().items).toHaveLength(2000);
  // The second read goes through the whole patch again, yet keeps the item of a file that is the
  // same.
  expect(diff.getState().items[0]).toBe(items[0]);
  expect(diff.getState().treeSource?.pathCount).toBe(2000);
});

test('unchanged lines belong to the file as it is now, and stay when it changes again', async () => {
  const first = change(numbers.replace('15', 'x'));
  // Both calls run before the load, so the folder already holds the second text while the list
  // still shows the first.
  const second = change(`new\n${numbers.replace('15', 'x')}`);
  const diff = await load(first, second);
  const shown = () => diff.getState().items[0]!.fileDiff;
  await diff.loadFiles(shown());
  expect(shown().isPartial).toBe(false);
  expect(shown().additionLines.join('')).toBe(contents.newContents);

  answers = [change(numbers.replace('20', 'y'))];
  await diff.refresh();
  expect(shown().additionLines.join('')).toBe(contents.newContents);
});

test('a text that git does not compare shows no unchanged lines', async () => {
  const diff = await load(change(numbers.replace('15', 'x')));
  contents = { oldContents: numbers, newContents: numbers.toUpperCase() };
  await expect(diff.loadFiles(diff.getState().items[0]!.fileDiff)).rejects.toThrow('Git compares another text of "n"');
});

test('a long file, which is read beside the window, has all its lines', async () => {
  // The `ä` takes two bytes in UTF-8, so the text is longer in bytes than in characters.
  const added = Array.from({ length: 25_000 }, (_, index) => `line ${index} ä\n`);
  const head = 'diff --git a/long b/long\nnew file mode 100644\n--- /dev/null\n+++ b/long\n';
  // The lines end with a line break, so joining them with `+` marks the start of each as added.
  const patch = `${head}@@ -0,0 +1,${added.length} @@\n+${added.join('+')}`;
  const { items, diffStats } = (await load(text(patch + patchOf({ short: '1' })))).getState();
  // Parsing the same text directly must give the same result, cache key included.
  expect(items[0]?.fileDiff).toEqual(processFile(patch, { cacheKey: hashDiffChunk(patch), isGitDiff: true }));
  expect(items[0]?.fileDiff.additionLines).toEqual(added);
  // The short file adds one line to the 25,000 and deletes one, which gives 25,001 and 1.
  expect(diffStats).toEqual({ fileCount: 2, addedLines: added.length + 1, deletedLines: 1 });
});

test('a text is known by its length and hash', () => {
  // The number after the prefix is the length of the text, here 3.
  expect(hashDiffChunk('abc')).toBe('git-diff:3:7aigaz');
});
