import type { FileDiffMetadata } from '@pierre/diffs';
import { useQuery } from '@tanstack/react-query';
import { messageOf, requireObject } from '@vorn/kernel';
import { useDomainObject, useDomainState, useSdk } from '@vorn/kernel/react';
import { showToast, themeObject } from '@vorn/plugin-shell/contracts';
import {
  PaneMemory,
  type PaneProps,
  primaryFolderOf,
  resolveWorkspacePath,
  withPrimaryFolder,
  type WorkspacePathFolder,
  workspacesObject,
} from '@vorn/plugin-work-sessions/contracts';
import { mergeClasses, ResizableHandle, ResizablePanel, ResizablePanelGroup } from '@vorn/ui';
import { DiffHighlighterProvider, type DiffTheme } from '@vorn/ui/diffs';
import { defaultAppearance, effectiveTheme } from '@vorn/ui/themes';
import { FolderX } from 'lucide-react';
import { useCallback, useEffect, useLayoutEffect, useMemo, useRef, useState, useSyncExternalStore } from 'react';
import { flushSync } from 'react-dom';
import { CHANGES_PANE_METADATA_KEYS, conflictedFiles, repositoryObject } from '../../../contracts';
import { repositoryTypeQuery, statusQuery } from '../../queries/gitQueries';
import { useInitRepository } from '../../useInitRepository';
import { publishCount } from '../countedChanges';
import { useChangesAutoRefresh } from '../refresh/useChangesAutoRefresh';
import { VisibilityTracker } from '../refresh/VisibilityTracker';
import { StreamedWorkingTreeDiff } from '../stream/StreamedWorkingTreeDiff';
import { ChangesFileTree } from '../tree/ChangesFileTree';
import { ChangesNotice, Notice, treePlaceholder } from './ChangesNotice';
import { ChangesStatusBar } from './ChangesStatusBar';
import { DiffList, type DiffListHandle } from './DiffList';
import { DiffSettingsMenu } from './DiffSettingsMenu';
import { useFileActions } from './useFileActions';
import { useDiffOptions, useTreePanel } from './viewSettings';

/** The folders that the session works in. They keep their identity until one of them changes. */
function useSessionFolders({ workspaceId, directory }: Pick<PaneProps, 'workspaceId' | 'directory'>) {
  const workspace = useDomainState(workspacesObject, ({ workspaces }) =>
    workspaces.find(({ id }) => id === workspaceId),
  );
  const folders = JSON.stringify(workspaceId === null ? [] : withPrimaryFolder(workspace?.folders ?? [], directory));
  return useMemo(() => JSON.parse(folders) as WorkspacePathFolder[], [folders]);
}

const plainTheme: DiffTheme = { mode: 'light', codeTheme: effectiveTheme(defaultAppearance, 'light').codeTheme };

const useDiffTheme = (): DiffTheme =>
  useDomainState(
    themeObject,
    ({ mode, codeTheme }) => ({ mode, codeTheme }),
    (one, other) => one.mode === other.mode && one.codeTheme === other.codeTheme,
  ) ?? plainTheme;

/** The uncommitted changes of one of the session's folders. */
export function ChangesPaneRoot(props: PaneProps) {
  const folders = useSessionFolders(props);
  const { codeTheme, mode } = useDiffTheme();
  const primary = primaryFolderOf(folders);
  if (!primary) {
    return (
      <Notice
        icon={<FolderX />}
        title="No workspace"
        description="Open a workspace session to review its uncommitted changes."
      />
    );
  }
  return (
    <DiffHighlighterProvider codeTheme={codeTheme}>
      <ChangesPane {...props} folders={folders} primaryFolder={primary.path} theme={{ codeTheme, mode }} />
    </DiffHighlighterProvider>
  );
}

/** What the agent's tool asks the pane to show. */
function useRequestedFile({ metadata }: PaneProps['pane'], folders: readonly WorkspacePathFolder[]) {
  const folder = metadata[CHANGES_PANE_METADATA_KEYS.workspaceDirectory];
  const path = metadata[CHANGES_PANE_METADATA_KEYS.revealPath];
  const request = metadata[CHANGES_PANE_METADATA_KEYS.revealRequest];
  return useMemo(
    () => ({ request, folder: folders.find((known) => known.path === folder)?.path, path: request && path }),
    [request, folder, path, folders],
  );
}

/** The changes as panes have shown them. */
const shownDiffs = new PaneMemory<StreamedWorkingTreeDiff>(3);
/** What the agent asked panes to show last, and has been shown. */
const shownRequests = new PaneMemory<string | undefined>(100);

const NO_FILES: readonly string[] = [];

interface ChangesPaneProps extends PaneProps {
  folders: readonly WorkspacePathFolder[];
  primaryFolder: string;
  theme: DiffTheme;
}

function ChangesPane({ workSessionId, pane, folders, primaryFolder, theme, keyboardRef }: ChangesPaneProps) {
  const sdk = useSdk();
  const [diff] = useState(
    () =>
      shownDiffs.recall(pane.id) ??
      new StreamedWorkingTreeDiff(async (file) => {
        return requireObject(sdk.domainObjects, repositoryObject, "Git isn't available.").methods.getDiffContents(file);
      }),
  );

  const requested = useRequestedFile(pane, folders);
  const [lastRequest, setLastRequest] = useState(requested.request);
  const [chosenFolder, setChosenFolder] = useState(requested.folder);
  const [wantedPath, setWantedPath] = useState(() =>
    shownRequests.recall(pane.id) === requested.request ? undefined : requested.path,
  );
  if (requested.request !== lastRequest) {
    setLastRequest(requested.request);
    setWantedPath(requested.path);
    if (requested.folder) setChosenFolder(requested.folder);
  }
  const folder = folders.find(({ path }) => path === chosenFolder)?.path ?? primaryFolder;

  const [unlimitedFolder, setUnlimitedFolder] = useState<string>();
  const unlimited = unlimitedFolder === folder;
  if (unlimitedFolder !== undefined && !unlimited) setUnlimitedFolder(undefined);

  const state = useSyncExternalStore(diff.subscribe, diff.getState);
  const { items, refreshing, loadState, error, diffStats } = state;
  const loading = refreshing || loadState === 'fetching' || loadState === 'streaming';
  useEffect(() => {
    shownDiffs.keep(pane.id, diff);
    diff.open({ directory: folder, unlimited });
    return () => diff.close();
  }, [diff, pane.id, folder, unlimited]);

  useEffect(
    () => (diffStats && loadState === 'ready' ? publishCount(folder, diffStats) : undefined),
    [folder, diffStats, loadState],
  );

  const git = useDomainObject(repositoryObject);
  const { data: repository } = useQuery(repositoryTypeQuery(git, folder));
  const { data: conflicts = NO_FILES } = useQuery({ ...statusQuery(git, folder), select: conflictedFiles });
  const top = repository?.kind === 'regular' ? repository.topLevelWorkingDirectory : undefined;
  const reveal = useMemo(() => {
    if (!wantedPath || top === undefined) return undefined;
    // The patch counts from the top of the repository.
    const place = resolveWorkspacePath([{ path: top, isPrimary: true }], `${folder}/${wantedPath}`);
    return { path: place?.relativePath ?? wantedPath, request: lastRequest };
  }, [wantedPath, top, folder, lastRequest]);
  useEffect(() => {
    if (!reveal) return undefined;
    let isLatest = true;
    // A file without changes is not waited for: the list would jump to it whenever it gets some.
    void diff.settle().then(() => {
      if (!isLatest) return;
      shownRequests.keep(pane.id, reveal.request);
      setWantedPath(undefined);
    });
    return () => void (isLatest = false);
  }, [diff, pane.id, reveal]);

  const root = useRef<HTMLDivElement>(null);
  const [visibility] = useState(() => new VisibilityTracker());
  useEffect(() => (root.current ? visibility.attach(root.current) : undefined), [visibility]);
  useChangesAutoRefresh({ directory: folder, refresh: diff.refresh, paused: error?.status === 413, visibility });

  const list = useRef<DiffListHandle>(null);

  const [room, setRoom] = useState(0);
  useLayoutEffect(() => {
    const observer = new ResizeObserver(([entry]) => setRoom(entry?.contentRect.width ?? 0));
    if (root.current) {
      setRoom(root.current.clientWidth);
      observer.observe(root.current);
    }
    return () => observer.disconnect();
  }, []);
  const tree = useTreePanel(room);
  const showItem = (id: string) => {
    diff.expandItem(id);
    list.current?.showItem(id);
    if (!tree.coversDiffs) return;
    const hadKeyboard = root.current?.contains(document.activeElement);
    queueMicrotask(() => {
      flushSync(tree.toggle);
      if (hadKeyboard) list.current?.focus();
    });
  };
  const [look, changeLook] = useDiffOptions();
  const actions = useFileActions({ workSessionId, folder, folders });
  const loadFiles = useCallback(
    (fileDiff: FileDiffMetadata) =>
      diff.loadFiles(fileDiff).catch((error: unknown) => {
        showToast(sdk, { level: 'error', title: "Couldn't show the unchanged lines", description: messageOf(error) });
        throw error;
      }),
    [diff, sdk],
  );
  const { isPending: isInitializing, init } = useInitRepository();

  return (
    <ResizablePanelGroup ref={root} data-qa-id="git-changes-pane" className="relative">
      <ResizablePanel className="relative flex flex-col overflow-visible">
        <ChangesStatusBar
          state={state}
          loading={loading}
          onToggleFiles={() => diff.collapseAll(!state.isCollapsed)}
          isTreeCollapsed={tree.isCollapsed}
          onToggleTree={tree.toggle}
        >
          <DiffSettingsMenu options={look} onChange={changeLook} />
        </ChangesStatusBar>
        <div className="min-h-0 flex-1" inert={tree.coversDiffs}>
          {items.length > 0 ? (
            <DiffList
              key={state.viewerKey}
              ref={list}
              {...{ ...theme, items, look, loadFiles, actions }}
              name={`${pane.id} ${state.viewerKey}`}
              onToggle={(id) => diff.toggleItemCollapsed(id)}
              containerRef={keyboardRef}
            />
          ) : (
            <ChangesNotice
              state={state}
              isInitializing={isInitializing}
              onInitialize={() => void init(folder, () => void diff.refresh())}
              onShowAnyway={() => setUnlimitedFolder(folder)}
              onReload={() => void diff.refresh()}
            />
          )}
        </div>
        {tree.resize && (
          <ResizableHandle
            ariaLabel="Resize file tree"
            qaId="git-changes-tree-resize"
            onResize={tree.resize}
            // At the pane's edge it would be cut off.
            className={tree.isCollapsed ? 'right-0' : undefined}
          />
        )}
      </ResizablePanel>
      <ResizablePanel
        width={tree.coversDiffs ? '100%' : tree.width}
        inert={tree.isCollapsed}
        className={mergeClasses(
          !tree.isCollapsed && 'border-l border-border-subtle',
          tree.coversDiffs && 'absolute inset-x-0 top-control bottom-0 z-10 border-l-0 bg-background',
        )}
      >
        <ChangesFileTree
          source={state.treeSource}
          conflicts={conflicts}
          placeholder={treePlaceholder(state)}
          reveal={reveal}
          {...{ loading, folders, folder }}
          onFolderChange={setChosenFolder}
          onRefresh={() => void diff.refresh()}
          onShowItem={showItem}
        />
      </ResizablePanel>
    </ResizablePanelGroup>
  );
}
