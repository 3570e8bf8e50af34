import { folderLabel, PaneMemory, type WorkspacePathFolder } from '@vorn/plugin-work-sessions/contracts';
import { Spinner } from '@vorn/ui';
import { clickedTreePath, FileTree, FileTreeHeader, keepTreePlace } from '@vorn/ui/trees';
import { useDeferredValue, useEffect, useEffectEvent, useLayoutEffect, useRef, useState } from 'react';
import type { ChangesTreeSource } from '../stream/DiffTreeBuilder';
import { ChangesTree, pathsOf } from './ChangesTree';

export interface RevealRequest {
  /** As the patch names the file. */
  path: string;
}

interface ChangesFileTreeProps {
  paneId: string;
  source: ChangesTreeSource | null;
  /** As the patch names the files. It does not tell which of them are in conflict. */
  conflicts: readonly string[];
  /** Says why there is no tree. */
  placeholder: string;
  loading: boolean;
  folders: readonly WorkspacePathFolder[];
  folder: string;
  reveal: RevealRequest | undefined;
  onFolderChange: (folder: string) => void;
  onRefresh: () => void;
  onShowItem: (itemId: string) => void;
}

const MANY_FILES = 2000;

/** The trees as panes have left them. */
const trees = new PaneMemory<ChangesTree>(3);

/** The changed files as a tree. Each leads to its lines. */
export function ChangesFileTree({
  paneId,
  source: latestSource,
  conflicts,
  placeholder,
  loading,
  folders,
  folder,
  reveal,
  onFolderChange,
  onRefresh,
  onShowItem,
}: ChangesFileTreeProps) {
  // Of very many files the list and the tree each take a frame of their own. Fewer never differ from the list.
  const laterSource = useDeferredValue(latestSource);
  const source = latestSource && latestSource.pathCount > MANY_FILES ? laterSource : latestSource;
  const [search, setSearch] = useState('');
  const [tree] = useState(() => trees.recall(paneId) ?? new ChangesTree());
  const { model } = tree;
  const showFile = (treePath: string | undefined) => {
    const file = treePath === undefined ? undefined : source?.files.get(treePath);
    if (file) onShowItem(file.itemId);
  };
  const onSelect = useEffectEvent(showFile);
  useLayoutEffect(() => {
    trees.keep(paneId, tree);
    tree.listen((path) => onSelect(path));
    return keepTreePlace(model, tree);
  }, [paneId, tree, model]);
  useLayoutEffect(() => tree.show(source, conflicts), [tree, source, conflicts]);
  // The diffs show first.
  const isDrawn = useDeferredValue(true, false);

  const revealed = useRef<RevealRequest>(undefined);
  useEffect(() => {
    if (!reveal || !source || revealed.current === reveal) return;
    const treePath = pathsOf(source).find((path) => source.files.get(path)?.path === reveal.path);
    if (treePath === undefined) return;
    revealed.current = reveal;
    for (const path of model.getSelectedPaths()) model.getItem(path)?.deselect();
    for (const { index } of treePath.matchAll(/\//g)) {
      const parent = model.getItem(treePath.slice(0, index + 1));
      if (parent && 'expand' in parent) parent.expand();
    }
    model.getItem(treePath)?.select();
    model.scrollToPath(treePath);
  }, [model, reveal, source]);

  const selectedBefore = useRef<string>(undefined);
  const noteSelected = () => (selectedBefore.current = tree.selected);
  return (
    <div data-qa-id="git-changes-tree" className="flex h-full min-h-0 flex-col">
      <FileTreeHeader
        model={model}
        folders={folders.map(({ path }) => ({ path, label: folderLabel(path, folders) }))}
        {...{ folder, onFolderChange, search, onRefresh }}
        onSearchChange={setSearch}
        searchLabel="Search changed files"
        searchDisabled={!source}
        refreshLabel="Refresh changes"
        refreshDisabled={loading}
        isLoading={loading}
      />
      {source ? (
        isDrawn && (
          <FileTree
            model={model}
            aria-label="Changed files"
            onPointerDown={noteSelected}
            // The Enter key clicks, too.
            onKeyDown={noteSelected}
            onClick={(event) => {
              // A click on the file that is selected already changes no selection, and still means to go there.
              const path = clickedTreePath(event);
              const isPlain = !event.shiftKey && !event.ctrlKey && !event.metaKey;
              if (isPlain && path === selectedBefore.current) showFile(path);
            }}
          />
        )
      ) : (
        <p className="flex items-center gap-2 px-3.5 text-xs text-muted-foreground">
          {loading && <Spinner className="size-3" />}
          {placeholder}
        </p>
      )}
    </div>
  );
}
