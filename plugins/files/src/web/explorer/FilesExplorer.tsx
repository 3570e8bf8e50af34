/*
 * Shows the tree of one workspace folder in a pane, with its search, file marks, context menu and
 * delete dialog. The listing flows from useFolderListing into tree.show and the git entries into
 * showFileStatuses; the rows and the selection live in the tree's model, not in React state.
 * Changes that the code itself makes to the tree are wrapped in changeSelection, and each press
 * calls endOwnChange first, so that the hook can tell the two apart. Deletions wait for the dialog
 * before they reach the file tree actions.
 */
import { messageOf } from '@vorn/kernel';
import { useDomainObject } from '@vorn/kernel/react';
import {
  folderLabel,
  type KeyboardPlace,
  type Pane,
  type PaneProps,
  panesObject,
  type WorkspacePathFolder,
} from '@vorn/plugin-work-sessions/contracts';
import { EmptyState, skipSecondClick } from '@vorn/ui';
import { clickedTreePath, FileTree, FileTreeHeader, offerTreeKeyboard, showFileStatuses } from '@vorn/ui/trees';
import { Files, FileWarning } from 'lucide-react';
import { type ReactNode, type SyntheticEvent, useEffect, useEffectEvent, useMemo, useRef, useState } from 'react';
import { fileBaseName, joinWorkspacePath } from '../../contracts';
import { useFilesServices } from '../services';
import { useOpenFile } from '../useOpenFile';
import { DeleteEntryDialog, type PendingDeletion } from './DeleteEntryDialog';
import { FilesContextMenu } from './FilesContextMenu';
import { createFileTreeActions } from './fileTreeActions';
import { withoutSlash } from './treePaths';
import { useExplorerTree } from './useExplorerTree';
import { useFolderListing } from './useFolderListing';

interface FilesExplorerProps {
  workSessionId: string;
  pane: Pane;
  folders: readonly WorkspacePathFolder[];
  folder: string;
  keyboardRef: PaneProps['keyboardRef'];
  onFolderChange: (folder: string) => void;
}

interface StateProps {
  icon: ReactNode;
  title: string;
  role?: 'alert';
  children: ReactNode;
}

const State = ({ icon, title, role, children }: StateProps) => (
  <EmptyState role={role} className="min-h-0 flex-1" icon={icon} title={title} description={children} />
);

/** The folders and files of a workspace folder. */
export function FilesExplorer({
  workSessionId,
  pane,
  folders,
  folder,
  keyboardRef,
  onFolderChange,
}: FilesExplorerProps) {
  const services = useFilesServices();
  const panes = useDomainObject(panesObject);
  const actions = useMemo(
    () => createFileTreeActions(services, workSessionId, folder),
    [services, workSessionId, folder],
  );
  const [deletion, setDeletion] = useState<PendingDeletion & { path: string }>();
  // Kept apart from deletion: cancelling and confirming set only this to false, and deletion is
  // cleared once the dialog has closed.
  const [isDeleting, setDeleting] = useState(false);

  const open = useOpenFile(workSessionId, folder);
  // The key joins pane and folder, so one pane has different keys for two folders, and so have two
  // panes on the same folder.
  const { tree, changeSelection, endOwnChange } = useExplorerTree(`${pane.id} ${folder}`, { open, actions });
  const { model } = tree;
  const { list, status } = useFolderListing(folder, tree);
  const [search, setSearch] = useState(tree.search);
  /** The file that was pressed, if it was selected already. */
  const pressedAgain = useRef<string>(undefined);

  const byKeyRef = useRef(false);
  const notePress = (event: SyntheticEvent) => {
    endOwnChange();
    byKeyRef.current = event.type === 'keydown';
    // Pointerdown and keydown come before the click, so this is the selection from before it. With
    // a.ts as the sole selection, a press on a.ts stores it; a press on b.ts, on a folder, whose
    // path ends with a slash, or beside the rows stores undefined.
    const selected = model.getSelectedPaths();
    const path = clickedTreePath(event);
    pressedAgain.current = selected.length === 1 && selected[0] === path && !path?.endsWith('/') ? path : undefined;
  };

  const paths = list.data?.paths;
  useEffect(() => {
    // Undefined means that no listing has come yet, which is not the same as an empty one.
    if (!paths) return;
    changeSelection(() => tree.show(paths));
  }, [tree, paths, changeSelection]);
  const entries = status.data?.entries;
  // The effect does not read paths but depends on them, so that newly listed rows get their marks
  // as well. It stands after the effect that shows the paths, because effects run in order.
  useEffect(() => showFileStatuses(model, entries ?? []), [model, entries, paths]);
  // The search state reads tree.search only when it is first set up, so the text has to be written
  // back for the next mount to find it.
  useEffect(() => tree.noteSearch(search), [tree, search]);

  const hasEntries = Boolean(paths?.length);
  const searchRef = useRef<HTMLInputElement>(null);
  useEffect(() => {
    // Neither an empty listing nor one that is still loading has a row to focus.
    if (!hasEntries) return undefined;
    // Whoever comes back to a search goes on with it: in the tree, its Enter would open the file that is there.
    const place = (tree: KeyboardPlace) => (searchRef.current?.value ? searchRef.current : tree);
    // A missing tree is passed on as it is. Otherwise the choice between search box and tree is
    // made at the moment of focusing, not when the place is offered.
    return offerTreeKeyboard(model, (tree) => keyboardRef(tree && { focus: (options) => place(tree).focus(options) }));
  }, [keyboardRef, model, hasEntries]);

  const title = folderLabel(folder, folders);
  // As an effect event it reads the newest pane without depending on it: the effect below runs for
  // a new title or folder, not whenever the pane changes.
  const update = useEffectEvent(() => {
    const { metadata } = pane;
    if (pane.title === title && metadata.workspaceDirectory === folder) return;
    const changed = { title, metadata: { ...metadata, workspaceDirectory: folder } };
    // The tab then keeps its old title.
    void panes?.methods.update({ workSessionId, paneId: pane.id, ...changed }).catch(() => {});
  });
  useEffect(() => update(), [title, folder]);

  const refresh = async () => {
    // The marks are asked for after the list. By default refetch does not reject, so a failed
    // listing is still followed by the status.
    await list.refetch();
    await status.refetch();
  };

  return (
    <div data-qa-id="files-explorer" className="flex h-full min-h-0 flex-col">
      <FileTreeHeader
        model={model}
        folders={folders.map(({ path }) => ({ path, label: folderLabel(path, folders) }))}
        {...{ folder, onFolderChange, search }}
        onSearchChange={setSearch}
        searchLabel="Search workspace files"
        searchRef={searchRef}
        refreshLabel="Refresh files"
        refreshDisabled={list.isFetching}
        isLoading={list.isLoading}
        onRefresh={() => void refresh()}
      />
      {list.data?.truncated && (
        <p className="flex-none px-3.5 pb-1.5 text-xs text-muted-foreground">Showing the first 25,000 entries.</p>
      )}
      {list.error ? (
        <State icon={<FileWarning />} title="Could not load files" role="alert">
          {messageOf(list.error, 'The file operation failed.')}
        </State>
      ) : paths?.length === 0 ? (
        <State icon={<Files />} title="No files">
          This workspace has no files to display.
        </State>
      ) : (
        <FileTree
          model={model}
          aria-label="Workspace files"
          onClick={(event) => {
            // It ends the search, and another file comes to the place of the one that was found.
            if (search) skipSecondClick(window);
            // A click on the file that is selected already changes no selection, and still means to open it.
            const isPlain = !event.shiftKey && !event.ctrlKey && !event.altKey && !event.metaKey;
            // The place is checked again because a press can begin on a file and end beside the
            // rows.
            if (isPlain && clickedTreePath(event) && pressedAgain.current) open(pressedAgain.current);
          }}
          onPointerDown={notePress}
          // The Enter key clicks, too.
          onKeyDown={notePress}
          renderContextMenu={(item, context) => (
            <FilesContextMenu
              {...{ workSessionId, item, context, byKeyRef }}
              path={joinWorkspacePath(folder, withoutSlash(item.path))}
              onOpen={() => {
                // A folder opens or closes in the tree instead of going to a file tab.
                const entry = model.getItem(item.path);
                if (entry?.isDirectory() && 'toggle' in entry) entry.toggle();
                else open(item.path);
              }}
              onRename={() => changeSelection(() => model.startRenaming(item.path))}
              onDelete={() => {
                // The actions take “src” where the tree has “src/”.
                const path = withoutSlash(item.path);
                // What a link leads to stays where it is.
                const isFolder = item.kind === 'directory' && !list.data?.links.includes(item.path);
                // This path keeps the tree's form, slash included, because tree.remove gets it
                // later.
                setDeletion({
                  path: item.path,
                  name: fileBaseName(path),
                  isFolder,
                  unsavedCount: actions.unsavedCount(path),
                });
                setDeleting(true);
              }}
            />
          )}
        />
      )}
      {deletion && (
        <DeleteEntryDialog
          isOpen={isDeleting}
          deletion={deletion}
          onCancel={() => setDeleting(false)}
          onClosed={() => setDeletion(undefined)}
          onConfirm={async () => {
            setDeleting(false);
            // After a failure the row stays, since the entry is still there. After a success it
            // goes at once, without waiting for a new listing.
            if (!(await actions.trash(withoutSlash(deletion.path)))) return;
            changeSelection(() => tree.remove(deletion.path));
          }}
        />
      )}
    </div>
  );
}
