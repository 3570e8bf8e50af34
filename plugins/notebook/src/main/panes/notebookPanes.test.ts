/*
 * Runs the pane resolver and the agent's tools together against an array of panes that stands in
 * for the panes object. The tools go through the fake `methods`, the resolver reads the same array
 * through `getState` and writes with `update`, and `history` records each state written. Array,
 * history and call counts are reset before each test; handle, resolver and tools are shared.
 */
import { type DomainObjectHandle, KernelError, type PluginSdk } from '@vorn/kernel';
import type { ToolImplementation, ToolRunContext } from '@vorn/plugin-core/contracts';
import { EMPTY_SESSION_PANES, type Pane, type panesObject } from '@vorn/plugin-work-sessions/contracts';
import { beforeEach, expect, test, vi } from 'vitest';
import { NOTEBOOK_PANE_KIND } from '../../contracts';
import { NotebookPaneResolver } from './NotebookPaneResolver';
import { registerNotebookTools } from './notebookTools';

const fileId = '0b0e7a52-5c6f-4d61-9a53-0f7a1c2d3e4f';
const newId = '1b0e7a52-5c6f-4d61-9a53-0f7a1c2d3e4f';
const file = (id: string) => ({ type: 'vorn.work-sessions/file', id });

let panes: Pane[];
const history: string[] = [];
/**
 * Ids follow the position in the array: the first pane is `p0`, which `getState` names as the
 * active one.
 */
const add = (pane: Partial<Pane>) => {
  const added = {
    kind: NOTEBOOK_PANE_KIND,
    title: 'Notebook',
    metadata: {},
    ordinal: 1,
    id: `p${panes.length}`,
    ...pane,
  };
  panes.push(added);
  return added;
};
const methods = {
  // An unknown or absent `paneId` makes a new pane.
  open: async ({ paneId }: { paneId?: string }) => panes.find(({ id }) => id === paneId) ?? add({}),
  // The ending alone decides the kind here, so `/w/a.csv` yields a pane that `open_file` must
  // refuse.
  openObject: async ({ ref }: { ref: { type: string; id: string } }) =>
    add({ object: ref, kind: ref.id.endsWith('.ipynb') ? NOTEBOOK_PANE_KIND : 'vorn.files/files' }),
  async update({ paneId, ...change }: Partial<Pane> & { paneId: string }) {
    const pane = panes.find(({ id }) => id === paneId)!;
    // Replaces `metadata` as a whole, so an update has to bring along all that is to stay.
    Object.assign(pane, change);
    history.push(pane.metadata.notebookOpenState ?? 'new');
    return pane;
  },
};
const handle = {
  methods,
  // Read at each call, because `beforeEach` puts a new array in `panes`.
  getState: () => ({ byWorkSession: { s: { ...EMPTY_SESSION_PANES, panes, activePaneId: 'p0' } } }),
} as unknown as DomainObjectHandle<typeof panesObject>;
/**
 * The answer differs from the request, `/w/a.ipynb` becoming `/real/w/a.ipynb`, so a test can tell
 * which path the pane keeps.
 */
const openFile = vi.fn(async (path: string) => {
  if (path.includes('missing')) throw new KernelError('NOT_FOUND', `Notebook file not found: ${path}`);
  return { notebookId: fileId, path: `/real${path}`, title: 'a.ipynb' };
});
const resolver = new NotebookPaneResolver({ panes: () => handle, openFile, createId: () => newId });

const tools: Record<string, ToolImplementation> = {};
const sdk = {
  extensions: { implement: ({ id }: { id: string }, tool: ToolImplementation) => void (tools[id] = tool) },
} as unknown as PluginSdk;
registerNotebookTools(sdk, () => handle, resolver);
const call = async (name: string, input: object = {}, workSessionId: string | null = 's') =>
  tools[name]!.run(input as never, { workSessionId } as ToolRunContext);

beforeEach(() => {
  panes = [];
  history.length = 0;
  openFile.mockClear();
});

test('whoever asks for a pane at the same time gets one opened file, and windows see how far it is', async () => {
  const { id } = add({ object: file('/w/a.ipynb'), metadata: { notebookOpenError: 'old' } });
  const [one, other] = await Promise.all([resolver.resolve('s', id), resolver.resolve('s', id)]);
  expect(one).toBe(other);
  // The second call finds the first still running and doesn't open the file itself.
  expect(openFile).toHaveBeenCalledTimes(1);
  expect(history).toEqual(['opening', 'ready']);
  expect(one).toMatchObject({
    title: 'a.ipynb',
    metadata: { notebookId: fileId, notebookPath: '/real/w/a.ipynb', notebookOpenState: 'ready' },
  });
});

test('a file that cannot be opened says so in its pane, and to the agent', async () => {
  await expect(call('open_file', { path: '/w/missing.ipynb' })).rejects.toThrow('Notebook file not found');
  expect(panes[0]?.metadata).toMatchObject({
    notebookOpenState: 'error',
    notebookOpenError: 'Notebook file not found: /w/missing.ipynb',
  });
});

test('the agent opens notebooks, finds them again, and sees those that are ready', async () => {
  expect(await call('open')).toEqual({ workSessionId: 's', notebook_id: newId, title: 'Notebook' });
  const opened = { workSessionId: 's', notebook_id: fileId, title: 'a.ipynb', path: '/real/w/a.ipynb' };
  expect(await call('open_file', { path: '/w/a.ipynb' })).toEqual(opened);
  // The pane from the call before now has this path and an id, so it is found again and its file
  // isn't opened a second time.
  expect(await call('open_file', { path: '/real/w/a.ipynb' })).toEqual(opened);
  expect(panes).toHaveLength(2);
  // Still opening, it has no id and is missing from the list.
  add({ metadata: { notebookOpenState: 'opening' } });
  expect(await call('list_open')).toEqual({
    workSessionId: 's',
    notebooks: [
      { notebook_id: newId, title: 'Notebook', active: true },
      { notebook_id: fileId, title: 'a.ipynb', active: false },
    ],
  });
});

// The three are refused at different steps: the call without a session first of all, the relative
// path before any pane is opened, and the CSV file after its pane has been.
test.each([
  ['a relative path', { path: 'a.ipynb' }, 's', 'Notebook paths must be absolute.'],
  ['another file', { path: '/w/a.csv' }, 's', "Notebook files can't be opened in a pane here."],
  ['no session', { path: '/w/a.ipynb' }, null, 'require an originating Vorn chat session'],
])('the agent cannot open %s', async (_, input, session, sentence) => {
  await expect(call('open_file', input, session)).rejects.toThrow(sentence);
});
