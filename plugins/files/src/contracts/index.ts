export { FOCUS_AVAILABLE_CONTEXT_KEY, OPEN_FILE_TOOL, FILES_TELEMETRY_EVENTS } from './constants';
export {
  FILE_READ_LIMIT_BYTES,
  TEXT_LIMIT_BYTES,
  WorkspaceFolderInput,
  WorkspaceFileInput,
  FileList,
  FileTreeList,
  TableFormat,
  FileReadResult,
  FileWriteResult,
  FileGitStatus,
  FileGitStatusEntry,
  FileLinkResolution,
  documentsObject,
} from './documents';
export { EXTERNAL_EDITORS, ExternalEditorId } from './externalEditors';
export { filesPlugin } from './manifest';
export {
  OpenDocumentPane,
  OpenDocumentReport,
  OpenDocument,
  FileMove,
  UnsavedText,
  UnsavedTextChange,
  openFilesObject,
} from './openFiles';
export {
  FILES_PANE_KIND,
  FILE_PANE_METADATA_KEYS,
  joinWorkspacePath,
  fileBaseName,
  filesPaneLocation,
  filesPanePath,
  pathBelow,
  movedPath,
} from './panePaths';
