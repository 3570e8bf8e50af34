/*
 * Builds the agent tool that turns a path into an open pane of the calling chat. The path is first
 * matched against the session's workspace folders, then checked for existence through the injected
 * function, and only then handed to the pane. Each step that cannot go on throws, so a pane is
 * asked to open only what passed all the earlier steps.
 */
import { messageOf, type PluginSdk, requireObject } from '@vorn/kernel';
import { defineTool } from '@vorn/plugin-core/contracts';
import {
  panesObject,
  resolveWorkspacePath,
  workSessionFolders,
  workSessionsObject,
} from '@vorn/plugin-work-sessions/contracts';
import { z } from 'zod';
import { joinWorkspacePath, openFileInSession } from '../../contracts';

/**
 * The tool sends one relative path and takes an empty `paths` in the answer to mean that there is
 * no such file.
 */
interface FileChecks {
  existingPaths(input: { workspaceDirectory: string; relativePaths: string[] }): Promise<{ paths: string[] }>;
}

/** Lets the agent show a file to the person. Its failures are sentences for the agent. */
export const createOpenFileTool = (sdk: PluginSdk, { existingPaths }: FileChecks) =>
  defineTool({
    description:
      "Show the user a file in the Files pane of the calling chat's pane layout, optionally revealing a line and column. Only files inside the chat's workspace folders can be opened. Reopening a file that is already open focuses its tab. This displays the file to the user; it does not return the file's contents.",
    input: z.object({
      path: z
        .string()
        .min(1)
        .max(32_768)
        .describe("Absolute path, or a path relative to the chat's primary workspace folder."),
      line: z.int().positive().optional().describe('1-based line to reveal.'),
      column: z.int().positive().optional().describe('1-based column to reveal.'),
    }),
    async run({ path, line, column }, { workSessionId }) {
      if (!workSessionId) {
        throw new Error(
          'Opening files requires an originating Vorn chat session; visual focus is never used to pick the chat.',
        );
      }
      const panes = requireObject(sdk.domainObjects, panesObject, "The session's panes are unavailable.");

      // Outside of a workspace a session has a directory, but nobody has opened that to the agent.
      const hasWorkspace = sdk.domainObjects.get(workSessionsObject)?.lookup(workSessionId)?.workspaceId;
      // Without a workspace the list is empty, so such a session ends in the same error as a
      // workspace without folders.
      const folders = hasWorkspace ? workSessionFolders(sdk, workSessionId) : [];
      if (folders.length === 0) throw new Error('This chat has no workspace folders, so it cannot open files.');
      const place = resolveWorkspacePath(folders, path);
      if (!place) {
        const names = folders.map((folder) => folder.path).join(', ');
        throw new Error(`"${path}" is outside this chat's workspace folders: ${names}.`);
      }
      const { workspaceDirectory, relativePath } = place;
      // The relative path is empty when the input names a workspace folder itself. A folder
      // further down has one, so it gets past this line.
      if (!relativePath) throw new Error(`"${path}" is a folder, not a file.`);

      // A check that fails is told apart from a file that is missing: it rejects and gets its own
      // message, with the first error as the cause.
      const checked = await existingPaths({ workspaceDirectory, relativePaths: [relativePath] }).catch(
        (error: unknown) => {
          throw new Error(`Could not check whether "${path}" exists: ${messageOf(error)}`, { cause: error });
        },
      );
      if (checked.paths.length === 0) throw new Error(`File not found (or not a file): "${path}".`);
      // The pane gets the path joined from the checked parts, not the agent's spelling. A line or
      // column that was not given is left out altogether.
      const pane = await openFileInSession(panes, {
        workSessionId,
        path: joinWorkspacePath(workspaceDirectory, relativePath),
        ...(line !== undefined && { line }),
        ...(column !== undefined && { column }),
      });
      if (!pane) throw new Error('No pane in this session opens files.');
      return { workSessionId, paneId: pane.id, workspaceDirectory, relativePath, line, column };
    },
  });
