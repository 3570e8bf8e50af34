import { folderLabel, type WorkspacePathFolder } from '@vorn/plugin-work-sessions/contracts';
import { Spinner } from '@vorn/ui';
import {
  addFileStatuses,
  clickedTreePath,
  FileTree,
  FileTreeHeader,
  type FileTreeModel,
  showFileStatuses,
  updateTreePaths,
  useFileTreeModel,
} from '@vorn/ui/trees';
import { useEffect, useLayoutEffect, useRef, useState } from 'react';
import type { ChangesTreeSource } from '../stream/DiffTreeBuilder';

export interface RevealRequest {
  /** As the patch names the file. */
  path: string;
}

interface ChangesFileTreeProps {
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

type SortEntry = Parameters<Exclude<NonNullable<Parameters<typeof useFileTreeModel>[0]['sort']>, 'default'>>[0];

/** The order of a patch. The tree compares whole paths at first, and later those within a folder. */
const comparePatchOrder = ({ path: one }: SortEntry, { path: other }: SortEntry): number =>
  one === other ? 0 : one < other ? -1 : 1;

const pathsOf = (source: ChangesTreeSource | null, from = 0) => source?.paths.slice(from, source.pathCount) ?? [];

const statusesOf = (source: ChangesTreeSource | null, conflicts: readonly string[], from?: number) =>
  pathsOf(source, from).flatMap((path) => {
    const file = source?.files.get(path);
    const status = file && conflicts.includes(file.path) ? ('conflicted' as const) : file?.status;
    return status ? [{ path, status }] : [];
  });

/** Brings the tree from one source to the next. While files come in, it only grows. */
function applySource(
  model: FileTreeModel,
  before: ChangesTreeSource | null,
  source: ChangesTreeSource | null,
  conflicts: readonly string[],
): void {
  if (before && source?.paths === before.paths) {
    const added = pathsOf(source, before.pathCount);
    if (added.length === 0) return;
    model.batch(added.map((path) => ({ type: 'add', path })));
    addFileStatuses(model, statusesOf(source, conflicts, before.pathCount));
    return;
  }
  updateTreePaths(model, pathsOf(before), pathsOf(source));
  showFileStatuses(model, statusesOf(source, conflicts));
}

/** The changed files as a tree. Each leads to its lines. */
export function ChangesFileTree({
  source,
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
  const [search, setSearch] = useState('');
  const onSelection = useRef<(paths: readonly string[]) => void>(() => {});
  const model = useFileTreeModel({
    paths: [],
    initialExpansion: 'open',
    sort: comparePatchOrder,
    fileTreeSearchMode: 'hide-non-matches',
    onSelectionChange: (paths) => onSelection.current(paths),
  });

  const showFile = (treePath: string | undefined) => {
    const file = treePath === undefined ? undefined : source?.files.get(treePath);
    if (file) onShowItem(file.itemId);
  };
  const selected = useRef<string>(undefined);
  useLayoutEffect(() => {
    onSelection.current = (paths) => {
      const path = paths.length === 1 ? paths[0] : undefined;
      // The tree tells of its selection also when other files come and go.
      const isNew = path !== selected.current;
      selected.current = path;
      if (isNew) showFile(path);
    };
  });

  const applied = useRef<{ source: ChangesTreeSource | null; conflicts: readonly string[] }>({
    source: null,
    conflicts,
  });
  useLayoutEffect(() => {
    const before = applied.current;
    if (before.source !== source) applySource(model, before.source, source, conflicts);
    if (before.conflicts !== conflicts) showFileStatuses(model, statusesOf(source, conflicts));
    applied.current = { source, conflicts };
  }, [model, source, conflicts]);

  const revealed = useRef<RevealRequest>(undefined);
  useEffect(() => {
    if (!reveal || !source || revealed.current === reveal) return;
    const treePath = pathsOf(source).find((path) => source.files.get(path)?.path === reveal.path);
    if (treePath === undefined) return;
    revealed.current = reveal;
    for (const path of model.getSelectedPaths()) model.getItem(path)?.deselect();
    model.getItem(treePath)?.select();
    model.scrollToPath(treePath);
  }, [model, reveal, source]);

  const selectedBefore = useRef<string>(undefined);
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
        <FileTree
          model={model}
          aria-label="Changed files"
          onPointerDown={() => (selectedBefore.current = selected.current)}
          onClick={(event) => {
            // A click on the file that is selected already changes no selection, and still means to go there.
            const path = clickedTreePath(event);
            const isPlain = !event.shiftKey && !event.ctrlKey && !event.metaKey;
            if (isPlain && path === selectedBefore.current) showFile(path);
          }}
        />
      ) : (
        <p className="flex items-center gap-2 px-3.5 text-xs text-muted-foreground">
          {loading && <Spinner className="size-3" />}
          {placeholder}
        </p>
      )}
    </div>
  );
}
