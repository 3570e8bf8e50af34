/*
 * Checks that a streamed patch falls into the same files however its bytes arrive, and that the
 * tree built from diffs gives each file a path of its own. The first half sends bytes through the
 * real stream reader, the second feeds bare diffs to the tree builder.
 */
import { expect, test } from 'vitest';
import { DiffTreeBuilder } from './DiffTreeBuilder';
import { streamFileDiffs } from './streamFileDiffs';

const change = (path: string, line: string) =>
  `diff --git a/${path} b/${path}\nindex 1..2 100644\n--- a/${path}\n+++ b/${path}\n@@ -1 +1 @@\n-old\n+${line}\n`;
/**
 * The first holds letters of two and four bytes, which a cut can split. The second holds header
 * words behind a plus sign, not at a line's start, so they must not begin a new file.
 */
const files = [change('a.txt', 'ä 😀'), change('b.txt', 'diff --git in a line'), change('c.txt', 'c')];

/**
 * Never due, so no test waits for a frame.
 */
const pace = { isDue: () => false, async pause() {} };

async function read(...chunks: Uint8Array<ArrayBuffer>[]) {
  const found: string[] = [];
  const body = new ReadableStream<Uint8Array<ArrayBuffer>>({
    start(controller) {
      for (const chunk of chunks) controller.enqueue(chunk);
      controller.close();
    },
  });
  const stray = await streamFileDiffs(body, pace, async (text) => void found.push(text.join('')));
  return { found, stray };
}

test('a patch gives the same files wherever it is cut', async () => {
  const bytes = new TextEncoder().encode(files.join(''));
  // Both ends count too: there one of the two chunks is empty.
  for (let end = 0; end <= bytes.length; end++) {
    expect((await read(bytes.slice(0, end), bytes.slice(end))).found, `cut at ${end}`).toEqual(files);
  }
  expect((await read(...Array.from(bytes, (byte) => Uint8Array.of(byte)))).found).toEqual(files);
});

test.each([
  ['nothing', '', { found: [], stray: undefined }],
  ['white space', ' \n\n', { found: [], stray: undefined }],
  ['no file', 'fatal: no', { found: [], stray: 'fatal: no' }],
  [
    'words before the first file',
    `* Unmerged path a.txt\n${files[0]}`,
    { found: [`* Unmerged path a.txt\n${files[0]}`] },
  ],
])('%s', async (_, text, expected) => {
  expect(await read(new TextEncoder().encode(text))).toMatchObject(expected);
});

/**
 * With publishEach the tree is handed out after every file, so a later one meets paths that are
 * already published. The outcome must be the same.
 */
function treeOf(entries: [path: string, kind: 'new' | 'deleted' | 'change'][], { publishEach = false } = {}) {
  const builder = new DiffTreeBuilder();
  const ids = entries.map(([path, type]) => {
    const { id } = builder.addFileDiff({ name: path, type, hunks: [] } as never, '');
    if (publishEach) builder.publishTreeSource();
    return id;
  });
  const { paths, files: shown } = builder.publishTreeSource();
  return { ids, tree: paths.map((path) => [path, shown.get(path)?.itemId, shown.get(path)?.status]) };
}

test.each([{ publishEach: false }, { publishEach: true }])(
  'a folder takes the place of a deleted file, and each leads to its own lines (%o)',
  (options) => {
    expect(
      treeOf(
        [
          ['a', 'deleted'],
          ['a/b', 'new'],
          ['c/d', 'new'],
          ['c', 'deleted'],
        ],
        options,
      ).tree,
    ).toEqual([
      ['a (file)', 'a', 'deleted'],
      ['a/b', 'a/b', 'added'],
      ['c/d', 'c/d', 'added'],
      ['c (file)', 'c', 'deleted'],
    ]);
    // The name that the deleted file would get is taken by a real file here, so the number goes up
    // to 2.
    expect(
      treeOf(
        [
          ['a (file)', 'new'],
          ['a', 'deleted'],
          ['a/b', 'new'],
        ],
        options,
      ).tree[1],
    ).toEqual(['a (file 2)', 'a', 'deleted']);
  },
);

test('a file that became a link stands in the list twice and in the tree once', () => {
  const { ids, tree } = treeOf([
    ['link', 'deleted'],
    ['link', 'new'],
  ]);
  // The list needs two ids to tell the entries apart, while the one tree path leads to the later
  // of them and shows neither added nor deleted.
  expect(new Set(ids).size).toBe(2);
  expect(tree).toEqual([['link', ids[1], undefined]]);
});
