/*
 * Wires the stored sessions, the chats that belong to them and the notes on unfinished work into
 * one object that others call, and hands back what has to be done for an earlier run. Creating
 * goes from preparing a folder or copy to saving the record; deleting takes the record away first,
 * then its chats, and last, if asked, the copy. Copies, starts for a prompt and deletions are
 * noted when they begin and settled when they end, so that a process that stops in between leaves
 * a trace. The returned function works through those traces and must not run before the object is
 * provided.
 */
import { randomUUID } from 'node:crypto';
import { KernelError, messageOf, type PluginSdk } from '@vorn/kernel';
import { chatsObject } from '@vorn/plugin-core/contracts';
import {
  defaultWorkSessionTitle,
  findSessionsInUse,
  followCleanupRules,
  isSameCopy,
  isSoleCopyOwner,
  withPrimaryFolder,
  type WorkSession,
  workSessionsObject,
  workSessionsPlugin,
  workspacesObject,
} from '../../contracts';
import { type MovedFolder, openStore, type UnfinishedCopy, type UnfinishedRemoval } from '../storage/stores';
import { resolveRealPath } from '../workspaces/realPaths';
import {
  discardPreparedCopy,
  loadIsolationOptions,
  type PreparedIsolation,
  prepareIsolation,
  publishHasVcs,
  rejoinSessionCopies,
  removeSessionCopy,
  removeUnusedCopy,
  restoreSessionCopy,
} from './isolation';
import { noteFirstPanes } from './noteFirstPanes';
import { trackOpenSessions } from './openSessions';
import { SessionChatsSync } from './SessionChatsSync';
import { UnfinishedStarts } from './UnfinishedStarts';
import { WorkSessionStore } from './WorkSessionStore';

interface WorkSessionsOptions {
  createId?: () => string;
  now?: () => number;
}

/**
 * Keeps the work sessions: creates, renames, archives and deletes them, and opens chats in them. Answers what brings to
 * an end what an earlier run could not, to be called once everybody listens.
 */
export function provideWorkSessions(sdk: PluginSdk, options: WorkSessionsOptions = {}): () => Promise<void> {
  const { createId = () => `wses_${randomUUID()}`, now = Date.now } = options;
  const store = new WorkSessionStore(openStore(sdk, 'work-sessions'));
  const unfinishedStarts = new UnfinishedStarts(sdk);
  const sync = new SessionChatsSync(sdk, store, createId);
  // Taken here, before this run can delete a session itself, so that `finishEarlierWork` has only
  // what was left over.
  const earlierRemovals = store.unfinishedRemovals;
  const setOpen = trackOpenSessions(sdk);

  // Asked at each call and not once at the start, since chats can come and go while the sessions
  // stay. Creating, renaming or deleting a session works without them; only making and forking a
  // chat need them.
  const requireChats = () => {
    if (sync.current) return sync.current;
    throw new KernelError('UNAVAILABLE', 'Chats are unavailable — Vorn is not running.');
  };

  async function create(request: {
    workspaceId?: string | null;
    title?: string;
    isolation?: Parameters<typeof prepareIsolation>[2];
    forPrompt?: boolean;
  }): Promise<WorkSession> {
    // Holds the copies of this one call, so that settling them leaves the notes of other calls
    // still at work alone.
    const begun: UnfinishedCopy[] = [];
    // Runs while the copy is only being begun. A process that dies in the middle of making it has
    // thereby noted which directory and branch to look for.
    const onCopyBegin = (copy: UnfinishedCopy) => {
      begun.push(copy);
      unfinishedStarts.beginCopy(copy);
    };
    try {
      const workspaceId = request.workspaceId ?? null;
      const isolation = await prepareIsolation(sdk, workspaceId, request.isolation, onCopyBegin);
      // The `await` matters: without it the `finally` would settle the copy while a failed save is
      // still discarding it, and a stop at that moment would leave a copy nobody remembers.
      return await createIn(isolation, { ...request, workspaceId });
    } finally {
      unfinishedStarts.settleCopies(begun);
    }
  }

  async function createIn(
    isolation: PreparedIsolation,
    request: { workspaceId: string | null; title?: string; forPrompt?: boolean },
  ): Promise<WorkSession> {
    const time = now();
    // A title of blanks counts as none, so the session gets the default title and stays open to
    // being named by its first chat.
    const title = request.title?.trim() ?? '';
    // The nulls for branch and directory come before the spread, so a prepared copy replaces them,
    // while a local session or one without a choice keeps them.
    const record: WorkSession = {
      id: createId(),
      title: title || defaultWorkSessionTitle(time),
      titleSource: title ? 'user' : 'default',
      pinned: false,
      archived: false,
      archiveChangedAt: time,
      workspaceId: request.workspaceId,
      branch: null,
      directory: null,
      ...isolation,
      chatIds: [],
      createdAt: time,
      updatedAt: time,
    };
    // Noted before the session is saved. A stop in between leaves an id without a session, which
    // `takeBackStart` counts as settled; the other order could leave an empty session that nothing
    // takes back.
    if (request.forPrompt) unfinishedStarts.beginSession(record.id);
    try {
      store.add(record);
    } catch (error) {
      // Touches only a copy made for this session, and logs its own failure instead of throwing,
      // so the caller still learns why the save failed.
      await discardPreparedCopy(sdk, isolation);
      throw new KernelError('INTERNAL', `Could not save the session: ${messageOf(error)}`, { cause: error });
    }
    return record;
  }

  // Hands the removal to the store together with its flags before the first wait, so that a stop
  // while chats are being deleted can be made up for at the next start. An unknown id is an
  // answer, not an error.
  async function remove(id: string, flags: Omit<UnfinishedRemoval, 'workSession'>) {
    const workSession = store.find(id);
    if (!workSession) return { deleted: false };
    const removal = { workSession, ...flags };
    store.remove(removal);
    sync.forget(workSession);
    await sync.deleteChats(workSession.chatIds);
    return { deleted: true, ...(await finishRemoval(removal)) };
  }

  // Second half of a deletion, shared by `remove` and the next start. The answer has no
  // `copyRemoved` when the copy was not to go or others use it, and `false` with a message when
  // removing it failed. Either way the removal counts as finished, so a failed copy is reported
  // once and not tried again.
  async function finishRemoval(removal: UnfinishedRemoval) {
    store.announceDeleted(removal);
    const { removeCopy, workSession } = removal;
    try {
      // Asked only now: of two sessions that are deleted at once, neither is to leave the copy to the other.
      if (!removeCopy || !(await wasOnlyUserOfCopy(workSession, store.list))) return {};
      const removedBranch = await removeSessionCopy(sdk, workSession);
      return { copyRemoved: true, ...(removedBranch && { removedBranch }) };
    } catch (error) {
      return { copyRemoved: false, copyError: messageOf(error) };
    } finally {
      store.removalFinished(removal);
    }
  }

  /** Moved folders whose workspace has yet to get its new place. Chats may be faster to follow than that. */
  const untold: MovedFolder[] = [];

  // The directory serves only to join the copies to their repository again; what is stored is the
  // move itself. Listeners are told later, when the workspace has its new folders.
  async function followFolder({ directory, ...moved }: MovedFolder & { directory: string }): Promise<void> {
    await rejoinSessionCopies(sdk, { directory, from: moved.from, to: moved.to });
    store.followFolder(moved);
    untold.push(moved);
  }

  /** What shows files of moved folders goes on with them. */
  function tellOfMoves(moves: readonly MovedFolder[]): void {
    // Uses `object`, which is declared further down: this may run only once the sessions are
    // provided.
    for (const { workspaceId, from, to } of moves) {
      for (const session of store.list) {
        if (session.workspaceId === workspaceId) object.emit('folder-moved', { workSessionId: session.id, from, to });
      }
    }
  }

  async function finishEarlierWork(): Promise<void> {
    tellOfMoves(store.movedFolders);
    for (const removal of earlierRemovals) {
      const { copyError } = await finishRemoval(removal);
      if (copyError) sdk.logger.warn(`Could not remove the copy ${removal.workSession.directory}: ${copyError}`);
    }
    // Sessions go before copies: a session that is taken back no longer claims its copy, and one
    // that stays protects it in the loop below.
    const { copies, sessions } = unfinishedStarts.leftOver;
    for (const id of sessions) if (await takeBackStart(id)) unfinishedStarts.settleSessions([id]);
    for (const copy of copies) {
      // A stop between saving a session and settling its copy leaves a note on a copy in use. Such
      // a note is dropped and the copy stays. One that could not be removed keeps its note for the
      // next start.
      const isUsed = store.list.some(({ directory }) => directory && isSameCopy(directory, copy.directory));
      if (isUsed || (await removeUnusedCopy(sdk, copy))) unfinishedStarts.settleCopies([copy]);
    }
  }

  /** A window shows a session while its prompt is still on the way: only what is in it makes it more than a start. */
  const findSessionsBegun = () => findSessionsInUse(sdk, now(), workSessionsPlugin.sessionCleanupRules.open.key);

  /** Removes a session that never got its prompt, unless somebody works in its copy. Answers whether that is settled. */
  async function takeBackStart(id: string): Promise<boolean> {
    const session = store.find(id);
    if (!session || findSessionsBegun()(session)) return true;
    const { copyCreated, directory, branch } = session;
    // Asked only for a copy that was made for this session. If it holds work, the session stays
    // too, as the way to reach it.
    if (copyCreated && directory && branch && !(await removeUnusedCopy(sdk, { directory, branch }))) return false;
    // The copy has been dealt with above or was never this session's own, so only the record and
    // its chats go.
    await remove(id, { keepCopy: true });
    return true;
  }

  // What would be lost with a session is first of all its prompt. Once that is there the session is no longer a start.
  const endFollowing = followCleanupRules(sdk, () => {
    if (unfinishedStarts.sessions.length === 0) return;
    const starts = store.list.filter(({ id }) => unfinishedStarts.sessions.includes(id));
    unfinishedStarts.settleSessions(starts.filter(findSessionsBegun()).map(({ id }) => id));
  });
  sdk.onDispose(endFollowing);
  sdk.domainObjects.track(chatsObject, {
    added: (chats) =>
      void chats.on('user-message', ({ chatId }) => {
        // A chat that is unknown or belongs to no session settles nothing.
        const { workSessionId } = chats.lookup(chatId) ?? {};
        if (workSessionId) unfinishedStarts.settleSessions([workSessionId]);
      }),
  });

  const object = sdk.domainObjects.provide(workSessionsObject, () => ({
    initialState: { workSessions: [...store.list] },
    methods: {
      create,
      createChat: async ({ id, ...wishes }) => {
        const place = placeOfChats(sdk, store.require(id));
        // The caller's wishes come last and so win over the place that the session suggests.
        const chat = await requireChats().methods.create({ ...place, ...wishes });
        sync.apply(chat);
        return chat;
      },
      forkChat: async ({ id, chatId, messageId }) => {
        if (!store.require(id).chatIds.includes(chatId)) {
          throw new KernelError('NOT_FOUND', "The chat isn't in this session.");
        }
        const chat = await requireChats().methods.fork({ id: chatId, messageId });
        sync.apply(chat);
        return chat;
      },
      rename: ({ id, title }) => {
        const session = store.change(id, { title, titleSource: 'user', updatedAt: now() });
        // Only the first chat shares its title with the session. Its renaming is not waited for,
        // so the session has its new name even while chats are away.
        const [rootChat] = session.chatIds;
        if (rootChat) void sync.write('rename chat', (chats) => chats.methods.rename({ id: rootChat, title }));
        return session;
      },
      setPinned: ({ id, pinned }) => store.change(id, { pinned }),
      setArchived: ({ id, archived }) => {
        const time = now();
        return store.change(id, { archived, archiveChangedAt: time, updatedAt: time });
      },
      setBranch: ({ id, branch }) => {
        // A branch marks a session that works in a copy. Without this check a local session would
        // begin to look like one.
        if (store.require(id).branch === null) {
          throw new KernelError('VALIDATION', "The session doesn't run in a copy.");
        }
        const session = store.change(id, { branch, updatedAt: now() });
        for (const chatId of session.chatIds) {
          void sync.write("rename the chat's branch", (chats) =>
            chats.methods.setWorktreeBranch({ id: chatId, branch }),
          );
        }
        return session;
      },
      remove: ({ id, ...flags }) => remove(id, flags),
      setOpen: ({ id }, { windowId = '' }) => setOpen(windowId, id),
      restoreCopy: async ({ id }) => {
        const onMissing = () => object.emit('copy-missing', { id });
        return { restored: await restoreSessionCopy(sdk, store.require(id), onMissing) };
      },
      followFolder,
      isolationOptions: ({ workspaceId }) => loadIsolationOptions(sdk, workspaceId),
    },
  }));
  // The object began with a snapshot of the list. Connecting it comes before the steps below,
  // since those may already change sessions.
  store.publishTo(object);
  noteFirstPanes(sdk, store);
  sync.start();

  sdk.domainObjects.get(workspacesObject)?.on('deleted', ({ before }) => {
    store.changeAll(({ workspaceId }) => workspaceId === before?.id, { workspaceId: null });
  });
  sdk.domainObjects.get(workspacesObject)?.on('updated', () => {
    // Emptying the list as it is read has each move told once, however many updates follow.
    tellOfMoves(untold.splice(0));
    sync.followFolders();
  });
  publishHasVcs(sdk);
  return finishEarlierWork;
}

/** Where the chats of a session work, and what they belong to. */
function placeOfChats(sdk: PluginSdk, { id, workspaceId, directory, branch }: WorkSession) {
  const workspace = workspaceId ? sdk.domainObjects.get(workspacesObject)?.lookup(workspaceId) : undefined;
  const folders = (workspace?.folders ?? []).map(({ path, isPrimary }) => ({ path, isPrimary }));
  // A copy takes precedence over the workspace's primary folder. With neither, the field is left
  // out rather than sent empty.
  const workingDirectory = directory ?? folders.find(({ isPrimary }) => isPrimary)?.path;
  return {
    workSessionId: id,
    ...(workingDirectory && { directory: workingDirectory }),
    ...(workspaceId && { workspaceId }),
    ...(folders.length > 0 && { workspaceFolders: withPrimaryFolder(folders, directory) }),
    ...(branch && { worktreeBranch: branch }),
  };
}

/** Folders are compared as they are on the disk: one copy may be known under several paths. */
async function wasOnlyUserOfCopy(deleted: WorkSession, others: readonly WorkSession[]): Promise<boolean> {
  // The deleted session has left the store by now, so it is put back beside the others for the
  // comparison. A session without a directory keeps its null and is not looked up on the disk.
  const resolved = await Promise.all(
    [deleted, ...others].map(async ({ id, branch, directory }) => ({
      id,
      branch,
      directory: directory && (await resolveRealPath(directory)),
    })),
  );
  return isSoleCopyOwner(resolved, deleted.id);
}
