/*
 * Edits the name, colour and folders of a workspace. `useFolderPicker` holds the draft, which
 * starts from the saved workspace, and the form, the folder list and the warning about removed
 * folders work on it. Nothing is stored before Save, so Cancel just drops the draft.
 */
import { messageOf } from '@vorn/kernel';
import { useDomainObject, useDomainState } from '@vorn/kernel/react';
import { type Workspace, workspacesObject } from '@vorn/plugin-work-sessions/contracts';
import { Button, Dialog, DialogContent, DialogFooter, DialogHeader, DialogTitle, Spinner } from '@vorn/ui';
import { type FormEvent, useEffect, useState } from 'react';
import { useFolderPicker } from '../form/useFolderPicker';
import { WorkspaceForm } from '../form/WorkspaceForm';
import { RemovedFoldersWarning } from './RemovedFoldersWarning';

export function EditWorkspaceDialog({ workspace, onClose }: { workspace: Workspace; onClose: () => void }) {
  const workspaces = useDomainObject(workspacesObject);
  const unavailableIds = useDomainState(workspacesObject, (state) => state.unavailableFolderIds) ?? [];
  // From ids to paths, because the folder list looks its rows up by path. They come from the saved
  // folders and not from the draft.
  const unavailable = workspace.folders.filter(({ id }) => unavailableIds.includes(id)).map(({ path }) => path);
  const form = useFolderPicker(workspace);
  const [isSaving, setSaving] = useState(false);
  // Who comes here because a folder was moved sees that at once.
  useEffect(() => void workspaces?.methods.checkFolders(), [workspaces]);

  const save = async (event: FormEvent) => {
    // Keeps the browser from submitting the form itself, which would load the page anew.
    event.preventDefault();
    // `isSaving` is asked first, so a second Enter during a save neither validates nor sends
    // again.
    if (isSaving || !form.validate() || !workspaces) return;
    setSaving(true);
    try {
      const { name, color, folders } = form;
      await workspaces.methods.update({ id: workspace.id, name, color, folders: [...folders] });
      onClose();
    } catch (error) {
      // The dialog stays open with what was entered, and the message appears in the form.
      form.setError(messageOf(error, 'Could not save workspace.'));
    } finally {
      // Runs after success as well as after a failure, so the button cannot stay blocked.
      setSaving(false);
    }
  };
  return (
    <Dialog open onOpenChange={(isOpen) => !isOpen && onClose()}>
      <DialogContent className="sm:max-w-120">
        <form className="contents" onSubmit={(event) => void save(event)}>
          <DialogHeader>
            <DialogTitle>Edit workspace</DialogTitle>
          </DialogHeader>
          <WorkspaceForm form={form} unavailablePaths={new Set(unavailable)} error={form.error} />
          <RemovedFoldersWarning workspace={workspace} folders={form.folders} />
          <DialogFooter>
            <Button variant="outline" onClick={onClose}>
              Cancel
            </Button>
            <Button type="submit" disabled={isSaving || form.folders.length === 0}>
              {isSaving && <Spinner />}
              {isSaving ? 'Saving…' : 'Save'}
            </Button>
          </DialogFooter>
        </form>
      </DialogContent>
    </Dialog>
  );
}
