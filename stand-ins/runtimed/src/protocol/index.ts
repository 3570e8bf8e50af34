export { decodeFrame, encodeFrame } from './frames';
export { connectHost, type HostConnection, type HostMessage, type PageMessage, type PagePort } from './hostPort';
export { NotebookClient, NotebookRequestError, type FrameChannel } from './NotebookClient';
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
