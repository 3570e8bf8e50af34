export const FOCUS_AVAILABLE_CONTEXT_KEY = 'vorn.files/focusAvailable';

/** The id of the agent's tool that opens a file. */
export const OPEN_FILE_TOOL = 'open' as const;

export const FILES_TELEMETRY_EVENTS = {
  fileOpened: 'file-opened',
  notebookOpened: 'notebook-opened',
  focusEntered: 'focus-entered',
  focusExited: 'focus-exited',
  focusEntryFailed: 'focus-entry-failed',
  readingControlOpened: 'reading-control-opened',
  readingSettingChanged: 'reading-setting-changed',
} as const;
