import { defineDomainObject, defineMethod, noValue } from '@vorn/kernel';
import { z } from 'zod';

const Text = z.string().min(1);
/** The runtime's own, so the digits need not follow any version of the standard. */
const NotebookId = z.guid();
const FilePath = z.string().min(1).max(32_768);

export const RuntimedDaemonInfo = z.object({
  version: z.string(),
  socketPath: z.string(),
  isDevMode: z.boolean(),
  blobPort: z.int().positive().nullable(),
});
export type RuntimedDaemonInfo = z.infer<typeof RuntimedDaemonInfo>;

export const RuntimedProcessStatus = z.object({
  /** `external`: a daemon that ran already is used. `bundled`: the app started its own. */
  status: z.enum(['idle', 'probing', 'external', 'starting', 'bundled', 'restarting', 'failed', 'stopped']),
  pid: z.int().min(0).optional(),
  attempt: z.int().positive().optional(),
  reason: z.string().optional(),
});
export type RuntimedProcessStatus = z.infer<typeof RuntimedProcessStatus>;

export const NotebookRuntimeStatus = z.object({
  availability: z.object({ status: z.enum(['available', 'unavailable']), reason: z.string().optional() }),
  process: RuntimedProcessStatus,
  daemon: RuntimedDaemonInfo.nullable(),
});
export type NotebookRuntimeStatus = z.infer<typeof NotebookRuntimeStatus>;

export const NotebookSaveResult = z.object({
  outcome: z.enum(['saved', 'cancelled', 'failed']),
  reason: z.string().optional(),
  /** The file has changed on disk, and the notebook asks which version stays. */
  conflict: z.boolean().optional(),
});
export type NotebookSaveResult = z.infer<typeof NotebookSaveResult>;

export const NotebookSettings = z.object({
  autoCreateEnvironmentFile: z.boolean(),
  trustNewNotebooks: z.boolean(),
});
export type NotebookSettings = z.infer<typeof NotebookSettings>;

export const DEFAULT_NOTEBOOK_SETTINGS: NotebookSettings = {
  autoCreateEnvironmentFile: true,
  trustNewNotebooks: false,
};

export const NotebookEnvironmentOutcome = z.discriminatedUnion('outcome', [
  /** The path is that of the environment file, or of the uv project that takes its place. */
  z.object({ outcome: z.enum(['existing', 'created', 'uv']), path: Text }),
  z.object({ outcome: z.literal('skipped') }),
  z.object({ outcome: z.literal('failed'), reason: z.string() }),
]);
export type NotebookEnvironmentOutcome = z.infer<typeof NotebookEnvironmentOutcome>;

export const NotebookHostConnection = z.object({
  notebookId: NotebookId,
  workSessionId: z.string().min(1).max(512),
  title: z.string().min(1).max(512),
  workingDirectory: FilePath.optional(),
  notebookPath: FilePath.optional(),
});
export type NotebookHostConnection = z.infer<typeof NotebookHostConnection>;

export const notebooksObject = defineDomainObject({
  id: 'vorn.notebook/notebooks',
  home: 'main',
  description: 'The notebook runtime and the notebooks Notebook panes show: status, saving, settings.',
  state: z.object({
    settings: NotebookSettings,
    /** Holds the ids of the notebooks with unsaved changes, and no others. */
    dirty: z.record(z.string(), z.literal(true)),
  }),
  methods: {
    status: defineMethod(noValue, NotebookRuntimeStatus),
    save: defineMethod(z.object({ notebookId: NotebookId }), NotebookSaveResult),
    /** Also of a notebook whose page is not there, after a restart. */
    hasUnsavedChanges: defineMethod(NotebookHostConnection.pick({ notebookId: true, notebookPath: true }), z.boolean()),
    /** Drops the unsaved changes, which the runtime would keep. */
    discard: defineMethod(z.object({ notebookId: NotebookId }), noValue),
    updateSettings: defineMethod(NotebookSettings.partial(), NotebookSettings),
    /** Makes sure that the notebook's folder has an environment file. */
    prepareEnvironment: defineMethod(
      z.object({ notebookId: NotebookId, workingDirectory: FilePath }),
      NotebookEnvironmentOutcome,
    ),
    /** Gives a Notebook pane its notebook. */
    resolvePane: defineMethod(z.object({ workSessionId: Text, paneId: Text }), noValue),
  },
});
