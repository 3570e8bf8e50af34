/*
 * Holds what is entered in a workspace form and turns picked or dropped folders into paths for it.
 * `chooseFolders` waits for the system's dialog and `onDrop` reads the event, then both pass their
 * paths through `changeFolders` to the pure edits of the module of that name. Name and colour take
 * the shorter way through `change`, which leaves the folders and their vacancy alone. Messages for
 * the person share one `error`, so a later one replaces the one before.
 */
import { kernelDialogsObject, messageOf } from '@vorn/kernel';
import { useContextKey, useDomainObject, useKernel } from '@vorn/kernel/react';
import {
  DEFAULT_IDENTITY_COLOR,
  normalizeIdentityColor,
  type Workspace,
  type WorkspaceFolderInput,
} from '@vorn/plugin-work-sessions/contracts';
import { type DragEvent, useState } from 'react';
import { addFolders, type FolderChoice, makePrimary, removeFolder } from './changeFolders';

export interface FormFields {
  name: string;
  color: string;
  folders: readonly WorkspaceFolderInput[];
}

/** A workspace, or what was entered for one before. */
type Origin = Pick<Workspace, 'name' | 'color'> & Pick<FormFields, 'folders'> & { id?: string };

/**
 * Copies just the path and the primary mark, so other data on a folder neither enters the form nor
 * counts as changed content. A missing or unusable colour becomes the default one.
 */
const fieldsOf = (workspace: Origin | undefined): FormFields => ({
  name: workspace?.name ?? '',
  color: normalizeIdentityColor(workspace?.color) ?? DEFAULT_IDENTITY_COLOR,
  folders: (workspace?.folders ?? []).map(({ path, isPrimary }) => ({ path, isPrimary })),
});

/** Lets the person pick folders, where the program runs as a desktop application. */
export function useWorkspaceFormShell() {
  const { pathForFile } = useKernel();
  const dialogs = useDomainObject(kernelDialogsObject);
  const isDesktop = useContextKey('kernel/zudovuz');
  return {
    canPickDirectories: isDesktop && dialogs !== undefined,
    /** Answers the chosen folders, none when the person changed their mind. */
    async showOpenDialog(options: { multiple?: boolean; defaultPath?: string } = {}): Promise<string[]> {
      // No dialogs or no answer gives an empty list, for which `addFolders` returns the choice
      // unchanged.
      return (await dialogs?.methods.open({ directory: true, ...options }))?.paths ?? [];
    },
    getPathForFile: pathForFile,
  };
}

const NEEDS_DESKTOP = 'Folder selection requires the desktop app.';

/** The name, the colour and the folders of a workspace while they are edited. */
export function useFolderPicker(workspace?: Origin) {
  const { canPickDirectories, showOpenDialog, getPathForFile } = useWorkspaceFormShell();
  const [fields, setFields] = useState<FormFields & FolderChoice>(() => fieldsOf(workspace));
  const [error, setError] = useState<string>();
  const [isDragging, setIsDragging] = useState(false);

  // The program hands out new records all the time. Only other content starts the form anew, or edits would be lost.
  const content = JSON.stringify([workspace?.id, fieldsOf(workspace)]);
  const [shownContent, setShownContent] = useState(content);
  // Setting state while rendering makes React start over before the outdated fields are shown.
  // `shownContent` must be set too, or this would repeat without end.
  if (content !== shownContent) {
    setShownContent(content);
    setFields(fieldsOf(workspace));
    setError(undefined);
    setIsDragging(false);
  }

  const change = (changed: Partial<FormFields>) => setFields((current) => ({ ...current, ...changed }));
  // Adding and making primary return no `vacancy`, so the old one is cleared first; a removal
  // brings its own. An edit that returns the choice as it was brings its vacancy back through the
  // spread, so a cancelled picker does not lose the free place.
  const changeFolders = (edit: (choice: FolderChoice) => FolderChoice) =>
    setFields((current) => ({ ...current, vacancy: undefined, ...edit(current) }));

  return {
    ...fields,
    error,
    isDragging,
    canPickDirectories,
    setName: (name: string) => change({ name }),
    setColor: (color: string) => change({ color }),
    setError,
    setIsDragging,
    removeFolder: (path: string) => changeFolders((choice) => removeFolder(choice, path)),
    makePrimary: (path: string) => changeFolders((choice) => makePrimary(choice, path)),
    async chooseFolders(missing?: string): Promise<void> {
      setError(canPickDirectories ? undefined : NEEDS_DESKTOP);
      if (!canPickDirectories) return;
      try {
        const paths = await showOpenDialog({ multiple: true });
        // Works on the choice as it is once the dialog has closed, not as it was when it opened.
        changeFolders((choice) => addFolders(choice, paths, missing));
      } catch (failure) {
        setError(messageOf(failure, 'Could not open the folder picker.'));
      }
    },
    onDrop(event: DragEvent): void {
      event.preventDefault();
      setIsDragging(false);
      if (!canPickDirectories) return;
      const items = [...event.dataTransfer.items].filter(({ kind }) => kind === 'file');
      // Entry and file are read within the event, since the browser gives no access to the items
      // afterwards.
      const dropped = items.map((item) => ({
        isFolder: item.webkitGetAsEntry()?.isDirectory ?? false,
        file: item.getAsFile(),
      }));
      const paths = dropped.flatMap(({ isFolder, file }) => (isFolder && file && getPathForFile(file)) || []);
      changeFolders((choice) => addFolders(choice, paths));
      // Folders dropped along with a file are added all the same: one of each adds the folder and
      // shows this message.
      if (dropped.some(({ isFolder }) => !isFolder)) setError('Only folders can be added to a workspace.');
      else setError(paths.length === 0 ? 'Dropped folders could not be resolved.' : undefined);
    },
    /** Says what is missing, and whether nothing is. */
    validate(): boolean {
      const isComplete = fields.folders.length > 0;
      setError(isComplete ? undefined : 'Add at least one folder.');
      return isComplete;
    },
  };
}

export type WorkspaceFormState = ReturnType<typeof useFolderPicker>;
