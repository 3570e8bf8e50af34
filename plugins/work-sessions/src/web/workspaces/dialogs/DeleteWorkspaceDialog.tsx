import { messageOf } from '@vorn/kernel';
import { useDomainObject } from '@vorn/kernel/react';
import { type Workspace, workspacesObject } from '@vorn/plugin-work-sessions/contracts';
import {
  AlertDialog,
  AlertDialogAction,
  AlertDialogCancel,
  AlertDialogContent,
  AlertDialogDescription,
  AlertDialogFooter,
  AlertDialogHeader,
  AlertDialogTitle,
  FieldError,
  Spinner,
} from '@vorn/ui';
import { useState } from 'react';

export function DeleteWorkspaceDialog({ workspace, onClose }: { workspace: Workspace; onClose: () => void }) {
  const workspaces = useDomainObject(workspacesObject);
  const [isRemoving, setRemoving] = useState(false);
  const [failure, setFailure] = useState<string>();
  const remove = async () => {
    if (!workspaces) return;
    setRemoving(true);
    setFailure(undefined);
    try {
      await workspaces.methods.remove({ id: workspace.id });
      onClose();
    } catch (error) {
      setFailure(messageOf(error, 'Could not delete workspace.'));
      setRemoving(false);
    }
  };
  return (
    <AlertDialog open onOpenChange={(isOpen) => !isOpen && onClose()}>
      <AlertDialogContent>
        <AlertDialogHeader>
          <AlertDialogTitle>Delete {workspace.name}?</AlertDialogTitle>
          <AlertDialogDescription>
            This removes the workspace from the app. Project folders and their files will not be deleted.
          </AlertDialogDescription>
          {failure && <FieldError>{failure}</FieldError>}
        </AlertDialogHeader>
        <AlertDialogFooter>
          <AlertDialogCancel disabled={isRemoving}>Cancel</AlertDialogCancel>
          <AlertDialogAction variant="destructive" disabled={isRemoving} onClick={() => void remove()}>
            {isRemoving && <Spinner />}
            Delete workspace
          </AlertDialogAction>
        </AlertDialogFooter>
      </AlertDialogContent>
    </AlertDialog>
  );
}
