import { defineDomainObject, defineMethod, emptyRecord, noValue } from '@vorn/kernel';
import type { Pane } from '@vorn/plugin-work-sessions/contracts';
import { z } from 'zod';

export const TERMINAL_PANE_KIND = 'vorn.terminal/terminal';
export const TERMINAL_FOCUSED_CONTEXT_KEY = 'vorn.terminal/terminalFocused';
export const TERMINAL_READ_MAX_LINES = 2000;

/** Names a terminal's session, a terminal or the work session that holds it. */
export const TerminalId = z.string().min(1).max(512);

/** The name of a terminal's tab. */
export const TerminalLabel = z.string().min(1).max(128);

export const TerminalStatus = z.enum(['starting', 'running', 'exited', 'error', 'closed']);
export type TerminalStatus = z.infer<typeof TerminalStatus>;

/** A terminal's id is its pane's. */
export const TerminalAddress = z.object({ workSessionId: TerminalId, terminalId: TerminalId });
export type TerminalAddress = z.infer<typeof TerminalAddress>;

/** How a shell ended: by itself with a code, or by a signal. */
export const exitFields = { exitCode: z.int().nullable(), exitSignal: z.int().nullable() };

export const TerminalListEntry = z.object({ terminalId: z.string(), title: z.string(), running: z.boolean() });
export type TerminalListEntry = z.infer<typeof TerminalListEntry>;

export const TerminalExit = TerminalAddress.extend(exitFields);
export type TerminalExit = z.infer<typeof TerminalExit>;

export const TerminalReadResult = z.object({
  status: TerminalStatus,
  label: TerminalLabel.nullable(),
  cwd: z.string().nullable(),
  ...exitFields,
  /** The terminal's last lines as plain text. */
  text: z.string(),
  lineCount: z.int().min(0),
  /** Earlier lines were left out. */
  truncated: z.boolean(),
});
export type TerminalReadResult = z.infer<typeof TerminalReadResult>;

export const terminalsObject = defineDomainObject({
  id: 'vorn.terminal/terminals',
  home: 'main',
  description: 'The terminals in each work session: list, read and close them.',
  state: emptyRecord,
  methods: {
    list: defineMethod(z.object({ workSessionId: TerminalId }), z.array(TerminalListEntry)),
    /** Null when the work session has no such terminal and no history of one. */
    read: defineMethod(
      TerminalAddress.extend({ lines: z.int().min(0).max(TERMINAL_READ_MAX_LINES).optional() }),
      TerminalReadResult.nullable(),
    ),
    /** Asks the person where a program runs that would end with the terminal. */
    mayClose: defineMethod(TerminalAddress, z.boolean()),
    /** The program that has the terminal, and would end with it. */
    programInFront: defineMethod(TerminalAddress, z.string().nullable()),
    close: defineMethod(TerminalAddress.extend({ deleteHistory: z.boolean().default(false) }), noValue),
  },
  events: { exited: TerminalExit },
});

/** The id under which a terminal's shell and history are kept: a pane may bring one from another work session. */
export function terminalSessionId(pane: Pick<Pane, 'metadata'>, workSessionId: string): string {
  return pane.metadata.terminalSessionId || workSessionId;
}
