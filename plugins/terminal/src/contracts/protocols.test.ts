/*
 * Pins the limits of the terminal's message schemas, including the protocol version. Each row
 * names a rule, a value just inside it and the fields that push it over, so a loosened or
 * tightened bound fails here.
 */
import { expect, test } from 'vitest';
import { TerminalPageMessage } from './frameProtocol';
import { TerminalConnectArgs, TerminalRequest } from './sessionProtocol';
import { terminalsObject } from './terminals';

/**
 * A complete valid connection, from which the rows change one field at a time. The version is
 * written out as 4, so raising the constant means changing this test too.
 */
const connection = {
  protocolVersion: 4,
  sessionId: 's',
  terminalId: 't',
  cols: 120,
  rows: 30,
  initialLabel: 'Terminal 1',
};
const input = { type: 'input', requestId: 'r', data: 'ls\r' };
const address = { workSessionId: 's', terminalId: 't' };
const { read } = terminalsObject.methods;

test.each([
  ['the same version', TerminalConnectArgs, connection, { protocolVersion: 3 }],
  ['2 to 1000 columns', TerminalConnectArgs, { ...connection, cols: 1000 }, { cols: 1001 }],
  ['at least 2 columns', TerminalConnectArgs, { ...connection, cols: 2 }, { cols: 1 }],
  ['1 to 500 rows', TerminalConnectArgs, { ...connection, rows: 500 }, { rows: 501 }],
  ['a session', TerminalConnectArgs, connection, { sessionId: '' }],
  [
    'a label of 128 characters',
    TerminalConnectArgs,
    { ...connection, initialLabel: 'x'.repeat(128) },
    { initialLabel: 'x'.repeat(129) },
  ],
  ['some input', TerminalRequest, input, { data: '' }],
  ['65,536 characters at once', TerminalRequest, { ...input, data: 'x'.repeat(65_536) }, { data: 'x'.repeat(65_537) }],
  ['2000 lines', read.input, { ...address, lines: 2000 }, { lines: 2001 }],
  [
    'a page of this version',
    TerminalPageMessage,
    { type: 'terminal:ready', protocolVersion: 4 },
    { protocolVersion: 5 },
  ],
])('takes %s, and nothing beyond', (_, schema, accepted, beyond) => {
  expect(schema.safeParse(accepted).success).toBe(true);
  // The fields beyond the limit replace those just accepted, so 1000 columns pass and 1001 fail
  // with all else equal.
  expect(schema.safeParse({ ...accepted, ...beyond }).success).toBe(false);
});
