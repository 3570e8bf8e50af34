/*
 * Checks how a pane's id, metadata and object settle which notebook it shows and where that
 * notebook's file is. Both lookups are pure functions, so the cases pass plain objects and need no
 * setup. The last test ties the pane rules to the input schema of the save method, so that an id
 * accepted by one is not refused by the other.
 */
import { expect, test } from 'vitest';
import { notebookPanePath, paneNotebookId } from './notebookPanes';
import { notebooksObject } from './notebooks';

const id = '0b0e7a52-5c6f-4d61-9a53-0f7a1c2d3e4f';
const other = '1b0e7a52-5c6f-4d61-9a53-0f7a1c2d3e4f';
const file = { type: 'vorn.work-sessions/file', id: '/w/plan.ipynb' };

test.each([
  ['its id', { id, metadata: {} }, id],
  ['its id with the prefix', { id: `notebook.notebook:${id}`, metadata: {} }, id],
  ['its metadata first', { id, metadata: { notebookId: other } }, other],
  ['nothing once its metadata is damaged', { id, metadata: { notebookId: 'x' } }, undefined],
  ['nothing while its file is opened', { id, metadata: { notebookOpenState: 'opening' } }, undefined],
  ['nothing for a file', { id, object: file, metadata: {} }, undefined],
  ['nothing for another kind of id', { id: 'notebook.notebook:pane_1', metadata: {} }, undefined],
])('a pane’s notebook is known by %s', (_, pane, expected) => {
  expect(paneNotebookId(pane)).toBe(expected);
});

test('the file of a notebook', () => {
  expect(notebookPanePath({ object: file, metadata: {} })).toBe('/w/plan.ipynb');
  expect(notebookPanePath({ object: file, metadata: { notebookPath: '/w/new.ipynb' } })).toBe('/w/new.ipynb');
  expect(notebookPanePath({ metadata: {} })).toBeUndefined();
});

test('every notebook that a pane shows can be saved', () => {
  // The third and fourth groups begin with 0, which a check for UUID versions and variants would
  // refuse. Both the pane's pattern and the schema take any hex digits there.
  const notebookId = paneNotebookId({ id: '0b0e7a52-5c6f-0d61-0a53-0f7a1c2d3e4f', metadata: {} });
  expect(notebooksObject.methods.save.input.safeParse({ notebookId }).success).toBe(true);
});
