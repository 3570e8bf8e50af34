/*
 * Wires the session manager to the panes, and both to pages, other plugins and the agent. Pages
 * connect through a port that leads to the manager, while exits and new labels come back through
 * callbacks that close or rename the pane. Closing a pane or deleting a work session leads to
 * `endTerminal`, which also deletes the history. The callbacks and methods share the `panes`
 * handle, which is undefined while the panes object is away; attaching and reading wait for the
 * history import first.
 */
import {
  type DomainObjectHandle,
  kernelDialogsObject,
  Listeners,
  messageOf,
  type PluginSdk,
  whenEnvironmentReady,
} from '@vorn/kernel';
import {
  type CleanupRule,
  panesObject,
  workSessionsObject,
  workspacesObject,
} from '@vorn/plugin-work-sessions/contracts';
import {
  TERMINAL_PANE_KIND,
  TERMINAL_SESSION_PORT,
  type TerminalAddress,
  TerminalConnectArgs,
  type TerminalReadResult,
  type TerminalUpdate,
  terminalsObject,
  terminalPlugin,
} from '../contracts';
import { isScreenReaderOn } from './isScreenReaderOn';
import { createTerminalCwdResolver } from './panes/resolveTerminalCwd';
import {
  findTerminalPane,
  isSameTerminal,
  keyOfPane,
  TerminalPaneMemory,
  terminalPanesOf,
} from './panes/terminalPanes';
import { registerTerminalTools } from './panes/terminalTools';
import type { TerminalKey } from './sessions/TerminalHistory';
import type { TerminalSessionManager, TerminalSessionManagerOptions } from './sessions/TerminalSessionManager';

/**
 * For callers of the domain object that name no number. The agent's tool has a default of its own,
 * which doesn't follow this one.
 */
const DEFAULT_LINES = 200;

export type CreateManager = (
  options: Pick<
    TerminalSessionManagerOptions,
    'resolveCwd' | 'environmentReady' | 'onSessionExited' | 'onLabelChanged' | 'onRunningChanged' | 'logger'
  >,
) => TerminalSessionManager;

/** Joins the terminals with the panes that show them, and answers pages, plugins and the agent. */
export function provideTerminals(
  sdk: PluginSdk,
  createManager: CreateManager,
  historyImported: Promise<void>,
): TerminalSessionManager {
  let panes: DomainObjectHandle<typeof panesObject> | undefined;
  const memory = new TerminalPaneMemory();
  const runningChanged = new Listeners((error) => sdk.logger.error('A listener of terminals failed.', error));

  // The callbacks use `terminals`, a constant that is assigned further down. They must not be
  // called while the manager is being created, or that access throws.
  const manager = createManager({
    resolveCwd: createTerminalCwdResolver(() => sdk.domainObjects.get(workspacesObject)),
    environmentReady: () => whenEnvironmentReady(sdk),
    logger: sdk.logger,
    onRunningChanged: () => runningChanged.notify(),
    onSessionExited(key, { exitCode, signal }) {
      // The pane is looked up before it is closed, since the event and the closing both need its
      // work session. Without a pane the key's own session id stands in.
      const shown = findTerminalPane(panes?.getState(), key);
      const workSessionId = shown?.workSessionId ?? key.sessionId;
      terminals.emit('exited', { workSessionId, terminalId: key.terminalId, exitCode, exitSignal: signal });
      // The closed pane ends the terminal in its turn.
      const closed = shown && panes?.methods.close({ workSessionId, paneId: shown.pane.id });
      // If closing the pane fails, no `closed` event can be counted on to end the terminal, so it
      // is ended here. The same goes for a terminal that no pane shows.
      if (closed) closed.catch(() => endTerminal(key));
      else endTerminal(key);
    },
    onLabelChanged(key, title) {
      const shown = findTerminalPane(panes?.getState(), key);
      // An unchanged title is not written again, which spares the panes a needless update.
      if (!panes || !shown || shown.pane.title === title) return;
      // The pane may be gone by now.
      panes.methods.update({ workSessionId: shown.workSessionId, paneId: shown.pane.id, title }).catch(() => {});
    },
  });

  /** Ends a terminal whose pane or session is gone, and forgets what it has shown. */
  function endTerminal(key: TerminalKey): void {
    // Callers don't wait for this, so a failure is logged here and doesn't become an unhandled
    // rejection.
    manager
      .close(key, { deleteHistory: true })
      .catch((error: unknown) => sdk.logger.warn('Could not close a terminal.', error));
  }

  const paneOf = (workSessionId: string, terminalId: string) =>
    terminalPanesOf(panes?.getState(), workSessionId).find(({ id }) => id === terminalId);

  /** The key of a terminal, also of one whose pane is gone. */
  function keyOf({ workSessionId, terminalId }: TerminalAddress): TerminalKey {
    const pane = paneOf(workSessionId, terminalId);
    // The fallback lets a caller still close a terminal, or ask for its program, after the pane
    // has left the state.
    return pane ? keyOfPane(workSessionId, pane) : { sessionId: workSessionId, terminalId };
  }

  async function mayClose(terminal: TerminalAddress): Promise<boolean> {
    const program = await manager.programInFront(keyOf(terminal));
    const dialogs = sdk.domainObjects.get(kernelDialogsObject);
    // With nothing in front there is nothing to lose, and without dialogs nobody can be asked:
    // both allow the closing.
    if (program === null || !dialogs) return true;
    const { response } = await dialogs.methods.message({
      type: 'warning',
      message: `End ${program}?`,
      detail: 'It is running in this terminal. Anything unsaved in it will be lost.',
      buttons: [`End ${program}`, 'Cancel'],
      defaultId: 1,
      cancelId: 1,
    });
    // Button 0 is the one that ends the program. The default and the cancel index both point to 1,
    // so dismissing the dialog keeps the terminal.
    return response === 0;
  }

  async function read(workSessionId: string, terminalId: string, lines: number): Promise<TerminalReadResult | null> {
    const pane = paneOf(workSessionId, terminalId);
    if (!pane) return null;
    // The manager could otherwise look for a history that hasn't been copied yet. The pane was
    // found before this wait, so its key holds even if the pane closes meanwhile.
    await historyImported;
    return manager.read(keyOfPane(workSessionId, pane), lines);
  }

  const terminals = sdk.domainObjects.provide(terminalsObject, () => ({
    initialState: {},
    methods: {
      list: ({ workSessionId }) =>
        terminalPanesOf(panes?.getState(), workSessionId).map((pane) => ({
          terminalId: pane.id,
          title: pane.title,
          running: manager.isRunning(keyOfPane(workSessionId, pane)),
        })),
      read: ({ workSessionId, terminalId, lines = DEFAULT_LINES }) => read(workSessionId, terminalId, lines),
      mayClose,
      programInFront: (terminal) => manager.programInFront(keyOf(terminal)),
      close: ({ deleteHistory, ...terminal }) => manager.close(keyOf(terminal), { deleteHistory }),
    },
  }));

  sdk.domainObjects.track(panesObject, {
    added(handle) {
      panes = handle;
      // The present state is taken in first, because the subscription is there for later changes.
      memory.remember(handle.getState());
      handle.subscribe((state) => memory.remember(state));
      handle.on('closed', ({ workSessionId, pane }) => {
        // Panes of other kinds are closed through the same event and have no terminal to end.
        if (pane.kind !== TERMINAL_PANE_KIND) return;
        memory.forget(workSessionId, pane.id);
        endTerminal(keyOfPane(workSessionId, pane));
      });
    },
    // From here on the lists of terminals are empty, but `memory` keeps its keys, so a deleted
    // work session can still end its terminals.
    removed: () => (panes = undefined),
  });
  sdk.domainObjects.track(workSessionsObject, {
    added(handle) {
      handle.on('deleted', ({ workSession: { id } }) => {
        const shown = terminalPanesOf(panes?.getState(), id).map((pane) => keyOfPane(id, pane));
        const remembered = memory.takeWorkSession(id);
        // Joins both sources without ending a terminal twice: with a and b remembered and b and c
        // shown, the keys are a, b and c.
        const keys = [...remembered, ...shown.filter((key) => !remembered.some((other) => isSameTerminal(key, other)))];
        for (const key of keys) endTerminal(key);
      });
    },
  });

  registerTerminalTools(sdk, {
    panes: () => panes,
    list: (workSessionId) => terminalPanesOf(panes?.getState(), workSessionId),
    read,
  });

  sdk.ports.handle(TERMINAL_SESSION_PORT, (port, payload) => {
    // The message goes out before the port is closed, so the page can still learn the reason.
    const refuse = (message: string) => {
      port.postMessage({ type: 'error', message } satisfies TerminalUpdate);
      port.close();
    };
    const args = TerminalConnectArgs.safeParse(payload);
    if (!args.success) {
      sdk.logger.warn('Refused a terminal connection with invalid arguments.');
      refuse('Invalid terminal connection.');
      return;
    }
    // A failed copy has been caught and logged by the import itself, so it doesn't keep a terminal
    // from opening. An error in attaching reaches the page through `refuse`.
    historyImported
      .then(() => manager.attach(port, args.data))
      .then(async () => {
        // Asked only after attaching, so the terminal needn't wait for the desktop's answer. A
        // failed query counts as no.
        if (await isScreenReaderOn()) port.postMessage({ type: 'screen-reader' } satisfies TerminalUpdate);
      })
      .catch((error: unknown) => refuse(messageOf(error, 'Could not open the terminal.')));
  });

  sdk.extensions.implement(terminalPlugin.quits['running-programs'], async () => {
    // With vim, node and htop in front, the question begins "Running in terminals: vim and 2
    // more." With none, quitting proceeds unasked.
    const [program, ...others] = await manager.programsInFront();
    if (program === undefined) return 'proceed';
    const more = others.length > 0 ? ` and ${others.length} more` : '';
    return { ask: `Running in terminals: ${program}${more}. Anything unsaved there will be lost.` };
  });

  /** A server may run in a terminal that no window shows: its folder stays. */
  const keepWhileRunning: CleanupRule = {
    // One running shell among the session's panes is enough to keep it. Null gives no verdict,
    // which is also the result while the panes are away.
    evaluate: ({ workSession: { id } }) =>
      terminalPanesOf(panes?.getState(), id).some((pane) => manager.isRunning(keyOfPane(id, pane)))
        ? { verdict: 'keep' }
        : null,
    // Fed by the manager's `onRunningChanged`, so those who follow the rule hear when its answer
    // may have changed.
    subscribe: (listener) => runningChanged.add(listener),
  };
  sdk.extensions.implement(terminalPlugin.sessionCleanupRules['running-terminal'], keepWhileRunning);

  return manager;
}
