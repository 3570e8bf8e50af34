import { createMessageConnection, StreamMessageReader, StreamMessageWriter } from 'vscode-jsonrpc/node';
import { nameProcess } from '@vorn/kernel/process';
import { serveBridge } from './serveBridge';

// Standard output belongs to the connection.
console.log = console.error;

nameProcess('vorn-conda');

const connection = createMessageConnection(
  new StreamMessageReader(process.stdin),
  new StreamMessageWriter(process.stdout),
);
// The program that asks may end without a word.
connection.onClose(() => process.exit(0));
serveBridge(connection);
