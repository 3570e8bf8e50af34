/*
 * Starts a main kernel with the work-sessions, terminal and notebook plugins on memory storage,
 * and checks that what runs in a session protects it from the cleanup. Three sessions are stored
 * beforehand. A terminal is opened for one through the in-memory transport, and a socket server
 * answers for the notebook of another. The tests share this one kernel, so `beforeAll` has to
 * bring both into being first, and the second test really deletes a session from the shared state.
 */
import { mkdtempSync, rmSync } from 'node:fs';
import { createServer } from 'node:net';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { buildRegistrations, createInMemoryTransport, definePlugin } from '@vorn/kernel';
import { createMainKernel } from '@vorn/kernel/main';
import { memoryStorage, testHost } from '@vorn/kernel/testing';
import { encodeFrame } from '@vorn/notebook-client/protocol';
import { FramedSocket } from '@vorn/notebook-client/socket';
import { chatsObject, corePlugin, type ToolRunContext, toolPoint } from '@vorn/plugin-core/contracts';
import { NOTEBOOK_ENV_VARS, NOTEBOOK_PANE_KIND, notebookPlugin } from '@vorn/plugin-notebook/contracts';
import { createNotebookMainPlugin } from '@vorn/plugin-notebook/main';
import {
  TERMINAL_PANE_KIND,
  TERMINAL_PROTOCOL_VERSION,
  type TerminalConnectArgs,
  terminalPlugin,
} from '@vorn/plugin-terminal/contracts';
import { createTerminalMainPlugin } from '@vorn/plugin-terminal/main';
import {
  EMPTY_SESSION_PANES,
  INACTIVE_CLEANUP_RULE,
  SESSION_CLEANUP_FLAG,
  sessionCleanupObject,
  workSessionsObject,
  workSessionsPlugin,
} from '@vorn/plugin-work-sessions/contracts';
import { createWorkSessionsMainPlugin } from '@vorn/plugin-work-sessions/main';
import { afterAll, beforeAll, expect, test, vi } from 'vitest';
import { session } from '../../../../plugins/work-sessions/src/testing/sessionFixtures';

/**
 * Stands both in the stored pane and in the runtime's answer, which is how the busy notebook is
 * matched to its session.
 */
const NOTEBOOK_ID = '0b0e7a52-5c6f-4d61-9a53-0f7a1c2d3e4f';

/**
 * The panes of a session that shows one thing. The pane's id is the id of the terminal or notebook
 * in it.
 */
const showing = (kind: string, id: string) => ({
  ...EMPTY_SESSION_PANES,
  panes: [{ id, kind, title: id, metadata: {}, ordinal: 1 }],
});

/**
 * Holds the plugins' files and the runtime's socket, and is removed after the tests.
 */
const folder = mkdtempSync(join(tmpdir(), 'vorn-in-use-'));
/** Of three sessions that nobody has used for years, one has a terminal and one a notebook. */
const storage = memoryStorage({
  'work-sessions': { workSessions: ['terminal', 'notebook', 'unused'].map((id) => session(id)) },
  panes: {
    byWorkSession: { terminal: showing(TERMINAL_PANE_KIND, 't'), notebook: showing(NOTEBOOK_PANE_KIND, NOTEBOOK_ID) },
  },
});
/**
 * The kernel gets the main end; `connectRenderer` below plays a window.
 */
const transport = createInMemoryTransport();
const kernel = createMainKernel({
  registrations: buildRegistrations(
    {
      'vorn.core': definePlugin({
        // In place of the core plugin's own code there is just an empty, ready chat state. Its
        // methods are an empty object, so a call to one of them would fail.
        register: ({ domainObjects }) =>
          void domainObjects.provide(chatsObject, () => ({
            initialState: { ready: true, chats: {}, declinedSignInTools: [] },
            methods: {} as never,
          })),
      }),
      'vorn.work-sessions': createWorkSessionsMainPlugin(),
      'vorn.terminal': createTerminalMainPlugin(),
      'vorn.notebook': createNotebookMainPlugin(),
    },
    [corePlugin, workSessionsPlugin, terminalPlugin, notebookPlugin],
  ),
  // Assets resolve into the temporary folder, too, so the plugins find no real ones there.
  hostServices: () =>
    ({ storage: { ...storage, dir: folder }, assets: { resolve: (path: string) => join(folder, path) } }) as never,
  transport: transport.main,
  host: { ...testHost, flagOverrides: { [SESSION_CLEANUP_FLAG]: true } },
});

/** Stands in for the notebooks' runtime, and says that cells run. */
const runtime = createServer((socket) => {
  // Goes out as soon as a connection opens, without reading what was asked.
  const result = [{ notebookId: NOTEBOOK_ID, path: null, unsaved: false, busy: true }];
  new FramedSocket(socket).send(encodeFrame({ type: 'answer', result }));
});

// The socket's path and the server come before the kernel's start, so that the notebook plugin
// finds them when it looks.
beforeAll(async () => {
  vi.stubEnv(NOTEBOOK_ENV_VARS.socketPath, join(folder, 'runtime'));
  runtime.listen(join(folder, 'runtime'));
  await kernel.start();
  await kernel.windowShown();
  const { port1, port2 } = new MessageChannel();
  const terminal: TerminalConnectArgs = {
    protocolVersion: TERMINAL_PROTOCOL_VERSION,
    sessionId: 'terminal',
    terminalId: 't',
    cols: 80,
    rows: 24,
    initialLabel: 'Terminal 1',
  };
  transport.connectRenderer('w').openPort('vorn.terminal/session', terminal, port2);
  // Opening the port is not enough: the tests need a terminal that has reported `running`.
  await new Promise<void>((resolve) => {
    port1.onmessage = ({ data }) => (data as { status?: string }).status === 'running' && resolve();
  });
  // Both run on where no window shows them.
  port1.close();
});
afterAll(async () => {
  // The kernel goes first, while the socket and the folder that its plugins use are still there.
  await kernel.stop();
  runtime.close();
  // Removal is tried again if files are still busy or the folder is filled while it is being
  // emptied.
  rmSync(folder, { recursive: true, force: true, maxRetries: 5 });
});

test('the agent finds the terminals of its session', async () => {
  // The tool is looked up among the extensions, as no window or agent takes part here.
  const list = kernel.extensions.list(toolPoint).find(({ key }) => key === 'vorn.terminal/list')!.implementation!;
  expect(await list.run({}, { workSessionId: 'terminal' } as ToolRunContext)).toMatchObject({
    terminals: [{ terminalId: 't', status: 'running' }],
  });
});

test('a session in which a terminal or a notebook runs is not cleaned up', async () => {
  // Of three sessions two are in use, so the preview has to come to 3 - 2 = 1.
  const { domainObjects } = kernel.kernelSdk;
  const cleanup = domainObjects.get(sessionCleanupObject)!.methods;
  const sessions = domainObjects.get(workSessionsObject)!;
  const deletion = { actions: { [INACTIVE_CLEANUP_RULE]: 'delete' as const } };
  // The runtime is asked a moment after the start.
  await vi.waitFor(async () => expect(await cleanup.preview(deletion)).toEqual({ deleteCount: 1 }));
  // The preview changed nothing; with this the rule is in force and the deletion follows by itself
  // a little later.
  await cleanup.update(deletion);
  const left = () => sessions.getState().workSessions.map(({ id }) => id);
  await vi.waitFor(() => expect(left()).not.toContain('unused'));
  // Checked once the unused session is gone, so that the cleanup has demonstrably run.
  expect(left()).toEqual(['terminal', 'notebook']);
});
