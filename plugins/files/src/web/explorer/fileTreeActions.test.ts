import { fileType } from '@vorn/plugin-work-sessions/contracts';
import { expect, test } from 'vitest';
import { OpenFilesRegistry } from '../registry/OpenFilesRegistry';
import { createFileTreeActions } from './fileTreeActions';

test('who deletes a file or folder hears of unsaved changes in every kind of tab', () => {
  const pane = (id: string, path: string) => ({
    id,
    kind: 'a/book',
    metadata: {},
    object: { type: fileType.id, id: path },
  });
  const panes = [pane('1', '/work/in/one.book'), pane('2', '/work/in/two.book'), pane('3', '/work/three.book')];
  const state = { byWorkSession: { s: { panes } }, documents: [] };
  const books = { key: 'a/book', implementation: { unsaved: { get: () => new Set(['1', '3']) } } };
  const sdk = {
    domainObjects: { get: () => ({ getState: () => state }) },
    extensions: { list: () => [books] },
  } as never;
  const { unsavedCount } = createFileTreeActions({ sdk, registry: new OpenFilesRegistry(sdk) }, 's', '/work');
  expect(['in', 'in/two.book', 'three.book'].map(unsavedCount)).toEqual([1, 0, 1]);
});
