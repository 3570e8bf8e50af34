import type { DomainObjectHandle } from '@vorn/kernel';
import { useContextKey, useDomainObject, useDomainState, useSyncedValue } from '@vorn/kernel/react';
import {
  type Pane,
  PaneMemory,
  type PaneProps,
  panesObject,
  pathGlob,
  resolveWorkspacePath,
  watchFileChanges,
  type WorkspacePathFolder,
} from '@vorn/plugin-work-sessions/contracts';
import {
  ChangedOnDiskDialog,
  CloseFileTabDialog,
  Empty,
  EmptyDescription,
  EmptyHeader,
  EmptyIcon,
  EmptyTitle,
  Spinner,
} from '@vorn/ui';
import { FileQuestion, FileWarning } from 'lucide-react';
import {
  type ComponentType,
  type ReactNode,
  useCallback,
  useEffect,
  useEffectEvent,
  useLayoutEffect,
  useRef,
  useState,
} from 'react';
import { documentsObject, fileBaseName, joinWorkspacePath, openFilesObject } from '../../contracts';
import { openFileInSession } from '../../shared/openFileInSession';
import { type FileDocument, isDirty, isNotebookPath } from '../document/documentState';
import { FileDocumentController, type OpenRequest } from '../document/FileDocumentController';
import { FileEditorView } from '../editor/FileEditorView';
import { useExternalEditorTargets } from '../external-editors/openTargets';
import { folderQuery, useFilesServices } from '../services';
import { FileBar } from './FileBar';
import { SaveChangesDialog } from './FileDialogs';
import { FileNotice, FileNotices } from './FileNotices';
import type { PaneTarget } from './paneLocation';
import { type FileViewProps, fileViewers } from './viewers';

const REFRESH_DELAY_MS = 200;

const UNSUPPORTED = {
  binary: 'This binary file cannot be previewed.',
  'too-large': 'This file is too large to preview.',
  'preview-deferred': 'Preview support for this file type is not available yet.',
  'invalid-table': 'This file is not a valid Parquet table.',
};

function requireObject<Handle extends DomainObjectHandle>(handle: Handle | null): Handle {
  if (!handle) throw new Error('Files are unavailable.');
  return handle;
}

export const Message = ({ icon, title, children }: { icon: ReactNode; title?: string; children: ReactNode }) => (
  <Empty className="min-h-0 flex-1">
    <EmptyHeader>
      <EmptyIcon variant="icon">{icon}</EmptyIcon>
      {title && <EmptyTitle>{title}</EmptyTitle>}
      <EmptyDescription>{children}</EmptyDescription>
    </EmptyHeader>
  </Empty>
);

/** A view whose code comes when the first such file is shown. */
function LateView({ load, ...props }: FileViewProps & { load: () => Promise<ComponentType<FileViewProps>> }) {
  const [loaded, setLoaded] = useState<{ View: ComponentType<FileViewProps> } | { failure: unknown }>();
  useEffect(() => {
    let isCurrent = true;
    load().then(
      (View) => isCurrent && setLoaded({ View }),
      (failure: unknown) => isCurrent && setLoaded({ failure }),
    );
    return () => void (isCurrent = false);
  }, [load]);
  if (!loaded) return <Opening />;
  if ('failure' in loaded) {
    return (
      <Message icon={<FileWarning />} title="Could not show the file">
        A part of the program could not be loaded. Close the tab and open the file again.
      </Message>
    );
  }
  return <loaded.View {...props} />;
}

/** Most files are there before anyone could read this. */
const Opening = () => (
  <div
    role="status"
    className="flex min-h-0 flex-1 items-center justify-center gap-2 text-muted-foreground transition-opacity delay-300 starting:opacity-0"
  >
    <Spinner /> Opening file…
  </div>
);

interface FileViewPaneProps {
  workSessionId: string;
  pane: Pane;
  folders: readonly WorkspacePathFolder[];
  target: PaneTarget;
  keyboardRef: PaneProps['keyboardRef'];
}

/** Whether a pane's file was shown as what it means, or as its source. */
const looks = new PaneMemory<Pick<FileDocument, 'selectedPath' | 'rendered'>>(100);

function useController({ workSessionId, pane, target }: FileViewPaneProps): FileDocumentController {
  const { sdk, registry } = useFilesServices();
  const [controller] = useState(() => {
    const address = { workSessionId, paneId: pane.id };
    const documents = () => requireObject(sdk.domainObjects.get(documentsObject)).methods;
    const openFiles = () => requireObject(sdk.domainObjects.get(openFilesObject)).methods;
    const created = new FileDocumentController(
      {
        saves: registry.savesOf(workSessionId, pane.id),
        read: async (file) =>
          isNotebookPath(file.relativePath)
            ? { kind: 'unsupported', reason: 'preview-deferred', byteLength: 0 }
            : documents().read(file),
        write: async (file) => documents().write(file),
        keepText: async (text) => openFiles().keepText({ ...address, text }),
        changeKeptText: async (change) => openFiles().changeKeptText({ ...address, change }),
        keptText: async () => openFiles().keptText(address),
      },
      target.file ? requestOf(target, target.file) : undefined,
    );
    const look = looks.recall(pane.id);
    if (look && look.selectedPath === created.getState().selectedPath) created.setRendered(look.rendered);
    return created;
  });
  useEffect(() => {
    void controller.resume();
    return () => {
      const { selectedPath, rendered } = controller.getState();
      looks.keep(pane.id, { selectedPath, rendered });
      controller.dispose();
    };
  }, [controller, pane.id]);
  return controller;
}

const requestOf = ({ line, column }: PaneTarget, file: NonNullable<PaneTarget['file']>): OpenRequest => ({
  ...file,
  ...(line !== undefined && { revealLine: line, ...(column !== undefined && { revealColumn: column }) }),
});

/** One file: its bar, and below it the view that fits it. */
export function FileView(props: FileViewPaneProps) {
  const { workSessionId, pane, folders, target, keyboardRef } = props;
  const { sdk, queries, registry } = useFilesServices();
  const panes = useDomainObject(panesObject);
  const controller = useController(props);
  const document = useSyncedValue(controller.subscribe, controller.getState);
  const { selectedPath, workspaceDirectory, file } = document;
  const dirty = isDirty(document);
  const path = workspaceDirectory && selectedPath ? joinWorkspacePath(workspaceDirectory, selectedPath) : null;
  const hasOwnWindow = useContextKey('kernel/secondaryWindow');
  const isActiveInSession =
    useDomainState(panesObject, ({ byWorkSession }) => byWorkSession[workSessionId]?.activePaneId === pane.id) ?? false;
  // Elsewhere another pane may be the active one meanwhile.
  const isActive = hasOwnWindow || isActiveInSession;

  const address = workspaceDirectory && selectedPath ? { workspaceDirectory, relativePath: selectedPath } : null;
  const targets = useExternalEditorTargets({ sdk }, address);

  /** What waits until the person has said what becomes of the changes. */
  const [pending, setPending] = useState<{ run: () => void }>();
  const [closing, setClosing] = useState<{ answer: (mayClose: boolean) => void }>();

  const save = async (force = false) => {
    const { draft, workspaceDirectory: folder } = controller.getState();
    const isSaved = await controller.save(draft, force);
    if (isSaved && folder) void queries.invalidateQueries({ queryKey: folderQuery('git-status', folder) });
    return isSaved;
  };
  const runPending = () => {
    pending?.run();
    setPending(undefined);
  };

  // Opens what the pane's record names, once for each request.
  const opened = useRef<string>(undefined);
  const request = target.file && JSON.stringify([target.file, target.line, target.column, target.revealRequest]);
  const navigate = useEffectEvent(() => {
    const { file: wanted } = target;
    if (!request || !wanted || opened.current === request) return;
    const isSameFile = wanted.relativePath === selectedPath && wanted.workspaceDirectory === workspaceDirectory;
    opened.current = request;
    const open = () => void controller.open(requestOf(target, wanted));
    // Another line of the text that is being edited is shown at once.
    if (isSameFile && file && target.line !== undefined) controller.reveal(target.line, target.column);
    // Asked for by another part of the program, so the question comes as an answer to that.
    else if (controller.dirty) queueMicrotask(() => setPending({ run: open }));
    else open();
  });
  useEffect(() => navigate(), [request]);

  useLayoutEffect(() => {
    const access = {
      get path() {
        const now = controller.getState();
        return now.workspaceDirectory && now.selectedPath
          ? joinWorkspacePath(now.workspaceDirectory, now.selectedPath)
          : null;
      },
      get dirty() {
        return controller.dirty;
      },
      get saving() {
        return controller.getState().saving;
      },
      relocate(next: string) {
        const place = resolveWorkspacePath(folders, next);
        if (!place?.relativePath || controller.getState().loading || !controller.getState().file) return;
        controller.relocate(place);
        // The pane's record follows, and asks for nothing new.
        opened.current = JSON.stringify([place, target.line, target.column, target.revealRequest]);
      },
      confirmClose: () => new Promise<boolean>((answer) => setClosing({ answer })),
    };
    return registry.register(workSessionId, pane.id, access);
  }, [registry, controller, workSessionId, pane.id, folders, target]);

  const { saving } = document;
  useEffect(() => {
    registry.publishPane(workSessionId, pane.id);
  }, [registry, workSessionId, pane.id, path, dirty, saving]);

  useEffect(() => {
    if (!path) return undefined;
    let timer: ReturnType<typeof setTimeout> | undefined;
    const stop = watchFileChanges(sdk, { includes: [pathGlob(path)], types: ['create', 'update'] }, () => {
      clearTimeout(timer);
      timer = setTimeout(() => void controller.refresh(), REFRESH_DELAY_MS);
    });
    return () => {
      clearTimeout(timer);
      void stop();
    };
  }, [sdk, controller, path]);

  const onKeyDown = useEffectEvent((event: KeyboardEvent) => {
    if (!isActive || !(event.metaKey || event.ctrlKey) || event.key.toLowerCase() !== 's') return;
    event.preventDefault();
    if (controller.dirty) void save();
  });
  useEffect(() => {
    const listener = (event: KeyboardEvent) => onKeyDown(event);
    window.addEventListener('keydown', listener);
    return () => window.removeEventListener('keydown', listener);
  }, []);

  const openFile = useCallback(
    (relativePath: string) => {
      if (!panes || !workspaceDirectory) return;
      const wanted = joinWorkspacePath(workspaceDirectory, relativePath);
      void openFileInSession(panes, { workSessionId, path: wanted }).catch(() => {});
    },
    [panes, workSessionId, workspaceDirectory],
  );

  const view = () => {
    if (target.isOutside) {
      return (
        <Message icon={<FileQuestion />} title="Could not open the file">
          This file is outside the current workspace.
        </Message>
      );
    }
    if (document.error) {
      return (
        <Message icon={<FileWarning />} title="Could not open the file">
          {document.error}
        </Message>
      );
    }
    if (!file || !selectedPath || !workspaceDirectory) return <Opening />;
    const viewer = fileViewers.find(({ takes }) => takes(document, selectedPath));
    if (viewer) {
      const { load } = viewer;
      const shown = { workSessionId, paneId: pane.id, workspaceDirectory, document, controller, openFile, keyboardRef };
      return <LateView key={selectedPath} load={load} relativePath={selectedPath} {...shown} />;
    }
    if (file.kind !== 'text') {
      const reason = file.kind === 'unsupported' ? file.reason : 'preview-deferred';
      return <Message icon={<FileWarning />}>{UNSUPPORTED[reason]}</Message>;
    }
    return (
      <FileEditorView
        key={document.openedPath}
        paneId={pane.id}
        controller={controller}
        name={fileBaseName(selectedPath)}
        editable={Boolean(file.revision)}
        textKey={`${document.openedPath}:${document.editorRevision ?? 'readonly'}:${document.reloadVersion}`}
        revealLine={document.revealLine}
        revealColumn={document.revealColumn}
        revealRequest={target.revealRequest}
        keyboardRef={keyboardRef}
      />
    );
  };

  return (
    <div data-qa-id="file-pane" className="flex h-full min-h-0 flex-col">
      {selectedPath && <FileBar {...{ document, controller, targets }} dirty={dirty} onSave={() => void save()} />}
      {targets.error && <FileNotice isError>{targets.error}</FileNotice>}
      <FileNotices document={document} />
      {view()}
      {pending && (
        <SaveChangesDialog
          onCancel={() => {
            opened.current = undefined;
            setPending(undefined);
          }}
          onDiscard={() => {
            controller.discard();
            runPending();
          }}
          onSave={async () => {
            if (await save()) runPending();
          }}
        />
      )}
      {closing && (
        <CloseFileTabDialog
          title={pane.title || fileBaseName(selectedPath ?? '')}
          onCancel={() => {
            closing.answer(false);
            setClosing(undefined);
          }}
          onDiscard={async () => {
            controller.discard();
            closing.answer(true);
            setClosing(undefined);
          }}
          onSave={async () => {
            if (controller.dirty && !(await save())) {
              return controller.getState().saveError ?? 'Resolve the file conflict before closing.';
            }
            closing.answer(true);
            setClosing(undefined);
            return null;
          }}
        />
      )}
      {document.conflict && (
        <ChangedOnDiskDialog
          onCancel={() => controller.setConflict(false)}
          onReload={() => {
            controller.setConflict(false);
            if (pending) {
              controller.discard();
              runPending();
            } else if (workspaceDirectory && selectedPath) {
              void controller.open({ workspaceDirectory, relativePath: selectedPath, forceReload: true });
            }
          }}
          onOverwrite={async () => {
            if (await save(true)) runPending();
            // The pane says why.
            else controller.setConflict(false);
          }}
        />
      )}
    </div>
  );
}
