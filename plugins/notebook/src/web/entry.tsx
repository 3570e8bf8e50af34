/*
 * Registers what the notebook plugin shows in a window: the pane with its close check, the open
 * command, the settings section and the details of an execute permission. The components are
 * imported inside functions given to `lateView`, so registering does not itself pull in their
 * modules.
 */
import { definePlugin } from '@vorn/kernel';
import { type PaneProps, sessionsWindowObject } from '@vorn/plugin-work-sessions/contracts';
import { LateFileIcon, lateView, prepareProcess } from '@vorn/ui';
import { NotebookText } from 'lucide-react';
import { NOTEBOOK_PANE_KIND, notebookPanePath, notebookPlugin, paneNotebookId } from '../contracts';
import { NotebookCloseGuards } from './pane/NotebookCloseGuards';
import { createUnsavedNotebooks } from './pane/unsavedNotebooks';

const ExecuteDetails = lateView<{ request: { metadata: Readonly<Record<string, unknown>>; args: unknown } }>(
  async () => (await import('./permission/NotebookExecuteDetails')).NotebookExecuteDetails,
);

export const notebookRendererPlugin = definePlugin({
  register(sdk) {
    // One instance serves the whole registration. Panes put their guards into it through the
    // `guards` prop, and `canClose` below looks them up in the same object; with separate
    // instances it would find none.
    const guards = new NotebookCloseGuards(sdk);
    sdk.extensions.implement(notebookPlugin.paneKinds.notebook, {
      component: lateView<PaneProps>(async () => {
        const { NotebookPane } = await import('./pane/NotebookPane');
        return (props) => <NotebookPane {...props} guards={guards} />;
      }),
      // Without an icon key there is no file to pick an icon for, so the general notebook icon
      // stands in.
      icon: ({ className, iconKey }) =>
        iconKey ? <LateFileIcon path={iconKey} className={className} /> : <NotebookText className={className} />,
      canClose: (request) => guards.canClose(request),
      unsaved: createUnsavedNotebooks(sdk),
      sharedDocument: paneNotebookId,
      path: notebookPanePath,
      prefetch: prepareProcess,
    });
    sdk.extensions.implement(notebookPlugin.commands.open, () =>
      sdk.domainObjects.get(sessionsWindowObject)?.methods.openPane({ kind: NOTEBOOK_PANE_KIND, another: true }),
    );
    sdk.extensions.implement(notebookPlugin.settingsSections.notebooks, {
      component: lateView(async () => (await import('./settings/NotebookSettings')).NotebookSettingsPage),
      icon: NotebookText,
    });
    sdk.extensions.implement(notebookPlugin.permissionRenderers.execute, {
      // The details show what runs.
      showPatterns: () => false,
      PermissionDetail: ExecuteDetails,
    });
  },
});
