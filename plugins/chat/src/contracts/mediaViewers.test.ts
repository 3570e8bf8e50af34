/*
 * Checks the limits that a viewer's items must pass, and the label an image gets. Item counts,
 * budgets and sources are tried against the input schema of `show` itself, so no method runs and
 * an error's message can be compared.
 */
import { expect, test } from 'vitest';
import { fitsMediaBudget, MediaItem, mediaItemLabel, mediaViewersObject } from './mediaViewers';

const image = (src: string, fields: object = {}) => MediaItem.parse({ kind: 'image', id: 'i', src, ...fields });
/**
 * The prefix is 15 characters long, so `ofSize(15)` is the prefix alone, the smallest size this
 * helper can give.
 */
const ofSize = (size: number) => image('data:image/png,'.padEnd(size, 'x'));
const shows = (items: unknown[]) =>
  mediaViewersObject.methods.show.input.safeParse({ workSessionId: 's', paneId: 'p', items });

test('one item of a viewer may be large, the others together may not', () => {
  const large = ofSize(8_388_608);
  expect(fitsMediaBudget([ofSize(14_680_064)])).toBe(true);
  // The largest item is left out of the sum, so the other one meets the budget exactly; 15 more
  // characters exceed it.
  expect(fitsMediaBudget([large, large])).toBe(true);
  expect(fitsMediaBudget([large, large, ofSize(15)])).toBe(false);
  expect(shows([large, large, ofSize(15)]).error?.issues[0]?.message).toBe('Too much media for one viewer.');
});

test('a viewer shows 1 to 20 items', () => {
  const items = (count: number) => shows(Array.from({ length: count }, () => ofSize(20))).success;
  expect([0, 1, 20, 21].map(items)).toEqual([false, true, true, false]);
});

test.each(['https://example.com/a.png', 'data:text/html,<script>', 'data:image/svg xml,'])(
  'no image from %s',
  (src) => {
    expect(shows([{ kind: 'image', id: 'i', src }]).error?.issues[0]?.message).toBe(
      'Only inline image data can be shown.',
    );
  },
);

test('an image is named by its description, else by its file', () => {
  const label = (fields: object) => mediaItemLabel(image('data:image/png;base64,', fields));
  expect([label({ alt: ' A cat ', filename: 'c.png' }), label({ alt: ' ', filename: 'c.png' }), label({})]).toEqual([
    'A cat',
    'c.png',
    'Image',
  ]);
});
