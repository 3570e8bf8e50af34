import type { DaemonInfo, OpenNotebookInfo } from '../socket/greetings';
import { ask } from './greet';

export { createHostServer, type HostMessagePort, type HostRequestHandler, type HostServer } from './createHostServer';
export { openNotebook, type NotebookSession, type RuntimeStateStream } from './openNotebook';
export { openNotebookById, openNotebookFile, type BindingRelay, type OpenByIdOptions, type PeerOptions } from './relay';
// Whoever prepares a folder must look where the daemon looks.
export { exists, projectFolders } from '../projectFolders';
export { writeProblemOf } from '../writeProblem';
export { openTelemetryRegistration, type TelemetryRegistration } from './openTelemetryRegistration';
export type { DaemonInfo, OpenNotebookInfo, RelayInfo } from '../socket/greetings';

/**
 * What the daemon on this endpoint says of itself, or undefined when none answers. One of another `release` that nobody
 * uses any more ends instead.
 */
export const queryDaemonInfo = ({
  socketPath,
  release,
}: {
  socketPath: string;
  release?: string | undefined;
}): Promise<DaemonInfo | undefined> =>
  ask<'info'>(socketPath, { type: 'info', ...(release && { release }) }).catch(() => undefined);

/** The notebooks that the daemon holds now: with a page, with cells that run, or with a Python that rests. */
export const listNotebooks = ({ socketPath }: { socketPath: string }): Promise<OpenNotebookInfo[]> =>
  ask<'list'>(socketPath, { type: 'list' });

/** Ends a daemon whose program was killed, with all that runs in it. Any other one goes on. */
export const endLeftDaemon = ({ socketPath }: { socketPath: string }): Promise<null> =>
  ask<'end'>(socketPath, { type: 'end' });
