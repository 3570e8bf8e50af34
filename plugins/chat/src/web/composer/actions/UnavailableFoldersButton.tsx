/*
 * Shows a warning button while the given workspace has at least one unavailable folder, and
 * nothing otherwise. The hook above the component finds that workspace in the shared state, so the
 * button comes and goes as the state changes. A click runs the command that edits the workspace;
 * if that fails, the failure is logged.
 */
import { logFailure } from '@vorn/kernel';
import { useDomainState, useKernel, useSdk } from '@vorn/kernel/react';
import type { ComposerContext } from '@vorn/plugin-chat/contracts';
import { workSessionsCommandIds, workspacesObject } from '@vorn/plugin-work-sessions/contracts';
import { TriangleAlert } from 'lucide-react';
import { TooltipIconButton } from '../../common/TooltipIconButton';

/** The workspace, when one of its folders is not there. */
const useUnavailableFoldersWorkspace = (workspaceId: string | null) =>
  useDomainState(workspacesObject, ({ workspaces, unavailableFolderIds }) =>
    workspaces.find(
      ({ id, folders }) => id === workspaceId && folders.some((folder) => unavailableFolderIds.includes(folder.id)),
    ),
  );

interface UnavailableFoldersButtonProps extends Pick<ComposerContext, 'workspaceId'> {
  /**
   * Picks the smaller icon size and changes nothing else.
   */
  compact?: boolean;
}

/** Warns before work begins in a folder that is gone, and leads to where it is mended. */
export function UnavailableFoldersButton({ workspaceId, compact = false }: UnavailableFoldersButtonProps) {
  const sdk = useSdk();
  const { commands } = useKernel();
  // One missing folder is enough: with folders f1 and f2 and f2 listed as unavailable, the
  // workspace is found. A null id matches no workspace, and the button stays away.
  const workspace = useUnavailableFoldersWorkspace(workspaceId);
  if (!workspace) return null;
  return (
    <TooltipIconButton
      size={compact ? 'icon-xs' : 'icon-sm'}
      tooltip="Some workspace folders are unavailable. Open workspace settings to fix them."
      aria-label={`${workspace.name} has unavailable folders`}
      data-qa-id="vorn-composer-unavailable-folders"
      onClick={() =>
        void commands
          .execute(workSessionsCommandIds.editWorkspace, { workspaceId: workspace.id })
          .catch(logFailure(sdk, 'Could not open the workspace'))
      }
      className="text-warning"
    >
      <TriangleAlert />
    </TooltipIconButton>
  );
}
