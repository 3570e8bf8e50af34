/*
 * Defines the tool with which an agent opens the Changes pane of its own chat. A call goes from
 * the session to the folders it may show, then resolves the optional path within them and opens
 * the pane with metadata that says what to reveal. A missing session, a session without folders
 * and a path outside them each end in an error before any pane is opened.
 */
import { type PluginSdk, requireObject } from '@vorn/kernel';
import { defineTool } from '@vorn/plugin-core/contracts';
import {
  panesObject,
  resolveWorkspacePath,
  workSessionFolders,
  workSessionsObject,
} from '@vorn/plugin-work-sessions/contracts';
import { z } from 'zod';
import { CHANGES_PANE_KIND, CHANGES_PANE_METADATA_KEYS } from '../contracts';

/** Lets the agent show its changes to the person. Its failures are sentences for the agent. */
export const createChangesTool = (sdk: Pick<PluginSdk, 'domainObjects'>) =>
  defineTool({
    description:
      "Show the user the uncommitted changes (working tree vs HEAD) of the calling chat's workspace in its Changes pane — e.g. to have them review what you changed. Pass `path` to show a specific workspace folder, or a changed file to select and scroll to; a file with no changes simply opens the list. The chat's existing Changes tab is reused.",
    input: z.object({
      path: z
        .string()
        .min(1)
        .max(32_768)
        .optional()
        .describe(
          "Changed file or workspace folder to show: absolute, or relative to the chat's primary workspace folder.",
        ),
    }),
    async run({ path }, { workSessionId }) {
      if (!workSessionId) {
        throw new Error(
          'Opening Changes requires an originating Vorn chat session; visual focus is never used to pick the chat.',
        );
      }
      const panes = requireObject(sdk.domainObjects, panesObject, "The session's panes are unavailable.");
      const folders = changeToolFolders(sdk, workSessionId);
      if (folders.length === 0) throw new Error('This chat has no workspace folders, so it has no changes to show.');

      // Three outcomes are kept apart: undefined when no path was given, null when the path lies
      // outside the folders, else the folder and the path within it.
      const place = path === undefined ? undefined : resolveWorkspacePath(folders, path);
      if (place === null) {
        const names = folders.map((folder) => folder.path).join(', ');
        throw new Error(`"${path}" is outside this chat's workspace folders: ${names}.`);
      }
      // Without a place the metadata key is left out altogether, so a call without a path does not
      // ask the pane to reveal anything.
      const pane = await panes.methods.open({
        workSessionId,
        kind: CHANGES_PANE_KIND,
        ...(place && { metadata: revealMetadata(place) }),
      });
      return {
        workSessionId,
        paneId: pane.id,
        ...(place && { workspaceDirectory: place.workspaceDirectory }),
        ...(place?.relativePath && { relativePath: place.relativePath }),
      };
    },
  });

function changeToolFolders(sdk: Pick<PluginSdk, 'domainObjects'>, workSessionId: string) {
  // Outside of a workspace a session has a directory, but nobody has opened that to the agent.
  const hasWorkspace = sdk.domainObjects.get(workSessionsObject)?.lookup(workSessionId)?.workspaceId;
  // A missing sessions object, an unknown session and a session without a workspace all give an
  // empty list, which the tool turns into its refusal.
  return hasWorkspace ? workSessionFolders(sdk, workSessionId) : [];
}

/**
 * For a folder itself relativePath is empty and revealPath is left out: "/lib/" gives the
 * workspace directory "/lib" and no file.
 */
const revealMetadata = ({
  workspaceDirectory,
  relativePath,
}: {
  workspaceDirectory: string;
  relativePath: string;
}) => ({
  [CHANGES_PANE_METADATA_KEYS.workspaceDirectory]: workspaceDirectory,
  ...(relativePath && { [CHANGES_PANE_METADATA_KEYS.revealPath]: relativePath }),
  // Another one each time: who is shown a file again may have scrolled away.
  [CHANGES_PANE_METADATA_KEYS.revealRequest]: crypto.randomUUID(),
});
