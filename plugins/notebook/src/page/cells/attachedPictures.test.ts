/*
 * Checks that a PNG's bundle becomes a data address under its percent-encoded name, while an SVG
 * and a null entry yield nothing.
 */
import { expect, test } from 'vitest';
import { attachedPictures } from './attachedPictures';

test('pictures in a cell are found by the address that its text gives them, whatever else is attached', () => {
  const attachments = {
    'my plot.png': { 'text/plain': '', 'image/png': 'aGk=' },
    'a.svg': { 'image/svg+xml': '' },
    b: null,
  };
  expect(attachedPictures(attachments)).toEqual({ 'attachment:my%20plot.png': 'data:image/png;base64,aGk=' });
});
