/*
 * Checks that onceInDraft runs its callback once the words are in a draft or in a sent prompt, and
 * then stops listening. Each row is a state that ends the wait.
 */
import type { DraftsState } from '@vorn/plugin-chat/contracts';
import { expect, test, vi } from 'vitest';
import { onceInDraft } from './onceInDraft';

test.each<[string, DraftsState]>([
  ['a draft', { drafts: { s: { text: '', panes: { p: 'before\ndark green' } } } }],
  ['a sent prompt', { drafts: {}, sent: { id: { workSessionId: 's', text: 'dark green it is', page: 'window' } } }],
])('an answer stays where it was until the main process has it in %s', (_where, state) => {
  const listeners = new Set<(state: DraftsState) => void>();
  const subscribe = (listener: (state: DraftsState) => void) => {
    listeners.add(listener);
    return () => void listeners.delete(listener);
  };
  const tell = (next: DraftsState) => listeners.forEach((listener) => listener(next));
  const leave = vi.fn();
  // The state at the start has no drafts, so the call has to subscribe.
  onceInDraft({ getState: () => ({ drafts: {} }), subscribe }, { workSessionId: 's', text: 'dark green' }, leave);
  tell({ drafts: { s: { text: '', panes: { p: 'before' } } } });
  expect(leave).not.toHaveBeenCalled();
  tell(state);
  // One call, and no listener left.
  expect([leave.mock.calls.length, listeners.size]).toEqual([1, 0]);
});
