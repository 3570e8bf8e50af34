export { FILES_TELEMETRY_EVENTS } from './constants';
export {
  FILE_READ_LIMIT_BYTES,
  TEXT_LIMIT_BYTES,
  WorkspaceFileInput,
  FileList,
  FileTreeList,
  FileReadResult,
  FileWriteResult,
  FileGitStatus,
  FileGitStatusEntry,
  FileLinkResolution,
  documentsObject,
} from './documents';
export { EXTERNAL_EDITORS, ExternalEditorId } from './externalEditors';
export { filesPlugin } from './manifest';
export { openFileInSession } from './openFileInSession';
export { OpenDocumentPane, OpenDocument, FileMove, UnsavedText, UnsavedTextChange, openFilesObject } from './openFiles';
export {
  FILES_PANE_KIND,
  joinWorkspacePath,
  fileBaseName,
  filesPaneLocation,
  filesPanePath,
  pathBelow,
  movedPath,
} from './panePaths';
