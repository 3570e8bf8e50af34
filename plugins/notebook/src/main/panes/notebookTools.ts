/*
 * Gives the agent tools to list the notebooks beside its chat, open a new one and open a file.
 * Each run first finds out the calling session and the panes. The two that open then have the
 * panes object make or show a pane and let the resolver give it a notebook id, so the id in the
 * answer is ready for the other notebook tools. An opening that fails reaches the agent as an
 * error.
 */
import { isAbsolute } from 'node:path';
import { KernelError, type PluginSdk } from '@vorn/kernel';
import { defineTool, type ToolRunContext } from '@vorn/plugin-core/contracts';
import { fileType } from '@vorn/plugin-work-sessions/contracts';
import { z } from 'zod';
import { NOTEBOOK_PANE_KIND, notebookPanePath, notebookPlugin, paneNotebookId } from '../../contracts';
import type { NotebookPaneResolver, PanesHandle } from './NotebookPaneResolver';

/**
 * Part of all three descriptions, so the agent reads it whichever tool it considers.
 */
const USE_THESE =
  'Never create or show a notebook in the external nteract app. Do not call notebooks_create_notebook, notebooks_show_notebook, or notebooks_open_notebook. Always use these desktop notebook tools to open the notebook in the chat pane layout.';

/** The tools by which the agent finds and opens notebooks beside the chat that calls. */
export function registerNotebookTools(
  sdk: PluginSdk,
  panesNow: () => PanesHandle | undefined,
  resolver: NotebookPaneResolver,
): void {
  // Asks for the panes at each call, since they may come or go after registration. A call without
  // a session is refused rather than placed in whichever chat has the focus.
  const callerOf = ({ workSessionId }: ToolRunContext) => {
    if (!workSessionId) {
      throw new KernelError(
        'PERMISSION_DENIED',
        'Notebook pane tools require an originating Vorn chat session and cannot use visual focus as ownership.',
      );
    }
    const panes = panesNow();
    if (!panes) {
      throw new KernelError('UNAVAILABLE', 'Panes are unavailable. The sessions plugin may not be loaded.');
    }
    return { workSessionId, panes };
  };

  const listOpen = defineTool({
    description: `List notebooks open in the calling chat's pane layout. ${USE_THESE} Each notebook_id is the id to pass to notebooks_* cell, kernel, and save tools. Call this to see which notebooks are already open before creating another, and to find the notebook_id for notebooks_diagnose when the user reports a notebook or kernel error.`,
    input: z.object({}),
    run(_input, context) {
      const { workSessionId } = callerOf(context);
      return { workSessionId, notebooks: resolver.list(workSessionId) };
    },
  });

  const open = defineTool({
    description: `Open a new notebook in the calling chat's pane layout and return its notebook_id (a bare UUID). ${USE_THESE} Call this instead of notebooks_create_notebook or notebooks_show_notebook. After it returns, use notebooks_* tools only for cells, kernel, and save — pass the notebook_id unchanged. If connect fails immediately after open, retry with the same notebook_id (the panel iframe may still be finishing its handshake).`,
    input: z.object({}),
    async run(_input, context) {
      const { workSessionId, panes } = callerOf(context);
      const { id } = await panes.methods.open({ workSessionId, kind: NOTEBOOK_PANE_KIND });
      // A new pane has no file, so the resolver creates the id that the answer needs.
      const pane = await resolver.resolve(workSessionId, id);
      return { workSessionId, notebook_id: paneNotebookId(pane), title: pane.title };
    },
  });

  const openFile = defineTool({
    description: `Open an existing .ipynb file in the calling chat's pane layout. ${USE_THESE} Pass an absolute file path. Returns the daemon notebook_id to use unchanged with notebooks_* cell, kernel, and save tools. Reopening the same file focuses its existing tab.`,
    input: z.object({ path: z.string().min(1).describe('Absolute path of the .ipynb file to open.') }),
    async run({ path }, context) {
      const { workSessionId, panes } = callerOf(context);
      // Comes before the lookup, which compares paths as plain text.
      if (!isAbsolute(path)) throw new KernelError('VALIDATION', 'Notebook paths must be absolute.');
      const shown = resolver.findFile(workSessionId, path);
      // A pane that shows the file already is asked for by its own id, with the metadata it has;
      // otherwise the panes object picks a pane for the file.
      const opened = shown
        ? await panes.methods.open({
            workSessionId,
            kind: NOTEBOOK_PANE_KIND,
            paneId: shown.id,
            metadata: shown.metadata,
          })
        : await panes.methods.openObject({ workSessionId, ref: { type: fileType.id, id: path } });
      // `openObject` may answer with nothing or with a pane of another kind. The resolver sees
      // only notebook panes and would report such a pane as not found.
      if (opened?.kind !== NOTEBOOK_PANE_KIND) {
        throw new KernelError('UNAVAILABLE', "Notebook files can't be opened in a pane here.");
      }
      // Returns at once for a pane that has its id; otherwise the file is opened here, and a
      // failure rejects the call.
      const pane = await resolver.resolve(workSessionId, opened.id);
      return {
        workSessionId,
        notebook_id: paneNotebookId(pane),
        title: pane.title,
        path: notebookPanePath(pane) ?? path,
      };
    },
  });

  sdk.extensions.implement(notebookPlugin.tools.list_open, listOpen);
  sdk.extensions.implement(notebookPlugin.tools.open, open);
  sdk.extensions.implement(notebookPlugin.tools.open_file, openFile);
}
