/*
 * Goes through the members of the diff library that `libraryInsides` reaches by casts, which the
 * type checker cannot vouch for. It makes a real view, a real diff item and a real JSON grammar,
 * and collects one truthy value for each thing needed.
 */
import { CodeView, getSharedHighlighter, parseDiffFromFile } from '@pierre/diffs';
import { expect, test } from 'vitest';
import { grammarOf, insidesOfDiff, insidesOfView } from './libraryInsides';

test('the diff library still has all that the program uses without a door for it', async () => {
  const view = insidesOfView(new CodeView());
  const fileDiff = parseDiffFromFile(null, { name: 'a.json', contents: '{}\n' });
  const file = view.createItem({ type: 'diff', id: 'a', fileDiff }, 0, 0);
  const diff = insidesOfDiff(file as never);
  const grammar = grammarOf(
    await getSharedHighlighter({ themes: [], langs: ['json'], preferredHighlighter: 'shiki-js' }),
    'json',
  );
  const parts = {
    getFitPerfectlyOverscroll: view.getFitPerfectlyOverscroll,
    'search.state.current': 'current' in view.search.state,
    'search.closeInPlace': view.search.closeInPlace,
    'search.syncFocus': view.search.syncFocus,
    pendingExpandedHunks: 'pendingExpandedHunks' in diff,
    'hunksRenderer.getExpandedHunksMap': diff.hunksRenderer.getExpandedHunksMap() instanceof Map,
    createOnigScanner: grammar?.createOnigScanner(['a']).findNextMatchSync('a', 0, 0),
    tokenizeLine2: grammar?.tokenizeLine2('{}', null, 0).ruleStack,
  };
  // Keeps the names of falsy parts, so a failure lists what is gone. The scanner has to find `a`
  // in `a` to count.
  expect(Object.entries(parts).flatMap(([name, part]) => (part ? [] : [name]))).toEqual([]);
});
