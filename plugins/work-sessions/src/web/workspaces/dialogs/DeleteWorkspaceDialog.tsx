/*
 * Asks before a workspace is removed and warns of unsaved changes in its sessions. The removal
 * runs through the domain object: success closes the dialog, and a failure is shown in it so that
 * the person can try again.
 */
import { messageOf } from '@vorn/kernel';
import { useDomainObject, useDomainState } from '@vorn/kernel/react';
import { type Workspace, workSessionsObject, workspacesObject } from '@vorn/plugin-work-sessions/contracts';
import { FieldError, QuestionDialog } from '@vorn/ui';
import { useState } from 'react';
import { UnsavedWarning } from '../../panes/UnsavedWarning';

export function DeleteWorkspaceDialog({ workspace, onClose }: { workspace: Workspace; onClose: () => void }) {
  const workspaces = useDomainObject(workspacesObject);
  const sessions = useDomainState(workSessionsObject, ({ workSessions }) => workSessions) ?? [];
  // The sessions that belong to this workspace, for the warning about unsaved changes.
  const sessionIds = sessions.filter(({ workspaceId }) => workspaceId === workspace.id).map(({ id }) => id);
  const [isRemoving, setRemoving] = useState(false);
  const [failure, setFailure] = useState<string>();
  const remove = async () => {
    // Without the domain object nothing happens, and the dialog stays open.
    if (!workspaces) return;
    setRemoving(true);
    // The message of an earlier attempt goes before the next one starts.
    setFailure(undefined);
    try {
      await workspaces.methods.remove({ id: workspace.id });
      onClose();
    } catch (error) {
      setFailure(messageOf(error, 'Could not delete workspace.'));
      // Reset only after a failure. On success the answer stays pending until the dialog is gone.
      setRemoving(false);
    }
  };
  return (
    <QuestionDialog
      title={`Delete ${workspace.name}?`}
      description={
        <>
          This removes the workspace from the app. Project folders and their files will not be deleted.
          <UnsavedWarning sessionIds={sessionIds} />
        </>
      }
      onClose={onClose}
      answers={[
        {
          label: 'Delete workspace',
          variant: 'destructive',
          run: remove,
          pendingLabel: isRemoving && 'Delete workspace',
        },
      ]}
    >
      {failure && <FieldError>{failure}</FieldError>}
    </QuestionDialog>
  );
}
