/*
 * Connects the workspace dialogs, the local folder source, the commands and the onboarding step to
 * the plugin's extension points. The commands share one dialog and differ in the mode they send to
 * the shell's navigation object. Edit and delete first look up the workspace that their input
 * names.
 */
import { type PluginSdk } from '@vorn/kernel';
import { navigationObject } from '@vorn/plugin-shell/contracts';
import { WORKSPACE_DIALOGS_KEY, workspacesObject, workSessionsPlugin } from '@vorn/plugin-work-sessions/contracts';
import { Folder } from 'lucide-react';
import { handOverLegacyActiveWorkspace } from '../legacy/handOver';
import { type WorkspaceDialogRequest, WorkspaceDialogs } from './dialogs/WorkspaceDialogs';
import { WorkspaceOnboardingStep } from './onboarding/WorkspaceOnboardingStep';
import { LocalFolderSource } from './sources/LocalFolderSource';

/** The workspace that a command's input names, if there is one. */
function workspaceIdOf(sdk: PluginSdk, input: unknown): string | undefined {
  // The input can have any shape, so it is checked before the id is read. The id then has to match
  // a workspace in the current state; an unknown id or absent state gives undefined.
  const id = typeof input === 'object' && input !== null && 'workspaceId' in input ? input.workspaceId : undefined;
  const workspaces = sdk.domainObjects.get(workspacesObject)?.getState().workspaces;
  return workspaces?.find((workspace) => workspace.id === id)?.id;
}

export function registerWorkspaceDialogs(sdk: PluginSdk): void {
  const { extensions } = sdk;
  extensions.implement(workSessionsPlugin.dialogs['workspace-dialogs'], WorkspaceDialogs);
  extensions.implement(workSessionsPlugin.workspaceSources['local-folder'], {
    icon: Folder,
    Component: LocalFolderSource,
  });

  // Without a navigation object this gives undefined and opens nothing.
  const open = (input: WorkspaceDialogRequest) =>
    sdk.domainObjects.get(navigationObject)?.methods.openDialog({ dialog: WORKSPACE_DIALOGS_KEY, input });
  // Binds the mode now and takes the input when the command runs. An id that is no longer in the
  // list ends here, before any dialog opens.
  const openFor = (mode: 'edit' | 'delete') => (input: unknown) => {
    const workspaceId = workspaceIdOf(sdk, input);
    return workspaceId === undefined ? undefined : open({ mode, workspaceId });
  };
  extensions.implement(workSessionsPlugin.commands['add-workspace'], () => open({ mode: 'create' }));
  extensions.implement(workSessionsPlugin.commands['manage-workspaces'], () => open({ mode: 'manage' }));
  extensions.implement(workSessionsPlugin.commands['edit-workspace'], openFor('edit'));
  extensions.implement(workSessionsPlugin.commands['delete-workspace'], openFor('delete'));

  extensions.implement(workSessionsPlugin.onboardingSteps.workspace, { Step: WorkspaceOnboardingStep });
  // Secondary windows skip this, so opening one does not start the hand-over again.
  if (!sdk.context.get('kernel/secondaryWindow')) handOverLegacyActiveWorkspace(sdk);
}
