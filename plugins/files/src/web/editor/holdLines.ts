import type { TextEdit } from '@pierre/diffs/edit';
import type { CodeViewHandle } from '@pierre/diffs/react';
import { lineAfter } from './editsBetween';

/**
 * Call what it answers once the edits are made: who reads goes on with the same lines. The editor would show the caret, and
 * where it hasn't the keyboard the same numbers of lines.
 */
export function holdLines(
  instance: ReturnType<CodeViewHandle<undefined, undefined>['getInstance']>,
  edits: readonly TextEdit[],
): () => void {
  const anchor = instance?.getScrollAnchor(instance.getScrollTop());
  return () => {
    if (anchor?.type !== 'line') return instance?.scrollTo({ type: 'position', position: instance.getScrollTop() });
    instance?.scrollToAnchor({ ...anchor, lineNumber: lineAfter(edits, anchor.lineNumber - 1) + 1 });
  };
}
