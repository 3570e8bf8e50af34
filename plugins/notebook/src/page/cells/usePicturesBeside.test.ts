/*
 * Checks which picture addresses are taken from a Markdown text, in which form, and which are
 * passed over as lying elsewhere.
 */
import { expect, test } from 'vitest';
import { picturesIn } from './usePicturesBeside';

test.each([
  ['![](photos/a.png) and ![b](<my plot.png> "title")', ['photos/a.png', 'my plot.png']],
  ['![a](../k%C3%BCche.jpg "title")', ['../küche.jpg']],
  ['![](attachment:a.png) ![](https://example.com/a.png) ![](//example.com/a.png) [a](a.png)', []],
])('in %s the pictures beside the notebook are found', (text, paths) => {
  expect(picturesIn(text)).toEqual(paths);
});
