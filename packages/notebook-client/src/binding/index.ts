import type { DaemonInfo, OpenNotebookInfo } from '../socket/greetings';
import { ask } from './greet';

export { createHostServer, type HostMessagePort, type HostRequestHandler, type HostServer } from './createHostServer';
export { openNotebook, type NotebookSession, type RuntimeStateStream } from './openNotebook';
export { openNotebookById, openNotebookFile, type BindingRelay, type OpenByIdOptions, type PeerOptions } from './relay';
// Whoever prepares a folder must look where the daemon looks.
export { exists, projectFolders } from '../projectFolders';
export { openTelemetryRegistration, type TelemetryRegistration } from './openTelemetryRegistration';
export type { DaemonInfo, OpenNotebookInfo, RelayInfo } from '../socket/greetings';

/** What the daemon on this endpoint says of itself, or undefined when none answers. */
export const queryDaemonInfo = ({ socketPath }: { socketPath: string }): Promise<DaemonInfo | undefined> =>
  ask(socketPath, 'info').catch(() => undefined);

/** The notebooks that the daemon holds now: with a page, with cells that run, or with a Python that rests. */
export const listNotebooks = ({ socketPath }: { socketPath: string }): Promise<OpenNotebookInfo[]> =>
  ask(socketPath, 'list');
