/*
 * Gives an agent its tools for open notebooks: reading, editing, running, saving, restarting and
 * diagnosing. `createTools` wraps each of them so that a call opens a session, runs and closes it
 * again, while a `KnownCells` for each chat and notebook outlives the calls. Reading and running
 * fill that memory, and `editCell` checks against it before it replaces or deletes a cell.
 * Permission is asked for before anything is changed, and because a person can write during the
 * question, an edit compares the cell once more afterwards and a run sends the code as it was
 * before.
 */
import type { NotebookSession } from '@vorn/notebook-client';
import { type NotebookClient, withPlainLineEnds } from '@vorn/notebook-client/protocol';
import { requirePlace, type Target, targetOf } from '@vorn/stand-in-agent/paths';
import { changeText } from '../changeText';
import { type Cell, describeCells, type Picture, picturesIn } from './describeCells';
import { KnownCells } from './KnownCells';

/** What the agent gives a tool of a plugin. */
export interface ToolContext {
  /** The chat. */
  sessionID: string;
  /** The folder that it works in. */
  directory: string;
  abort: AbortSignal;
  /** Settles when the person, or a rule, allows it. */
  ask(request: {
    permission: string;
    patterns: string[];
    always?: string[];
    metadata?: Record<string, unknown>;
    /** What "always" allows then holds for no changes. */
    onlyLooks?: boolean;
  }): Promise<void>;
}

export interface PluginTool {
  description: string;
  /** The JSON schema of the arguments. */
  parameters: object;
  execute(args: Record<string, unknown>, context: ToolContext): Promise<{ output: string; attachments?: Picture[] }>;
}

type Arguments = { notebook_id: string } & Record<string, unknown>;
type Run = (
  session: NotebookSession,
  args: Arguments,
  context: ToolContext,
  known: KnownCells,
) => Promise<string | { output: string; attachments?: Picture[] }>;

const CELL_NUMBERS = {
  type: 'array',
  items: { type: 'integer', minimum: 1 },
  description: 'Numbers of cells, from 1',
};

/** A person who has the notebook in view agrees to its packages by then. Who has the chat there sees nothing of it. */
const APPROVAL_MS = 10_000;

export function createTools(
  open: (notebookId: string) => Promise<NotebookSession>,
  approvalMs = APPROVAL_MS,
): Record<string, PluginTool> {
  // Keyed by chat and notebook, so what one chat has read permits nothing to another. It lasts as
  // long as these tools do.
  const knownCells = new Map<string, KnownCells>();
  const define = (description: string, properties: Record<string, object>, run: Run, required: string[] = []) => ({
    description,
    parameters: {
      type: 'object',
      properties: { notebook_id: { type: 'string', description: 'The id of an open notebook' }, ...properties },
      required: ['notebook_id', ...required],
    },
    async execute(args: Record<string, unknown>, context: ToolContext) {
      if (typeof args.notebook_id !== 'string') throw new Error('Name the notebook with notebook_id.');
      const place = `${context.sessionID} ${args.notebook_id}`;
      const known = knownCells.get(place) ?? new KnownCells();
      knownCells.set(place, known);
      // Each call has a session of its own, closed below even when the tool throws or the person
      // refuses.
      const session = await open(args.notebook_id);
      try {
        const result = await run(session, args as Arguments, context, known);
        return typeof result === 'string' ? { output: result } : result;
      } finally {
        await session.close();
      }
    },
  });

  return {
    notebooks_read: define(
      'Reads the cells of an open notebook with their results: all of them, or those of these numbers.',
      { cells: CELL_NUMBERS },
      async ({ client }, { cells }, context, known) => {
        const file = await requireFile(client, context, { onlyLooks: true });
        if (file) await context.ask({ permission: 'read', patterns: [file.name], always: [file.name] });
        const chosen = cells === undefined ? numbered(client.notebook.cells) : cellsOf(client.notebook.cells, cells);
        // Only the cells that are shown become known. After a read of cell 2 alone, replacing a
        // cell 3 that holds unread text still fails.
        known.learn(chosen);
        return { output: describeCells(chosen), attachments: picturesIn(chosen.map(({ cell }) => cell)) };
      },
    ),
    notebooks_edit: define(
      'Changes one cell of an open notebook. Read a cell before you replace or delete it. The person sees the change at once, and may write in other cells meanwhile.',
      {
        action: { enum: ['replace', 'insert', 'delete'], description: 'An inserted cell gets the number' },
        cell: { type: 'integer', minimum: 1, description: 'The number of the cell, from 1' },
        source: { type: 'string', description: 'Its new text' },
        cell_type: { enum: ['code', 'markdown'], description: 'Of an inserted cell; code unless named' },
      },
      editCell,
      ['action', 'cell'],
    ),
    notebooks_execute: define(
      'Runs code cells of an open notebook and returns their results: cells by number, all of them, or new code, which gets a cell of its own at the end. The person is asked first.',
      {
        cells: CELL_NUMBERS,
        all: { type: 'boolean', description: 'Run all code cells' },
        code: { type: 'string', description: 'New code to run' },
      },
      executeCells(approvalMs),
    ),
    notebooks_save: define('Saves an open notebook into its file.', {}, async ({ client }, _, context) => {
      const file = await requireFile(client, context);
      // By this the agent learns that a file is about to change, and keeps what it holds.
      if (file) await context.ask({ permission: 'notebooks_save', patterns: [file.name], always: [file.name] });
      const { path } = await client.request('save', {});
      return `Saved ${path}.`;
    }),
    notebooks_restart: define(
      "Restarts a notebook's Python. All its variables are lost. The person is asked first.",
      {},
      async ({ client }, { notebook_id: id }, context) => {
        await askToExecute(context, id, { action: 'restart' });
        await client.request('restart');
        // Restarting can end in a wait for packages; the answer then says so instead of claiming
        // that Python runs.
        return neededPackages(client) ?? 'Python runs anew.';
      },
    ),
    notebooks_diagnose: define(
      "Tells how a notebook's Python is: its version, what is wrong, and which packages are missing.",
      {},
      async ({ client }) => {
        const { trust } = await client.request('dependencies');
        const { runs, ...state } = client.state;
        const busy = Object.values(runs).filter(({ status }) => status !== 'done').length;
        return JSON.stringify({ ...state, needsApproval: trust.needsApproval, cellsThatWaitOrRun: busy }, null, 2);
      },
    ),
  };
}

/** The agent reads and changes a notebook where it may read and change other files. One without a file is nowhere. */
async function requireFile(
  { state }: NotebookClient,
  { directory, ask }: ToolContext,
  need?: { onlyLooks: boolean },
): Promise<Target | undefined> {
  if (state.path === null) return undefined;
  const file = targetOf(directory, state.path);
  await requirePlace(file, { require: ask }, need);
  return file;
}

const askToExecute = (context: ToolContext, notebookId: string, metadata: Record<string, unknown>) =>
  context.ask({ permission: 'notebooks_execute', patterns: [notebookId], always: [notebookId], metadata });

const editCell: Run = async (
  { client },
  { notebook_id: id, action, cell: number, source = '', cell_type },
  context,
  known,
) => {
  const { notebook } = client;
  const file = await requireFile(client, context);
  const text = withPlainLineEnds(String(source));
  const isNew = action === 'insert';
  const [chosen] = isNew ? [] : cellsOf(notebook.cells, [number]);
  // The negation also refuses NaN, which a missing or odd number turns into. With 3 cells, 1 to 4
  // are allowed, and 4 appends.
  if (isNew && !(Number(number) >= 1 && Number(number) <= notebook.cells.length + 1)) {
    throw new Error(`A new cell can have the numbers 1 to ${notebook.cells.length + 1}.`);
  }
  // Checked before the question, so that the person is not asked about an edit built on an
  // outdated text. An insertion replaces nothing and skips this.
  if (chosen) known.require(chosen);
  const filePath = file?.path ?? `notebook ${id}`;
  const before = chosen?.cell.getSource() ?? '';
  const diff = diffOf(filePath, before, action === 'delete' ? '' : text);
  await context.ask({
    permission: 'edit',
    patterns: [file?.name ?? filePath],
    always: ['*'],
    metadata: { filePath, diff },
  });

  if (!chosen) {
    notebook.insertCell(Number(number) - 1, {
      cell_type: cell_type === 'markdown' ? 'markdown' : 'code',
      source: text,
    });
    // Shifts what the chat knows behind the new cell in step with the notebook: after an insertion
    // at 1, a known cell 2 is known as 3.
    known.learnInserted({ number: Number(number), cell: notebook.getCell(Number(number) - 1) });
    return `Cell ${String(number)} holds the new text.`;
  }
  // The cell is known by itself: its number may be another by now.
  const index = notebook.cells.indexOf(chosen.cell);
  if (index === -1) throw new Error('The cell was deleted meanwhile.');
  // The index above finds the cell wherever it has moved, so a change of its text stops the edit,
  // but one of its number does not.
  if (chosen.cell.getSource() !== before) throw new Error('The cell was changed meanwhile. Read it again.');
  if (action === 'delete') {
    notebook.deleteCell(index);
    // Takes the number the chat used, not `index`: `KnownCells` counts as the chat last saw the
    // notebook, which may differ by cells a person has added.
    known.forgetDeleted(chosen.number);
    return `Deleted cell ${chosen.number}.`;
  }
  changeText(chosen.cell, text);
  // Learns its own text, so that the chat can edit the cell again without a read.
  known.learn([chosen]);
  return `Cell ${chosen.number} holds the new text.`;
};

/** What the person has to do before anything runs. */
const neededPackages = ({ state: { lifecycle, missingPackages } }: NotebookClient) =>
  lifecycle === 'AwaitingTrust'
    ? `Python does not run yet: the notebook needs ${missingPackages.join(', ')}. Ask the person to choose Install in the notebook.`
    : undefined;

/** Calls when packages have waited for the person for so long. Answers what ends that. */
function watchApproval(client: NotebookClient, approvalMs: number, giveUp: () => void): () => void {
  let timer: NodeJS.Timeout | undefined;
  const follow = () => {
    // `??=` keeps the first timer, so further state changes during the wait do not put off its
    // end.
    if (neededPackages(client)) timer ??= setTimeout(giveUp, approvalMs);
    else {
      clearTimeout(timer);
      timer = undefined;
    }
  };
  const stopFollowing = client.onStateChange(follow);
  // The packages may already be missing now, with no state change to come that would start the
  // timer.
  follow();
  return () => {
    stopFollowing();
    clearTimeout(timer);
  };
}

const executeCells =
  (approvalMs: number): Run =>
  async ({ client }, { notebook_id: id, cells, all, code }, context, known) => {
    const { notebook } = client;
    await requireFile(client, context);
    // `code` wins over `all`, and `all` over `cells`. Only `all` drops Markdown cells by itself;
    // cells named by number are taken as they are.
    let chosen = numbered(notebook.cells).filter(({ cell }) => cell.cell_type === 'code');
    if (typeof code === 'string') chosen = [];
    else if (all !== true) chosen = cellsOf(notebook.cells, cells ?? []);
    if (chosen.length === 0 && typeof code !== 'string') throw new Error('Name cells, set all, or give code.');
    // Taken before the question and sent along with the ids, so that a cell changed in between is
    // refused instead of run.
    const sources = chosen.map(({ cell }) => cell.getSource());
    await askToExecute(context, id, {
      action: 'execute',
      all_cells: all === true && typeof code !== 'string',
      cell_numbers: chosen.map(({ number }) => number),
      ...(chosen.length > 0 && { code: sources.join('\n\n') }),
    });

    if (typeof code === 'string') {
      // The cell is added only after consent, so a refusal leaves the notebook as it was.
      notebook.addCell({ cell_type: 'code', source: withPlainLineEnds(code) });
      chosen = numbered(notebook.cells).slice(-1);
      sources.push(withPlainLineEnds(code));
    }
    const wanted = chosen.map(({ cell }, index) => ({ id: cell.getId(), code: sources[index]! }));
    // Without a connection the run below fails, too.
    const stop = () => void client.request('stopCells', { cells: wanted.map(({ id: cell }) => cell) }).catch(() => {});
    context.abort.addEventListener('abort', stop, { once: true });
    // Both an abort by the agent and a too long wait for packages end in `stop`, which names just
    // the cells of this call; runs of the person go on.
    const stopWatching = watchApproval(client, approvalMs, stop);
    try {
      const { status } = await client.request('execute', { cells: wanted });
      // An `aborted` run is an error only while packages are missing, and the error says what to
      // do; otherwise the results so far are returned with a note.
      const needed = status === 'aborted' && neededPackages(client);
      if (needed) throw new Error(needed);
      const results = describeCells(chosen);
      known.learn(chosen);
      return {
        output: status === 'ok' ? results : `Not all cells ran to their end.\n${results}`,
        attachments: picturesIn(chosen.map(({ cell }) => cell)),
      };
    } finally {
      stopWatching();
      // The signal may outlive this call, and a late abort would otherwise ask to stop cells that
      // ended long ago.
      context.abort.removeEventListener('abort', stop);
    }
  };

const numbered = (cells: Cell[]) => cells.map((cell, index) => ({ number: index + 1, cell }));

/**
 * Takes one number or a list, and keeps its order and repeats: [3, 1, 3] gives three entries. The
 * first number without a cell fails the whole call, as 0 or a missing one does.
 */
function cellsOf(cells: Cell[], numbers: unknown): { number: number; cell: Cell }[] {
  return (Array.isArray(numbers) ? numbers : [numbers]).map((number: unknown) => {
    const cell = cells[Number(number) - 1];
    if (!cell) throw new Error(`There is no cell ${String(number)}: the notebook has ${cells.length}.`);
    return { number: Number(number), cell };
  });
}

/**
 * Shows a change as one block, all old lines out and all new ones in, even those that are equal:
 * two lines replaced by one have the head `@@ -1,2 +1,1 @@`.
 */
const diffOf = (name: string, before: string, after: string) =>
  [
    `--- ${name}`,
    `+++ ${name}`,
    `@@ -1,${before.split('\n').length} +1,${after.split('\n').length} @@`,
    ...before.split('\n').map((line) => `-${line}`),
    ...after.split('\n').map((line) => `+${line}`),
  ].join('\n');
