export { decodeFrame, encodeFrame } from './frames';
export { connectHost, type HostConnection, type HostMessage, type PageMessage } from './hostPort';
export { withPlainLineEnds } from './lineEnds';
export { FROM_OTHERS, joinUnsent, NotebookClient, type FrameChannel } from './NotebookClient';
export { NotebookRequestError } from './NotebookRequestError';
export type {
  CellRun,
  CopyMessage,
  DaemonMessage,
  DependencyStatus,
  Failure,
  Lifecycle,
  NotebookMethod,
  NotebookMethods,
  PythonInfo,
  RuntimeState,
} from './messages';
