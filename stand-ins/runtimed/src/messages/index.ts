export {
  decodeFrame,
  encodeFrame,
  type CellTime,
  type DaemonMessage,
  type Frame,
  type NotebookAnswers,
  type NotebookCall,
  type NotebookCalls,
  type NotebookState,
  type PackageRequest,
  type Python,
} from './frames';
export type { HostServerMessage, PageMessage } from './pagePort';
