export {
  NOTEBOOK_TELEMETRY_FLAG,
  RUNTIME_SERVICE_KEY,
  NOTEBOOK_ENV_VARS,
  NOTEBOOK_EMBEDDED_HOST,
  NOTEBOOK_HOST_PORT,
} from './constants';
export {
  NOTEBOOK_EDITABLE_MESSAGE,
  NOTEBOOK_PROBLEM_MESSAGE,
  NOTEBOOK_FRAME_PROTOCOL_VERSION,
  NOTEBOOK_PAGE_PARAMETERS,
  NOTEBOOK_PASTE_MESSAGE,
  NOTEBOOK_TYPE_MESSAGE,
  NotebookConnectMessage,
  NotebookReadyMessage,
  type NotebookPasteMessage,
  type NotebookTypeMessage,
  OUTPUT_DOCUMENT_PATH,
  RAIL_CAPABILITY,
} from './frameHandshake';
export { notebookPlugin } from './manifest';
export {
  NOTEBOOK_PANE_KIND,
  NOTEBOOK_PANE_METADATA_KEYS,
  notebookOpenState,
  notebookPanePath,
  paneNotebookId,
} from './notebookPanes';
export {
  RuntimedProcessStatus,
  NotebookRuntimeStatus,
  NotebookSaveResult,
  NotebookSettings,
  DEFAULT_NOTEBOOK_SETTINGS,
  NotebookEnvironmentOutcome,
  NotebookHostConnection,
  notebooksObject,
} from './notebooks';
export {
  NOTEBOOK_LOOK_VARIABLES,
  NOTEBOOK_THEME_TOKENS,
  NOTEBOOK_THEME_MESSAGE,
  NOTEBOOK_THEME_READY_MESSAGE,
  type NotebookThemeMessage,
} from './theme';
