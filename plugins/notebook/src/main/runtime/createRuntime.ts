/*
 * Wires the parts of the notebook plugin to one another: the host with its daemon manager, the
 * preparer with settings and state, and the check for suspicious package names. The endpoint is
 * worked out once here and shared with the hosts.
 */
import { hostServicesOf, type PluginSdk } from '@vorn/kernel';
import { WorkspaceEnvironmentPreparer } from '../environment/WorkspaceEnvironmentPreparer';
import { NotebookHostService } from '../host/NotebookHostService';
import type { NotebookParts } from '../provideNotebooks';
import { findTyposquat, findTyposquats } from '../trust/findTyposquat';
import { createDaemonManager } from './createDaemonManager';
import { runtimedSocketPath } from './runtimedSocketPath';

/** Joins the notebooks with the runtime that is packaged, or with the one that a person chose. */
export function createRuntime(sdk: PluginSdk): Omit<NotebookParts, 'originFolder'> {
  const socketPath = runtimedSocketPath();
  return {
    socketPath,
    // Each call makes a manager of its own. The keys after the spread win over equal names in
    // `options`.
    createHost: (options) =>
      new NotebookHostService({
        ...options,
        socketPath,
        checkTyposquats: findTyposquats,
        manager: createDaemonManager({
          resources: hostServicesOf(sdk).assets.resolve('resources/runtimed'),
          logger: sdk.logger,
        }),
      }),
    createPreparer: ({ settings, state }) =>
      new WorkspaceEnvironmentPreparer({
        // Read at the moment of asking, so a setting changed later counts without a new preparer.
        mayCreateFile: () => settings.get().autoCreateEnvironmentFile,
        isPrepared: (notebookId) => state.has('preparedNotebookIds', notebookId),
        markPrepared: (notebookId) => state.mark('preparedNotebookIds', notebookId),
      }),
    isSuspicious: (spec) => findTyposquat(spec) !== undefined,
  };
}
