/*
 * Joins two stores under one pane key: the shared list of open documents that windows report, and
 * the unsaved texts, which StoredTexts writes to the disk. Windows call the methods to report,
 * forget and keep; closed windows, moved folders and changes of panes or sessions arrive as events
 * and alter one or both stores. The texts decide what survives, since release drops a document
 * unless a text is still held for its pane. At the start, lost panes are opened anew before
 * pruning begins, and at quitting the dirty documents become a question.
 */
import { join } from 'node:path';
import { type CallerContext, hostServicesOf, KernelError, kernelWindowsObject, type PluginSdk } from '@vorn/kernel';
import { fileType, panesObject, resolveWorkspacePath, workSessionsObject } from '@vorn/plugin-work-sessions/contracts';
import {
  FILES_PANE_KIND,
  fileBaseName,
  type FileMove,
  filesPanePath,
  joinWorkspacePath,
  movedPath,
  type OpenDocument,
  type OpenDocumentPane,
  openFilesObject,
  filesPlugin,
  pathBelow,
  type UnsavedText,
} from '../../contracts';
import { StoredTexts } from './StoredTexts';

/** How many unsaved files the question at quitting names. */
const NAMED_FILES = 5;

/**
 * The NUL ends the session id, so the prefix test in move cannot take session 's10' for 's1', and
 * paneOf can split the key again.
 */
const keyOf = ({ workSessionId, paneId }: OpenDocumentPane) => `${workSessionId}\0${paneId}`;

function paneOf(key: string): OpenDocumentPane {
  const [workSessionId = '', paneId = ''] = key.split('\0');
  return { workSessionId, paneId };
}

/**
 * Knows which panes of all windows show which file, and holds what was typed and not saved. A pane with such a text
 * counts as open and unsaved also while no window draws it.
 */
export function provideOpenFiles(sdk: PluginSdk): void {
  const texts = new StoredTexts(join(hostServicesOf(sdk).storage.dir, 'unsaved'), sdk);
  // Disposal waits for the writes under way, so a text typed last still gets its attempt at
  // reaching the disk.
  sdk.onDispose(async () => {
    await texts.settled();
  });

  // Each method below calls this first, some only for the throw; the others take the window id
  // from the caller rather than from the input.
  function windowOf({ pluginId, process, windowId }: CallerContext): string {
    if (pluginId === sdk.pluginId && process === 'renderer' && windowId) return windowId;
    throw new KernelError('PERMISSION_DENIED', "Only vorn.files' windows report their documents.");
  }

  /**
   * A pane without a workspace shows no file, so nobody would see its text again. Of a session without any record of its
   * panes nobody knows at the moment: their folder may be closed to the person.
   */
  function isClosed({ workSessionId, paneId }: OpenDocumentPane): boolean {
    // An unknown session gives undefined here, not null, and so does not count as closed by this
    // test.
    if (sdk.domainObjects.get(workSessionsObject)?.lookup(workSessionId)?.workspaceId === null) return true;
    const session = sdk.domainObjects.get(panesObject)?.getState().byWorkSession[workSessionId];
    return session !== undefined && !session.panes.some(({ id }) => id === paneId);
  }

  // While the sessions object is absent nothing counts as deleted; otherwise a text arriving early
  // would be thrown away by keep.
  function isDeleted({ workSessionId }: OpenDocumentPane): boolean {
    const sessions = sdk.domainObjects.get(workSessionsObject);
    return sessions !== null && sessions.lookup(workSessionId) === undefined;
  }

  /** Where their own file was damaged, a session's panes are lost. Those with an unsaved text open anew. */
  async function openLostPanes(): Promise<void> {
    const [sessions, panes] = [sdk.domainObjects.get(workSessionsObject), sdk.domainObjects.get(panesObject)];
    const { byWorkSession } = panes?.getState() ?? {};
    // Lost means that the session is known and the panes state is there, but holds no record for
    // that session. A record without the pane means it was closed, and it is not reopened.
    const lost = [...texts].filter(([key]) => {
      const { workSessionId } = paneOf(key);
      return sessions?.lookup(workSessionId) && byWorkSession && !byWorkSession[workSessionId];
    });
    for (const [key, { path }] of lost) {
      const object = { type: fileType.id, id: path };
      await panes?.methods.open({ ...paneOf(key), kind: FILES_PANE_KIND, object });
    }
  }

  /** Drops what a window no longer shows. An unsaved text stays, with nobody at work on it. */
  function release(isReleased: (document: OpenDocument) => boolean): void {
    const { documents } = object.state;
    // Pruning runs on every change of panes or sessions, so the state is set only when some
    // document is affected.
    if (!documents.some(isReleased)) return;
    object.setState({
      documents: documents.flatMap((document) => {
        if (!isReleased(document)) return [document];
        return texts.has(keyOf(document)) ? [{ ...document, dirty: true, saving: false }] : [];
      }),
    });
  }

  function move({ workSessionId, from, to }: FileMove): void {
    const follow = (path: string) => {
      // With a move from /w/a to /w/b, /w/a/x.ts becomes /w/b/x.ts, /w/a itself becomes /w/b, and
      // /w/c.ts lies outside and stays.
      const { relativePath } = resolveWorkspacePath([{ path: from, isPrimary: true }], path) ?? {};
      if (relativePath === undefined) return path;
      return relativePath ? joinWorkspacePath(to, relativePath) : to;
    };
    object.update(({ documents }) => ({
      documents: documents.map((document) =>
        document.workSessionId === workSessionId ? { ...document, path: follow(document.path) } : document,
      ),
    }));
    for (const [key, text] of texts) {
      // Setting a key that exists keeps its place in the Map, so the loop does not meet it twice.
      // Each set also queues a write, which puts the new path on the disk.
      if (key.startsWith(`${workSessionId}\0`)) texts.set(key, { ...text, path: follow(text.path) });
    }
  }

  /** A folder was moved by hand: the panes go on with their files, as after a rename in the tree. */
  async function followFolder(notice: FileMove): Promise<void> {
    move(notice);
    object.emit('moved', notice);
    const { workSessionId, from, to } = notice;
    const panes = sdk.domainObjects.get(panesObject);
    for (const pane of panes?.getState().byWorkSession[workSessionId]?.panes ?? []) {
      // Undefined stands for panes to leave alone; the test is against undefined, so an empty
      // remainder would still be followed.
      const below = pane.kind === FILES_PANE_KIND ? pathBelow(from, filesPanePath(pane)) : undefined;
      if (below === undefined) continue;
      const ref = { type: fileType.id, id: movedPath(to, below) };
      await panes?.methods.update({ workSessionId, paneId: pane.id, object: ref });
    }
  }

  function keep(pane: OpenDocumentPane, text: UnsavedText | null, windowId: string): void {
    // The view of a closed pane hands over its last text when the pane is gone already.
    const kept = isClosed(pane) || isDeleted(pane) ? null : text;
    // Deleting also removes the text's file, so a dropped text does not come back at the next
    // start.
    if (kept) texts.set(keyOf(pane), kept);
    else texts.delete(keyOf(pane));
    const isPane = (document: OpenDocument) => keyOf(document) === keyOf(pane);
    // A held text needs a document, so one is added if no window has reported the pane. Otherwise
    // only the dirty flag changes; without a text, a missing document stays missing.
    object.update(({ documents }) => ({
      documents:
        kept && !documents.some(isPane)
          ? [...documents, { ...pane, path: kept.path, dirty: true, saving: false, windowId }]
          : documents.map((document) => (isPane(document) ? { ...document, dirty: kept !== null } : document)),
    }));
  }

  const object = sdk.domainObjects.provide(openFilesObject, () => ({
    initialState: {
      documents: [...texts].map(([key, { path }]) => ({
        ...paneOf(key),
        path,
        dirty: true,
        saving: false,
        windowId: '',
      })),
    },
    methods: {
      report(document, caller) {
        const windowId = windowOf(caller);
        // The last window to report a pane owns its document. If window B reports it before window
        // A forgets it, A's call no longer matches and changes nothing.
        object.update(({ documents }) => ({
          documents: [...documents.filter((other) => keyOf(other) !== keyOf(document)), { ...document, windowId }],
        }));
      },
      forget(pane, caller) {
        const windowId = windowOf(caller);
        release((document) => keyOf(document) === keyOf(pane) && document.windowId === windowId);
      },
      reset(_input, caller) {
        const windowId = windowOf(caller);
        release((document) => document.windowId === windowId);
      },
      announceMove(notice, caller) {
        windowOf(caller);
        move(notice);
        object.emit('moved', notice);
      },
      announceTrashed(notice, caller) {
        windowOf(caller);
        object.emit('trashed', notice);
      },
      async keepText({ text, ...pane }, caller) {
        keep(pane, text, windowOf(caller));
        // Waits for the write attempt to end, not for its success; StoredTexts warns of failures
        // and tries again.
        await texts.settled();
      },
      async changeKeptText({ change: { start, end, insert, place }, ...pane }, caller) {
        windowOf(caller);
        const kept = texts.get(keyOf(pane));
        if (!kept) return false;
        // The offsets refer to the text held here, with end exclusive, so changes must arrive in
        // order and once each: 'hello' with start 1, end 4 and insert 'ipp' becomes 'hippo'.
        const contents = kept.contents.slice(0, start) + insert + kept.contents.slice(end);
        texts.set(keyOf(pane), { ...kept, contents, ...(place && { place }) });
        await texts.settled();
        return true;
      },
      async letGoOfUnedited(pane, caller) {
        const windowId = windowOf(caller);
        const kept = texts.get(keyOf(pane));
        // Only a text equal to its original contents is dropped; one with real edits stays held.
        if (kept && kept.contents === kept.originalContents) keep(pane, null, windowId);
        await texts.settled();
      },
      keptText(pane, caller) {
        windowOf(caller);
        return texts.get(keyOf(pane)) ?? null;
      },
    },
  }));

  sdk.domainObjects.track(kernelWindowsObject, {
    added: (windows) =>
      void windows.on('closed', ({ windowId }) => release((document) => document.windowId === windowId)),
  });
  sdk.domainObjects.track(workSessionsObject, {
    added: (workSessions) =>
      void workSessions.on('folder-moved', (notice) => {
        followFolder(notice).catch((error: unknown) => sdk.logger.warn('A pane could not follow its file', error));
      }),
  });
  const prune = (isGone = isClosed) => {
    // Texts go first, because release keeps every document that still has one.
    for (const key of texts.keys()) if (isGone(paneOf(key))) texts.delete(key);
    release(isGone);
  };
  const followPanes = () => {
    // isClosed reads both objects, so a change in either can close a pane.
    for (const owner of [panesObject, workSessionsObject]) {
      sdk.domainObjects.track(owner as typeof panesObject, {
        added(handle) {
          // The wrapper keeps an argument passed to the subscriber from taking the place of
          // isGone.
          handle.subscribe(() => prune());
          prune();
        },
      });
    }
    sdk.domainObjects.track(workSessionsObject, {
      added(workSessions) {
        // isClosed does not treat a missing session as closed, so a deletion is pruned by the
        // session's id.
        workSessions.on('deleted', ({ workSession }) => prune(({ workSessionId }) => workSessionId === workSession.id));
      },
    });
  };
  // Pruning must wait: once one lost pane is open its session may have a record again, and the
  // session's other texts, not yet reopened, would look closed and be deleted. If an opening
  // fails, followPanes does not run.
  openLostPanes()
    .then(followPanes)
    .catch((error: unknown) => sdk.logger.warn('Could not open the pane of an unsaved text', error));

  sdk.extensions.implement(filesPlugin.quits['unsaved-files'], async () => {
    const names = object.state.documents.filter(({ dirty }) => dirty).map(({ path }) => fileBaseName(path));
    if (names.length === 0) return 'proceed';
    // Seven unsaved files give five names and ' and 2 more'.
    const more = names.length > NAMED_FILES ? ` and ${names.length - NAMED_FILES} more` : '';
    const files = names.slice(0, NAMED_FILES).join(', ') + more;
    // Pending writes finish first, so the question tells truly whether the texts reached the disk.
    const isKept = await texts.settled();
    return {
      ask: `Unsaved: ${files}. ${isKept ? 'The text is kept for the next start.' : 'The disk refuses the text, and it will be lost.'}`,
    };
  });
}
