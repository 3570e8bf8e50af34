/** The feature flag under which the notebook runtime may send telemetry of its own. */
export const NOTEBOOK_TELEMETRY_FLAG = 'notebook-host-telemetry';

/** The service that runs the notebook runtime, and its key. */
export const RUNTIME_SERVICE = 'runtimed' as const;
export const RUNTIME_SERVICE_KEY = 'vorn.notebook/runtimed';

/** The contribution that tells the agent server of the notebook runtime. */
export const RUNTIME_SERVER_ENV = 'runtimed' as const;

/** What the agent's notebook tools find the runtime by. */
export const NOTEBOOK_ENV_VARS = {
  /** The path of the runtime's binding for Node.js. */
  runtimedNodePath: 'NTERACT_RUNTIMED_NODE_PATH',
  socketPath: 'RUNTIMED_SOCKET_PATH',
} as const;

/** The embedded host that serves the notebook page. */
export const NOTEBOOK_EMBEDDED_HOST = 'notebook';

/** The port that connects a Notebook pane with its notebook; it is opened with a `NotebookHostConnection`. */
export const NOTEBOOK_HOST_PORT = 'host';
