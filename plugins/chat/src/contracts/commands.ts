/**
 * Holds the ids of the chat's commands and the names of its telemetry events. `as const` keeps
 * each value as a literal type, so code can be checked against the exact strings.
 */
export const chatCommandIds = {
  focusComposer: 'vorn.chat/focus-composer',
  sendMessage: 'vorn.chat/send-message',
  newLine: 'vorn.chat/new-line',
  cycleAgent: 'vorn.chat/cycle-agent',
  compact: 'vorn.chat/compact',
  toggleFocus: 'vorn.chat/toggle-focus',
  exitFocus: 'vorn.chat/exit-focus',
  focusMove: 'vorn.chat/focus-move',
} as const;

/**
 * These names carry no `vorn.chat/` prefix, unlike the command ids above.
 */
export const chatTelemetryEvents = {
  chatForked: 'chat-forked',
  focusEntered: 'focus-entered',
  focusExited: 'focus-exited',
  focusEntryFailed: 'focus-entry-failed',
  readingControlOpened: 'reading-control-opened',
  readingSettingChanged: 'reading-setting-changed',
  focusRoundTrip: 'focus-round-trip',
  focusExcerptUsedInPrompt: 'focus-excerpt-used-in-prompt',
  savedItemAdded: 'saved-item-added',
  savedItemRemoved: 'saved-item-removed',
  savedToastAction: 'saved-toast-action',
  selectionMenuUsed: 'selection-menu-used',
  savedActionFailed: 'saved-action-failed',
} as const;
