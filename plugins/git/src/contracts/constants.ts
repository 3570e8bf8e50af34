/** The scheme under which the main process streams the diff of a working tree. */
export const GIT_PROTOCOL_SCHEME = 'vorn-git';

/** The size in bytes of a diff that is too large to send, on the answer that refuses it. */
export const PATCH_BYTE_LENGTH_HEADER = 'X-Patch-Byte-Length';

export const CHANGES_PANE_KIND = 'vorn.git/changes';

/** The keys of a Changes pane's metadata. */
export const CHANGES_PANE_METADATA_KEYS = {
  workspaceDirectory: 'workspaceDirectory',
  /** The file to select, relative to that folder. */
  revealPath: 'revealPath',
  /** Another one for every request, so that the same file can be asked for again. */
  revealRequest: 'revealRequest',
} as const;

/** The id of the agent's tool that opens the Changes pane. */
export const CHANGES_TOOL = 'changes_open' as const;

export const gitTelemetryEvents = {
  commitMessageGenerated: 'commit-message-generated',
  pullRequestContentGenerated: 'pull-request-content-generated',
} as const;
