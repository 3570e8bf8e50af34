import type { FrameChannel } from '../protocol';
import type { NotebookTarget, RelayInfo } from '../socket/greetings';
import { greet } from './greet';

export interface PeerOptions {
  socketPath: string;
  /** Who opens the notebook, for the daemon's log. */
  peerLabel: string;
  description?: string;
}

export interface OpenByIdOptions extends PeerOptions {
  notebookId: string;
  ephemeral: false;
  packageManager: 'conda';
  /** Where a new notebook's code runs. */
  workingDir?: string;
}

/** A connection to one notebook in the daemon. */
export interface BindingRelay extends FrameChannel {
  readonly info: RelayInfo;
  onClose(listener: () => void): () => void;
  close(): void;
}

/** Fails with a sentence that can be shown when the file is no notebook. */
export const openNotebookFile = (path: string, options: PeerOptions) => openRelay(options, { path });

/** Makes the notebook when the daemon does not know it. */
export const openNotebookById = ({ notebookId, workingDir, ...options }: OpenByIdOptions) =>
  openRelay(options, { notebookId, workingDir, mayCreate: true });

/** Fails when the daemon does not know the notebook. */
export const openKnownNotebook = (notebookId: string, options: PeerOptions) => openRelay(options, { notebookId });

async function openRelay(
  { socketPath, peerLabel, description }: PeerOptions,
  target: NotebookTarget,
): Promise<BindingRelay> {
  const { answer: info, socket } = await greet(socketPath, { type: 'open', peerLabel, description, ...target });
  const listeners = new Set<(frame: Uint8Array) => void>();
  const deliver = (frame: Uint8Array) => {
    for (const listener of listeners) listener(frame);
  };
  return {
    info,
    send: (frame) => socket.send(frame),
    onFrame: (listener) => {
      listeners.add(listener);
      socket.listen(deliver);
      return () => {
        listeners.delete(listener);
        if (listeners.size === 0) socket.listen(undefined);
      };
    },
    onClose: (listener) => socket.onClose(listener),
    close: () => socket.close(),
  };
}
