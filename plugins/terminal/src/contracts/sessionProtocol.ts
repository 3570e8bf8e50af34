// The messages on the port between the terminal page and the main process, which owns the shell.

import { z } from 'zod';
import { versionField } from './protocolVersion';
import { exitFields, TerminalId, TerminalLabel, TerminalStatus } from './terminals';

/** The name of the port. */
export const TERMINAL_SESSION_PORT = 'session';

const sizeFields = { cols: z.int().min(2).max(1000), rows: z.int().min(1).max(500) };

/** What the pane opens the port with. */
export const TerminalConnectArgs = z.object({
  ...versionField,
  sessionId: TerminalId,
  terminalId: TerminalId,
  /** The folder in which a new shell starts. */
  cwd: z.string().min(1).max(32_768).optional(),
  ...sizeFields,
  /** The tab's name until a process gives it one. */
  initialLabel: TerminalLabel,
});
export type TerminalConnectArgs = z.infer<typeof TerminalConnectArgs>;

const RequestId = z.string().min(1).max(128);

/** From the page. Each message with a request id is answered by an `ack`. */
export const TerminalRequest = z.discriminatedUnion('type', [
  z.object({ type: z.literal('input'), requestId: RequestId, data: z.string().min(1).max(65_536) }),
  z.object({ type: z.literal('resize'), ...sizeFields }),
  z.object({ type: z.literal('clear'), requestId: RequestId }),
  z.object({ type: z.literal('restart'), requestId: RequestId }),
  /** How many characters of output the page has drawn since the last such message: a shell that is too fast waits. */
  z.object({ type: z.literal('drawn'), count: z.int().min(1) }),
]);
export type TerminalRequest = z.infer<typeof TerminalRequest>;

const Count = z.int().min(0);

/** From the main process. The snapshot comes first on every port. */
export const TerminalUpdate = z.discriminatedUnion('type', [
  z.object({
    type: z.literal('snapshot'),
    status: TerminalStatus,
    cwd: z.string().min(1),
    history: z.string(),
    acceptedInputCount: Count,
    ...exitFields,
    label: TerminalLabel,
  }),
  z.object({ type: z.literal('output'), data: z.string() }),
  z.object({ type: z.literal('cleared') }),
  /** Somebody has the screen read out: a terminal is only a picture without more. */
  z.object({ type: z.literal('screen-reader') }),
  /** How many inputs the terminal has taken in all. */
  z.object({ type: z.literal('input-accepted'), count: Count }),
  z.object({ type: z.literal('label'), label: TerminalLabel }),
  z.object({
    type: z.literal('status'),
    status: TerminalStatus,
    exitCode: exitFields.exitCode.optional(),
    exitSignal: exitFields.exitSignal.optional(),
  }),
  z.object({ type: z.literal('ack'), requestId: RequestId, ok: z.boolean(), error: z.string().optional() }),
  z.object({ type: z.literal('error'), message: z.string().min(1) }),
]);
export type TerminalUpdate = z.infer<typeof TerminalUpdate>;
