/*
 * Defines the shape and limits of the workspace board and the two objects that expose it. The
 * shared board lives in the main process and changes through methods that answer a revision, while
 * each window keeps its own optimistic view in the renderer. The types are inferred from the
 * schemas, so both change together.
 */
import { defineDomainObject, defineMethod, noValue } from '@vorn/kernel';
import { z } from 'zod';

export const MAX_BOARD_COLUMNS = 20;
/** In one column as well as on the whole board. */
const MAX_BOARD_SESSIONS = 1000;

/**
 * Trimming comes before the length checks: " a " becomes "a", and a string of spaces fails as
 * empty.
 */
const Id = z.string().trim().min(1).max(256);
const Label = z.string().trim().min(1).max(40);

export const BoardColumn = z.object({
  id: Id,
  label: Label,
  /** From top to bottom. */
  sessionIds: z.array(Id).max(MAX_BOARD_SESSIONS),
});
export type BoardColumn = z.infer<typeof BoardColumn>;

/**
 * A set drops repeats: for a, b, a it has size 2 against a length of 3, so the check fails.
 */
const haveNoDouble = (ids: readonly string[]) => new Set(ids).size === ids.length;
const sessionIdsOf = (columns: readonly BoardColumn[]) => columns.flatMap(({ sessionIds }) => sessionIds);

/**
 * The column limit alone would let 20 columns hold 20 × 1000 = 20,000 sessions, so the last rule
 * counts them across the board. Column ids must be unique, but labels may repeat.
 */
export const Board = z.object({
  columns: z
    .array(BoardColumn)
    .min(1)
    .max(MAX_BOARD_COLUMNS)
    .refine((columns) => haveNoDouble(columns.map(({ id }) => id)), 'Column IDs must be unique.')
    .refine((columns) => haveNoDouble(sessionIdsOf(columns)), 'A session can only appear once on the board.')
    .refine((columns) => sessionIdsOf(columns).length <= MAX_BOARD_SESSIONS, 'The board is full.'),
});
export type Board = z.infer<typeof Board>;

export const defaultBoard: Board = {
  columns: [
    { id: 'backlog', label: 'Backlog', sessionIds: [] },
    { id: 'in-progress', label: 'In progress', sessionIds: [] },
    { id: 'review', label: 'Review', sessionIds: [] },
    { id: 'done', label: 'Done', sessionIds: [] },
  ],
};

/** Grows with every change of the board. */
const Revision = z.int();
/**
 * Only the lower end is checked, since the upper end depends on the board, which this schema does
 * not see.
 */
const Index = z.int().min(0);
const ColumnInput = z.object({ columnId: Id });
const LabelInput = ColumnInput.extend({ label: Label });

/** Every method answers the revision of the board after the call. */
export const boardObject = defineDomainObject({
  id: 'vorn.workspace-board/board',
  home: 'main',
  description: "The board's columns and the sessions placed in them.",
  state: z.object({ board: Board, revision: Revision }),
  methods: {
    place: defineMethod(ColumnInput.extend({ sessionId: Id, index: Index }), Revision),
    remove: defineMethod(z.object({ sessionId: Id }), Revision),
    clear: defineMethod(noValue, Revision),
    addColumn: defineMethod(LabelInput, Revision),
    renameColumn: defineMethod(LabelInput, Revision),
    moveColumn: defineMethod(ColumnInput.extend({ index: Index }), Revision),
    deleteColumn: defineMethod(ColumnInput, Revision),
  },
});

/**
 * Has state but no methods or revision of its own; the methods that change the board are on
 * `boardObject`.
 */
export const boardWindowObject = defineDomainObject({
  id: 'vorn.workspace-board/window',
  home: 'renderer',
  description: "This window's optimistic view of the workspace board.",
  state: z.object({
    board: Board,
    /** The window reaches the board of the main process. */
    available: z.boolean(),
  }),
});
