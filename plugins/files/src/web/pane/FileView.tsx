/*
 * Shows the file that the pane's target names, and guards unsaved changes when the pane is to show
 * another file or close. The controller holds the document, and `navigate` turns a new target into
 * an open, a reveal or a relocate. What would lose changes waits in `pending` or `closing` until a
 * dialog is answered. If the save chosen there meets a conflict, it goes on waiting, and the
 * conflict dialog finishes it. Through the registry, other code can read the pane's state,
 * relocate its document or ask whether it may close.
 */
import { useSyncedValue } from '@vorn/kernel/react';
import {
  type Pane,
  type PaneProps,
  pathGlob,
  resolveWorkspacePath,
  watchFileChanges,
  watchReturns,
  type WorkspacePathFolder,
} from '@vorn/plugin-work-sessions/contracts';
import { ChangedOnDiskDialog, CloseFileTabDialog, OncePaused } from '@vorn/ui';
import { useEffect, useEffectEvent, useLayoutEffect, useRef, useState } from 'react';
import { fileBaseName, joinWorkspacePath } from '../../contracts';
import { type FileDocument, isDirty } from '../document/documentState';
import type { FileDocumentController } from '../document/FileDocumentController';
import { useExternalEditorTargets } from '../external-editors/openTargets';
import { folderQuery, useFilesServices } from '../services';
import { FileBar } from './FileBar';
import { FileBody } from './FileBody';
import { EmptyWorkspaceDialog, SaveChangesDialog } from './FileDialogs';
import { FileNotice, FileNotices } from './FileNotices';
import type { PaneTarget } from './paneLocation';
import { UnsavedElsewhere } from './UnsavedElsewhere';
import { requestOf, useFileController } from './useFileController';
import { useSaveKey } from './useSaveKey';

/**
 * Counted from the last event of a burst: writes at 0, 50 and 120 ms lead to one refresh at 320
 * ms.
 */
const REFRESH_DELAY_MS = 200;

export interface FileViewPaneProps {
  workSessionId: string;
  pane: Pane;
  folders: readonly WorkspacePathFolder[];
  target: PaneTarget;
  keyboardRef: PaneProps['keyboardRef'];
}

const pathOf = ({ workspaceDirectory, selectedPath }: FileDocument): string | null =>
  workspaceDirectory && selectedPath ? joinWorkspacePath(workspaceDirectory, selectedPath) : null;

/** Reads the file again when something else has written it, and tells when it is gone. */
function useFileOnDisk(
  path: string | null,
  { workSessionId, pane }: FileViewPaneProps,
  controller: FileDocumentController,
): void {
  const { sdk, gone } = useFilesServices();
  // An effect event sees the current session and pane without being a dependency, so a new pane
  // object with the same id does not start the effects again.
  const look = useEffectEvent(() => gone.look(workSessionId, pane));
  useEffect(() => {
    if (!path) return undefined;
    const tell = () => controller.setGone(gone.get().has(pane.id));
    // The first look may end after the path has changed or the pane has closed. Its answer must
    // not reach the controller then.
    let isShown = true;
    void look().then(() => isShown && tell());
    const stop = gone.subscribe(tell);
    return () => {
      isShown = false;
      stop();
    };
  }, [gone, controller, path, pane.id]);
  useEffect(() => {
    if (!path) return undefined;
    let timer: ReturnType<typeof setTimeout> | undefined;
    // Deletion is not among the types here, as `gone` tells of that. `create` is needed for a file
    // that comes back or was missing when it was opened.
    const stop = watchFileChanges(sdk, { includes: [pathGlob(path)], types: ['create', 'update'] }, () => {
      clearTimeout(timer);
      timer = setTimeout(() => void controller.refresh(), REFRESH_DELAY_MS);
    });
    // Looks at the disk without waiting for an event, because some drives send none.
    const stopReturns = watchReturns(sdk, () => {
      void look();
      void controller.refresh();
    });
    return () => {
      clearTimeout(timer);
      void stopReturns();
      void stop();
    };
  }, [sdk, controller, path]);
}

/** One file: its bar, and below it the view that fits it. */
export function FileView(props: FileViewPaneProps) {
  const { workSessionId, pane, folders, target } = props;
  const { sdk, queries, registry } = useFilesServices();
  const controller = useFileController(props);
  const document = useSyncedValue(controller.subscribe, controller.getState);
  const { selectedPath, workspaceDirectory, file } = document;
  const dirty = isDirty(document);
  const path = pathOf(document);
  const address = workspaceDirectory && selectedPath ? { workspaceDirectory, relativePath: selectedPath } : null;
  const targets = useExternalEditorTargets({ sdk }, address);

  /** What waits until the person has said what becomes of the changes. */
  const [pending, setPending] = useState<{ run: () => void }>();
  const [closing, setClosing] = useState<{ answer: (mayClose: boolean) => void }>();
  // The question being answered, if there is one. It is compared by identity in `savedFor`, so two
  // questions about the same file still count as different.
  const waiting = pending ?? closing;
  /** Which of them the last save was to let go on: none after Ctrl+S. */
  const [savedFor, setSavedFor] = useState<typeof waiting>();

  // Reads draft and folder from the controller at the time of the call, not from the last render.
  // The folder is taken before the wait, so the git status refreshed is that of the folder the
  // save began in.
  const save = async (force = false) => {
    const { draft, workspaceDirectory: folder } = controller.getState();
    const isSaved = await controller.save(draft, force);
    // `waiting` is the value from the render this function belongs to. A question that came up
    // while the save ran is therefore not recorded as the one it answered.
    setSavedFor(waiting);
    if (isSaved && folder) void queries.invalidateQueries({ queryKey: folderQuery('git-status', folder) });
    return isSaved;
  };
  // Does nothing if nothing is pending, so `goOn` can call it after any overwrite.
  const runPending = () => {
    pending?.run();
    setPending(undefined);
  };

  // Settles the promise that `confirmClose` gave out. Every way out of the close dialog has to
  // come through here, or the caller would wait on.
  const answerClosing = (mayClose: boolean) => {
    closing?.answer(mayClose);
    setClosing(undefined);
  };

  /** With what the unsaved words held back. */
  const goOn = () => {
    runPending();
    answerClosing(true);
  };

  const overwrite = async () => {
    // If no question is waiting, `goOn` has no effect and the forced save is all that happens.
    if (await save(true)) goOn();
    // The pane says why.
    else controller.setConflict(false);
  };

  // Opens what the pane's record names, once for each request.
  const opened = useRef<string>(undefined);
  // The text stands for the whole request, so a new `revealRequest` for the same file and line
  // counts as a new one. Without a file it is undefined and nothing is opened.
  const request = target.file && JSON.stringify([target.file, target.line, target.column, target.revealRequest]);
  const navigate = useEffectEvent(() => {
    const { file: wanted } = target;
    if (!request || !wanted || opened.current === request) return;
    const isSameFile = wanted.relativePath === selectedPath && wanted.workspaceDirectory === workspaceDirectory;
    // Set before the branches, so that whichever is taken, the same request is not handled twice.
    opened.current = request;
    // Only the folders of the session have changed, or the file was moved together with them.
    const places = [path, registry.placeOf(workSessionId, pane.id)];
    // `/w/app` with `docs/a.md` and `/w/app/docs` with `a.md` are one file. Opening it anew would
    // ask about the draft, while relocating keeps it.
    if (file && !isSameFile && places.includes(joinWorkspacePath(wanted.workspaceDirectory, wanted.relativePath))) {
      controller.relocate(wanted);
      void controller.refresh();
      return;
    }
    const open = () => void controller.open(requestOf(target, wanted));
    // Another line of the text that is being edited is shown at once.
    if (isSameFile && file && target.line !== undefined) controller.reveal(target.line, target.column);
    // Asked for by another part of the program, so the question comes as an answer to that.
    else if (controller.dirty) queueMicrotask(() => setPending({ run: open }));
    else open();
  });
  useEffect(() => navigate(), [request]);

  // The getters ask the controller at each access, so the registry does not see values of an old
  // render. `relocate` uses `folders` and `target`, which is why a change of either registers the
  // pane again.
  useLayoutEffect(() => {
    const access = {
      get path() {
        return pathOf(controller.getState());
      },
      get dirty() {
        return controller.dirty;
      },
      get saving() {
        return controller.getState().saving;
      },
      relocate(next: string) {
        const place = resolveWorkspacePath(folders, next);
        // Leaves the document alone if the new path is in none of the folders or is a folder
        // itself, and also while nothing has been read.
        if (!place?.relativePath || controller.getState().loading || !controller.getState().file) return;
        // The string stored below must equal the next `request`, down to the order of the keys in
        // `place`. Otherwise `navigate` would take the move for a new request and could ask about
        // the draft.
        controller.relocate(place);
        // The pane's record follows, and asks for nothing new.
        opened.current = JSON.stringify([place, target.line, target.column, target.revealRequest]);
      },
      confirmClose: () => new Promise<boolean>((answer) => setClosing({ answer })),
    };
    return registry.register(workSessionId, pane.id, access);
  }, [registry, controller, workSessionId, pane.id, folders, target]);

  const { saving } = document;
  // The getters above announce nothing by themselves, so a change of path, `dirty` or `saving` is
  // published here.
  useEffect(() => {
    registry.publishPane(workSessionId, pane.id);
  }, [registry, workSessionId, pane.id, path, dirty, saving]);

  const missing = document.error !== null && target.file;
  // After a failed open the wanted path is watched and not the document's own, so the file is read
  // as soon as it appears.
  const watched = missing ? joinWorkspacePath(missing.workspaceDirectory, missing.relativePath) : path;
  // A null path turns both effects off, so a file outside the workspace is neither watched nor
  // looked for.
  useFileOnDisk(target.isOutside ? null : watched, props, controller);
  const view = useRef<HTMLDivElement>(null);
  useSaveKey(view, () => {
    if (controller.dirty) void save();
  });

  return (
    <div ref={view} data-qa-id="file-pane" className="flex h-full min-h-0 flex-col">
      {selectedPath && (
        <FileBar
          {...{ document, folders, controller, targets }}
          dirty={dirty}
          isOutside={target.isOutside}
          onSave={() => void save()}
        />
      )}
      {targets.error && <FileNotice isError>{targets.error}</FileNotice>}
      <FileNotices document={document} isOutside={target.isOutside} />
      {path && <UnsavedElsewhere workSessionId={props.workSessionId} path={path} />}
      <FileBody pane={props} document={document} controller={controller} />
      {pending && (
        <SaveChangesDialog
          onCancel={() => {
            // Forgets the request, so that a later run of `navigate` does not take it for one
            // already opened.
            opened.current = undefined;
            setPending(undefined);
          }}
          onDiscard={() => {
            // The draft has to go first, because the waiting open is meant to start from a
            // document without changes.
            controller.discard();
            runPending();
          }}
          onSave={async () => {
            // After a conflict or a failure `pending` stays, so the question remains open and
            // `overwrite` can still carry it out.
            if (await save()) runPending();
          }}
        />
      )}
      {closing && (
        <CloseFileTabDialog
          title={pane.title || fileBaseName(selectedPath ?? '')}
          onCancel={() => answerClosing(false)}
          onDiscard={async () => {
            controller.discard();
            answerClosing(true);
          }}
          onSave={async () => {
            // Changes may have been saved since the question came up, and then the pane closes
            // without another save. A save that fails returns its reason and leaves `closing` set.
            if (controller.dirty && !(await save())) {
              return controller.getState().saveError ?? 'Resolve the file conflict before closing.';
            }
            answerClosing(true);
            return null;
          }}
        />
      )}
      {document.conflict && (
        <OncePaused isAnswer={waiting !== undefined && savedFor === waiting}>
          {document.gone ? (
            <EmptyWorkspaceDialog
              name={fileBaseName(selectedPath ?? '')}
              onCancel={() => controller.setConflict(false)}
              onSave={overwrite}
            />
          ) : (
            <ChangedOnDiskDialog
              onCancel={() => controller.setConflict(false)}
              onReload={() => {
                controller.setConflict(false);
                // With a question waiting, the pane is about to leave this file, so dropping the
                // draft is enough. Otherwise the file stays and is read again from the disk.
                if (pending || closing) {
                  controller.discard();
                  goOn();
                } else if (workspaceDirectory && selectedPath) {
                  void controller.open({ workspaceDirectory, relativePath: selectedPath, forceReload: true });
                }
              }}
              onOverwrite={overwrite}
            />
          )}
        </OncePaused>
      )}
    </div>
  );
}
