/*
 * Tests how the store joins its own unconfirmed changes with what the main process publishes. The
 * fake handle lets a test decide separately when a call is answered and when a new state arrives,
 * so that both orders can be played through.
 */
import { KernelError } from '@vorn/kernel';
import { expect, test, vi } from 'vitest';
import { type Board, boardObject } from '../contracts';
import { column } from '../testing/createTestStore';
import { type BoardStore, createBoardStore } from './createBoardStore';

/** A window's store over a main process whose answers the test gives. */
function createStore(columns: Board['columns']) {
  let state = { board: { columns }, revision: 0 };
  const listeners = new Set<() => void>();
  // One entry per call, in the order of the calls; a call stays on its way until the test resolves
  // or rejects its entry.
  const answers: { resolve: (revision: number) => void; reject: (error: unknown) => void }[] = [];
  const call = () => new Promise<number>((resolve, reject) => void answers.push({ resolve, reject }));
  const handle = {
    getState: () => state,
    subscribe: (listener: () => void) => listeners.add(listener),
    methods: { place: call, renameColumn: call },
  };
  const toast = vi.fn(async () => {});
  const store = createBoardStore({
    domainObjects: {
      // Hands over the handle while `createBoardStore` is still running, so the store is available
      // from the start.
      track: (definition: unknown, { added }: { added: (value: unknown) => void }) =>
        definition === boardObject && added(handle),
      // The store looks up an object to show its toast, and gets this one.
      get: () => ({ methods: { toast } }),
    },
    logger: console,
  } as never);
  const shown: string[] = [];
  // Writes a board as one string with a bar between columns: y in the first and x in the second is
  // `y|x`.
  const show = (one: BoardStore) =>
    one
      .snapshot()
      .columns.map(({ sessionIds }) => sessionIds.join(''))
      .join('|');
  store.subscribe(() => {
    // Notifications that change nothing visible are skipped, so the list holds just the boards a
    // user would see in turn.
    if (shown.at(-1) !== show(store)) shown.push(show(store));
  });
  return {
    store,
    shown,
    answers,
    toast,
    publish(revision: number, ...next: Board['columns']) {
      // The state is replaced before the listeners run, because they read it through `getState`.
      state = { board: { columns: next }, revision };
      for (const listener of listeners) listener();
    },
  };
}

test('two quick moves never show the board as it was between them', async () => {
  const { store, shown, answers, publish } = createStore([column('a', 'x', 'y'), column('b')]);
  store.place('x', 'b');
  store.place('y', 'b');
  expect(shown).toEqual(['y|x', '|xy']);
  // The first answer and its state arrive while the second call is on its way, and the last answer before its state.
  publish(1, column('a', 'y'), column('b', 'x'));
  // One call is still in flight after this answer, so the window keeps its own board.
  answers[0]!.resolve(1);
  // No call is left, but the published revision 1 is below the acknowledged 2. Dropping the own
  // board now would show `y|x` again; revision 2 below releases it.
  answers[1]!.resolve(2);
  await vi.waitFor(() => expect(store.snapshot().columns[1]?.sessionIds).toEqual(['x', 'y']));
  publish(2, column('a'), column('b', 'x', 'y'));
  expect(shown).toEqual(['y|x', '|xy']);
});

test('a refused change is taken back, and says why', async () => {
  const { store, answers, toast } = createStore([column('a')]);
  store.renameColumn('a', ' Later ');
  // The label is trimmed before it is shown and sent.
  expect(store.snapshot().columns[0]?.label).toBe('Later');
  // No new revision follows a refusal. The failure itself lets the store drop its own board, and
  // the published label A is back.
  answers[0]!.reject(new KernelError('BUSINESS', 'Could not save the board. Please try again.'));
  await vi.waitFor(() => expect(store.snapshot().columns[0]?.label).toBe('A'));
  expect(toast).toHaveBeenCalledWith({
    level: 'error',
    title: 'Could not update the board',
    description: 'Could not save the board. Please try again.',
  });
});
