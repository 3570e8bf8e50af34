/*
 * Drives a `NotebookClient` over a hand-made channel, with no daemon: `send` drops what the client
 * says, and `tell` plays the daemon's side. The client is first synced and given two runs and an
 * open request, then cut off, and its state is checked.
 */
import { expect, test } from 'vitest';
import { Doc, encodeStateVector } from 'yjs';
import { encodeFrame } from './frames';
import type { DaemonMessage } from './messages';
import { NotebookClient } from './NotebookClient';

test('without a runtime nothing seems to run or to be saved, and nobody waits for an answer', async () => {
  let hear: (frame: Uint8Array) => void = () => {};
  const client = new NotebookClient({
    send: () => {},
    onFrame: (listener) => {
      hear = listener;
      return () => {};
    },
  });
  const tell = (message: DaemonMessage) => hear(encodeFrame(message));
  // The copy watches its document only after this answer; without it the added cell below would
  // leave `unsaved` false.
  hear(encodeFrame({ type: 'sync', lineage: 'one' } satisfies DaemonMessage, encodeStateVector(new Doc())));
  tell({ type: 'run', cell: 'first', run: { status: 'done', duration: 12 } });
  tell({ type: 'run', cell: 'second', run: { status: 'running', startedAt: 1 } });
  const begunBefore = client.request('save', {});

  client.disconnected();
  // Only `first` stays, because `second` was still running and nobody can tell how it goes on.
  expect(client.state.runs).toEqual({ first: { status: 'done', duration: 12 } });
  await expect(begunBefore).rejects.toThrow('not available');
  await expect(client.request('save', {})).rejects.toThrow('not available');
  expect(client.state.unsaved).toBe(false);
  client.notebook.addCell({ cell_type: 'code', source: 'words' });
  expect(client.state.unsaved).toBe(true);
});
