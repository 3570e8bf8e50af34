/*
 * Translates between panes and the terminals they show. Keys are computed from a pane and its work
 * session, and a terminal's pane is found by computing the keys of the panes until one matches.
 * `TerminalPaneMemory` holds on to keys that the state of the panes may have dropped.
 */
import { type Pane, type panesObject } from '@vorn/plugin-work-sessions/contracts';
import type { StateOf } from '@vorn/kernel';
import { TERMINAL_PANE_KIND, terminalSessionId } from '../../contracts';
import type { TerminalKey } from '../sessions/TerminalHistory';

export type PanesState = StateOf<typeof panesObject>;

/**
 * An undefined state, or a work session without panes, gives an empty list, so callers needn't
 * check for either.
 */
export function terminalPanesOf(state: PanesState | undefined, workSessionId: string): Pane[] {
  const panes = state?.byWorkSession[workSessionId]?.panes ?? [];
  return panes.filter(({ kind }) => kind === TERMINAL_PANE_KIND);
}

export const keyOfPane = (workSessionId: string, pane: Pane): TerminalKey => ({
  sessionId: terminalSessionId(pane, workSessionId),
  terminalId: pane.id,
});

/**
 * Keys are built anew at each call, so `===` on two of them would be false even for one terminal.
 */
export const isSameTerminal = (one: TerminalKey, other: TerminalKey) =>
  one.sessionId === other.sessionId && one.terminalId === other.terminalId;

/** The pane that shows a terminal, and its work session. */
export function findTerminalPane(
  state: PanesState | undefined,
  key: TerminalKey,
): { workSessionId: string; pane: Pane } | undefined {
  for (const workSessionId of Object.keys(state?.byWorkSession ?? {})) {
    const pane = terminalPanesOf(state, workSessionId).find((candidate) =>
      isSameTerminal(keyOfPane(workSessionId, candidate), key),
    );
    if (pane) return { workSessionId, pane };
  }
  return undefined;
}

/** Which terminals each work session had. When a session is deleted, its panes may be gone already. */
export class TerminalPaneMemory {
  readonly #keys = new Map<string, Map<string, TerminalKey>>();

  /**
   * Only adds or replaces. A pane missing from the new state stays remembered until `forget` or
   * `takeWorkSession` drops it, which is what makes the memory useful after a deletion.
   */
  remember(state: PanesState): void {
    for (const workSessionId of Object.keys(state.byWorkSession)) {
      for (const pane of terminalPanesOf(state, workSessionId)) {
        const keys = this.#keys.get(workSessionId) ?? new Map<string, TerminalKey>();
        this.#keys.set(workSessionId, keys.set(pane.id, keyOfPane(workSessionId, pane)));
      }
    }
  }

  forget(workSessionId: string, paneId: string): void {
    this.#keys.get(workSessionId)?.delete(paneId);
  }

  /**
   * Hands the keys over and drops them, so asking again for the same session gives an empty list.
   */
  takeWorkSession(workSessionId: string): TerminalKey[] {
    const keys = [...(this.#keys.get(workSessionId)?.values() ?? [])];
    this.#keys.delete(workSessionId);
    return keys;
  }
}
