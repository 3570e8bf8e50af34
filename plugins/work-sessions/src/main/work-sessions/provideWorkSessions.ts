import { randomUUID } from 'node:crypto';
import { KernelError, messageOf, type PluginSdk } from '@vorn/kernel';
import {
  defaultWorkSessionTitle,
  isSoleCopyOwner,
  withPrimaryFolder,
  type WorkSession,
  workSessionsObject,
  workspacesObject,
} from '../../contracts';
import { openStore } from '../storage/stores';
import { resolveRealPath } from '../workspaces/realPaths';
import {
  discardPreparedCopy,
  loadIsolationOptions,
  prepareIsolation,
  publishHasVcs,
  removeSessionCopy,
} from './isolation';
import { SessionChatsSync } from './SessionChatsSync';
import { type RemovalFlags, WorkSessionStore } from './WorkSessionStore';

interface WorkSessionsOptions {
  createId?: () => string;
  now?: () => number;
}

/** Keeps the work sessions: creates, renames, archives and deletes them, and opens chats in them. */
export function provideWorkSessions(sdk: PluginSdk, options: WorkSessionsOptions = {}): void {
  const { createId = () => `wses_${randomUUID()}`, now = Date.now } = options;
  const store = new WorkSessionStore(openStore(sdk, 'work-sessions'));
  const sync = new SessionChatsSync(sdk, store, createId);

  const requireChats = () => {
    if (sync.current) return sync.current;
    throw new KernelError('UNAVAILABLE', 'Chats are unavailable — Vorn is not running.');
  };

  async function create(request: {
    workspaceId?: string | null;
    title?: string;
    isolation?: Parameters<typeof prepareIsolation>[2];
  }): Promise<WorkSession> {
    const workspaceId = request.workspaceId ?? null;
    const isolation = await prepareIsolation(sdk, workspaceId, request.isolation);
    const time = now();
    const title = request.title?.trim() ?? '';
    const record: WorkSession = {
      id: createId(),
      title: title || defaultWorkSessionTitle(time),
      titleSource: title ? 'user' : 'default',
      pinned: false,
      archived: false,
      archiveChangedAt: time,
      workspaceId,
      branch: null,
      directory: null,
      ...isolation,
      chatIds: [],
      createdAt: time,
      updatedAt: time,
    };
    try {
      store.add(record);
    } catch (error) {
      await discardPreparedCopy(sdk, isolation);
      throw new KernelError('INTERNAL', `Could not save the session: ${messageOf(error)}`, { cause: error });
    }
    return record;
  }

  async function remove(id: string, flags: RemovalFlags) {
    const session = store.find(id);
    if (!session) return { deleted: false };
    const ownsCopy = await isOnlyUserOfCopy(store.list, id);
    // Another call may have deleted it while the paths were read.
    if (!store.find(id)) return { deleted: false };
    sync.forget(session);
    store.remove(session);
    await sync.deleteChats(session.chatIds);
    store.announceDeleted(session, flags);
    if (!flags.removeCopy || !ownsCopy || !session.directory) return { deleted: true };
    try {
      await removeSessionCopy(sdk, session.directory);
      return { deleted: true, copyRemoved: true };
    } catch (error) {
      return { deleted: true, copyRemoved: false, copyError: messageOf(error) };
    }
  }

  const object = sdk.domainObjects.provide(workSessionsObject, () => ({
    initialState: { workSessions: [...store.list] },
    methods: {
      create,
      createChat: async ({ id, ...wishes }) => {
        const { workspaceId, directory, branch } = store.require(id);
        const chats = requireChats();
        const workspace = workspaceId ? sdk.domainObjects.get(workspacesObject)?.lookup(workspaceId) : undefined;
        const folders = (workspace?.folders ?? []).map(({ path, isPrimary }) => ({ path, isPrimary }));
        const workingDirectory = directory ?? folders.find(({ isPrimary }) => isPrimary)?.path;
        const chat = await chats.methods.create({
          workSessionId: id,
          ...(workingDirectory && { directory: workingDirectory }),
          ...(workspaceId && { workspaceId }),
          ...(folders.length > 0 && { workspaceFolders: withPrimaryFolder(folders, directory) }),
          ...(branch && { worktreeBranch: branch }),
          ...wishes,
        });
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
      isolationOptions: ({ workspaceId }) => loadIsolationOptions(sdk, workspaceId),
    },
  }));
  store.publishTo(object);
  sync.start();

  sdk.domainObjects.get(workspacesObject)?.on('deleted', ({ before }) => {
    for (const { id, workspaceId } of store.list) {
      if (workspaceId === before?.id) store.change(id, { workspaceId: null });
    }
  });
  publishHasVcs(sdk);
}

/** Folders are compared as they are on the disk: one copy may be known under several paths. */
async function isOnlyUserOfCopy(sessions: readonly WorkSession[], id: string): Promise<boolean> {
  const resolved = await Promise.all(
    sessions.map(async ({ id: sessionId, branch, directory }) => ({
      id: sessionId,
      branch,
      directory: directory && (await resolveRealPath(directory)),
    })),
  );
  return isSoleCopyOwner(resolved, id);
}
