/*
 * Joins the diff of one folder to the list of files, the file tree and the status bar. The chosen
 * folder drives everything: the diff, the git status with its conflicts, the published count and
 * the automatic refresh. One VisibilityTracker, attached to the root element, tells the last two
 * whether the pane is in view. The measured width of that same element goes to the tree panel,
 * which may cover the diffs; choosing a file there then has to uncover the list before it can take
 * the focus.
 */
import type { FileDiffMetadata } from '@pierre/diffs';
import { useQuery } from '@tanstack/react-query';
import { messageOf } from '@vorn/kernel';
import { useDomainObject, useSdk } from '@vorn/kernel/react';
import { showToast } from '@vorn/plugin-shell/contracts';
import { folderLabel, type PaneProps, type WorkspacePathFolder } from '@vorn/plugin-work-sessions/contracts';
import { mergeClasses, ResizableHandle, ResizablePanel, ResizablePanelGroup } from '@vorn/ui';
import type { DiffTheme } from '@vorn/ui/diffs';
import { useCallback, useEffect, useLayoutEffect, useRef, useState } from 'react';
import { flushSync } from 'react-dom';
import { explainUnderWay, repositoryObject } from '../../../contracts';
import { statusQuery } from '../../queries/gitQueries';
import { useInitRepository } from '../../useInitRepository';
import { usePublishedCount } from '../countedChanges';
import { useChangesAutoRefresh } from '../refresh/useChangesAutoRefresh';
import { VisibilityTracker } from '../refresh/VisibilityTracker';
import { ChangesFileTree } from '../tree/ChangesFileTree';
import { ChangesNotice, treePlaceholder } from './ChangesNotice';
import { ChangesStatusBar } from './ChangesStatusBar';
import { ConflictList } from './ConflictList';
import { DiffList, type DiffListHandle } from './DiffList';
import { DiffSettingsMenu } from './DiffSettingsMenu';
import { useFileActions } from './useFileActions';
import { useDiffOptions, useTreePanel } from './viewSettings';
import { useReveal, useWantedFile } from './useWantedFile';
import { useWorkingTreeDiff } from './useWorkingTreeDiff';

/**
 * One shared array, so that the conflicts prop keeps its identity between renders while there is
 * no status. A literal in the component would be a new array each time.
 */
const NO_FILES: readonly string[] = [];

interface ChangesPaneProps extends PaneProps {
  folders: readonly WorkspacePathFolder[];
  primaryFolder: string;
  theme: DiffTheme;
}

export function ChangesPane({ workSessionId, pane, folders, primaryFolder, theme, keyboardRef }: ChangesPaneProps) {
  const sdk = useSdk();
  // The folder comes from this hook and not straight from primaryFolder, since the user or a
  // wanted file can choose another one.
  const { folder, chooseFolder, wanted, forgetWanted } = useWantedFile(pane, folders, primaryFolder);
  const { diff, state, showAnyway } = useWorkingTreeDiff(pane.id, folder);
  const { items, refreshing, loadState, diffStats, error } = state;
  // A refresh counts as loading even when an earlier diff is ready, so the spinner can stand
  // beside a list that stays in place.
  const loading = refreshing || loadState === 'fetching' || loadState === 'streaming';

  const git = useDomainObject(repositoryObject);
  // The query has no data before its first answer. Null stands for that, and leaves the conflict
  // list out.
  const { data: status = null } = useQuery(statusQuery(git, folder));
  const conflicts = status?.conflicts ?? NO_FILES;
  const underWay = explainUnderWay(status);
  const reveal = useReveal({ diff, paneId: pane.id, folder, wanted, forgetWanted });

  const root = useRef<HTMLDivElement>(null);
  // The initializer function makes one tracker for the life of the pane; the effect below and both
  // hooks must share it.
  const [visibility] = useState(() => new VisibilityTracker());
  // Effects run after React has set the refs, so the root element exists here. What attach returns
  // becomes the cleanup.
  useEffect(() => (root.current ? visibility.attach(root.current) : undefined), [visibility]);
  // Totals of an unfinished diff are held back: null makes usePublishedCount withdraw the folder's
  // entry until the load state is "ready".
  usePublishedCount(folder, loadState === 'ready' ? diffStats : null, visibility);
  // After a 413 the automatic refresh pauses, and the notice offers "Show anyway" and "Reload"
  // instead.
  useChangesAutoRefresh({ directory: folder, refresh: diff.refresh, paused: error?.status === 413, visibility });

  const list = useRef<DiffListHandle>(null);

  const [room, setRoom] = useState(0);
  // The first width is read in a layout effect, so the render with the real width happens before
  // the browser paints. Without it the tree would first be laid out for a width of 0. Later
  // changes come from the observer.
  useLayoutEffect(() => {
    const observer = new ResizeObserver(([entry]) => setRoom(entry?.contentRect.width ?? 0));
    if (root.current) {
      setRoom(root.current.clientWidth);
      observer.observe(root.current);
    }
    return () => observer.disconnect();
  }, []);
  const tree = useTreePanel(room);
  // The order matters: the file is expanded first, then the list is told to show it. If the tree
  // doesn't cover the diffs, nothing more is needed.
  const showItem = (id: string) => {
    diff.expandItem(id);
    list.current?.showItem(id);
    if (!tree.coversDiffs) return;
    // Read before the tree closes, because the closed panel is inert and loses the focus. If the
    // focus was outside the pane, it isn't taken from there.
    const hadKeyboard = root.current?.contains(document.activeElement);
    // While the tree covers the diffs, their container is inert and can't be focused. flushSync
    // renders the closed state at once, so that focus() in the next line works; the microtask
    // moves it out of the running event handler, as flushSync must not run while React is
    // rendering.
    queueMicrotask(() => {
      flushSync(tree.toggle);
      if (hadKeyboard) list.current?.focus();
    });
  };
  const [look, changeLook] = useDiffOptions();
  const actions = useFileActions({ workSessionId, folder, folders });
  // The callback keeps its identity as long as diff and sdk stay the same, so DiffList doesn't get
  // a new prop on each render.
  const loadFiles = useCallback(
    (fileDiff: FileDiffMetadata) =>
      diff.loadFiles(fileDiff).catch((error: unknown) => {
        showToast(sdk, { level: 'error', title: "Couldn't show the unchanged lines", description: messageOf(error) });
        // The toast informs the user, but the caller still has to see the promise fail; without
        // this line it would get undefined as if the files had loaded.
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
          folder={folders.length > 1 ? { name: folderLabel(folder, folders), path: folder } : undefined}
          onToggleFiles={() => diff.collapseAll(!state.isCollapsed)}
          isTreeCollapsed={tree.isCollapsed}
          onToggleTree={tree.toggle}
        >
          <DiffSettingsMenu options={look} onChange={changeLook} />
        </ChangesStatusBar>
        {underWay && (
          <p role="status" className="flex-none border-t border-border-subtle px-3 py-2 text-xs text-muted-foreground">
            {underWay}
          </p>
        )}
        {conflicts.length > 0 && (
          <ConflictList key={folder} folder={folder} paths={conflicts} deletedOn={status?.deletedOn} />
        )}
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
              onShowAnyway={showAnyway}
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
          paneId={pane.id}
          source={state.treeSource}
          conflicts={conflicts}
          placeholder={treePlaceholder(state)}
          // Until then the tree shows another folder, which may have a file of that name.
          reveal={state.directory === folder ? reveal : undefined}
          {...{ loading, folders, folder }}
          onFolderChange={chooseFolder}
          onRefresh={() => void diff.refresh()}
          onShowItem={showItem}
        />
      </ResizablePanel>
    </ResizablePanelGroup>
  );
}
