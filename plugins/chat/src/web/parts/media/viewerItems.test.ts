/*
 * Checks how items for a viewer are chosen around one entry, and how they are then kept under a
 * key and a number until taken. The cache is state that its calls share, so the last test depends
 * on their order.
 */
import { expect, test } from 'vitest';
import type { GalleryItem } from './galleryItems';
import { prepareViewerItems, windowAroundItem } from './prepareViewerItems';
import { dropViewerItems, peekViewerItems, putViewerItems, takeViewerItems } from './viewerItemCache';

const range = (start: number, end: number) => Array.from({ length: end - start }, (_, index) => start + index);

test.each([
  ['from the first on', range(0, 30), 0, { count: 20, budget: 400 }, range(0, 20)],
  ['on both sides, the left one first', range(0, 9), 4, { count: 4, budget: 400 }, [2, 3, 4, 5]],
  ['up to what is too much, on that side for good', [1, 99, 3, 4, 5], 2, { count: 20, budget: 50 }, [3, 4, 5]],
  ['of nothing', range(0, 3), -1, { count: 20, budget: 400 }, []],
])('entries are taken %s', (_how, entries, index, limits, expected) => {
  // Each entry is its own size: 99 breaks the budget of 50 and closes the left side, so the 1
  // behind it stays out too.
  expect(windowAroundItem(entries, index, (size) => size, limits)).toEqual(expected);
});

test('a viewer gets no picture of the network, and nothing when the chosen one is such a picture', async () => {
  const items: GalleryItem[] = [
    { kind: 'mermaid', id: 'a', code: 'pie', label: 'Pie chart' },
    { kind: 'image', id: 'b', src: 'https://example.com/x.png' },
    { kind: 'image', id: 'c', src: 'data:image/png;base64,AA', alt: '' },
  ];
  expect((await prepareViewerItems(items, 'c')).map(({ id }) => id)).toEqual(['a', 'c']);
  expect(await prepareViewerItems(items, 'b')).toEqual([]);
});

test('a window keeps what its last four viewers were opened with, each until its pane has it', () => {
  // The fifth entry pushes out 'a', the oldest.
  for (const key of ['a', 'b', 'c', 'd', 'e']) putViewerItems(key, 2, []);
  expect([peekViewerItems('a', 2), peekViewerItems('b', 2)]).toEqual([undefined, []]);
  // A lower number than the stored 2 finds nothing but leaves the entry for the matching take.
  expect([takeViewerItems('b', 1), takeViewerItems('b', 2), takeViewerItems('b', 2)]).toEqual([
    undefined,
    [],
    undefined,
  ]);
  dropViewerItems('c');
  // A higher number finds nothing either, yet discards the entry: 'd' is gone even for 2.
  expect([peekViewerItems('c', 2), takeViewerItems('d', 3), peekViewerItems('d', 2)]).toEqual([
    undefined,
    undefined,
    undefined,
  ]);
});
