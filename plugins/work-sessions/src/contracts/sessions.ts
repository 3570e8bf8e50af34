import { defineDomainObject, defineMethod, defineObjectType, noValue } from '@vorn/kernel';
import { ChatRecord, ModelChoice } from '@vorn/plugin-core/contracts';
import { z } from 'zod';
import { isSameCopy, type WorkspaceFolderInput } from './workspaces';

const Id = z.string().min(1);

export const WorkSession = z.object({
  id: z.string(),
  title: z.string(),
  /** `chat`: taken over from the first chat, until the user gives a title. */
  titleSource: z.enum(['default', 'chat', 'user']),
  /** What it began with, if not with a chat; empty once it has a title. */
  firstPaneTitle: z.string().optional(),
  pinned: z.boolean(),
  archived: z.boolean(),
  /** When `archived` last changed; the creation time until then. */
  archiveChangedAt: z.number(),
  /** Null also after the workspace was deleted. */
  workspaceId: z.string().nullable(),
  /** The branch of the session's isolated copy; null when it works in the workspace folder itself. */
  branch: z.string().nullable(),
  /** Where it works when that is not the workspace's primary folder. */
  directory: z.string().nullable(),
  /** In the order in which they joined; the first is the root chat. */
  chatIds: z.array(z.string()),
  createdAt: z.number(),
  /** The last change by the user or a chat; pinning is none. */
  updatedAt: z.number(),
  /** Absent when the session was created without a choice; its branch and directory then follow its chats. */
  isolation: z.enum(['local', 'new-copy', 'existing-copy']).optional(),
  /** What a new copy was branched from. */
  baseRef: z.string().optional(),
  /** The copy was made for this session, so it may go together with it. */
  copyCreated: z.boolean().optional(),
  /** The ids of sessions whose place it took: all that was kept for them is now its own. */
  replaces: z.array(z.string()).optional(),
});
export type WorkSession = z.infer<typeof WorkSession>;

/** Which session took the place of another, by the id of the one that is gone. */
export const replacedSessions = (sessions: readonly WorkSession[]): ReadonlyMap<string, string> =>
  new Map(sessions.flatMap(({ id, replaces = [] }) => replaces.map((gone) => [gone, id] as const)));

/** Where a new session works: in the workspace folder itself or in an isolated copy of it. */
export const IsolationChoice = z.discriminatedUnion('kind', [
  z.object({ kind: z.literal('local') }),
  z.object({ kind: z.literal('new-copy'), baseBranch: z.string().min(1).optional() }),
  z.object({ kind: z.literal('existing-copy'), directory: z.string().min(1) }),
]);
export type IsolationChoice = z.infer<typeof IsolationChoice>;

/** A branch that a new copy can start from. */
export const BranchOption = z.object({
  name: z.string(),
  kind: z.enum(['local', 'remote']),
  ref: z.string(),
  upstream: z.string().nullable(),
});
export type BranchOption = z.infer<typeof BranchOption>;

export const IsolationOptions = z.object({
  /** The workspace's primary folder. */
  directory: z.string(),
  currentBranch: z.string().nullable(),
  defaultBranch: z.string().nullable(),
  branches: z.array(BranchOption),
  recentBranches: z.array(z.string()),
  copies: z.array(z.object({ directory: z.string(), name: z.string(), branch: z.string() })),
});
export type IsolationOptions = z.infer<typeof IsolationOptions>;

export const workSessionType = defineObjectType({
  id: 'vorn.work-sessions/work-session',
  description: 'A work session: a workspace, where it works and the chats it holds, keyed by its id.',
});

const SessionInput = z.object({ id: Id });
const FolderChange = z.object({ workspaceId: Id, directory: Id, from: Id, to: Id });
const SessionPayload = z.object({ workSession: WorkSession });
const CopyFlags = z.object({
  /** Removes the isolated copy too, when no other session works in it. */
  removeCopy: z.boolean().optional(),
  /** Keeps the copy even where a cleanup rule removes the copies of deleted sessions. */
  keepCopy: z.boolean().optional(),
});

export const workSessionsObject = defineDomainObject({
  id: 'vorn.work-sessions/work-sessions',
  home: 'main',
  description: 'Every work session: create, rename, pin, archive and delete, and the chats it holds.',
  objectType: workSessionType,
  state: z.object({ workSessions: z.array(WorkSession) }),
  lookup: (state, id) => state.workSessions.find((workSession) => workSession.id === id),
  methods: {
    create: defineMethod(
      z.object({
        workspaceId: z.string().nullable().optional(),
        title: z.string().optional(),
        isolation: IsolationChoice.optional(),
        /** It is made for a prompt. When the program is killed before that is there, the next start takes it back. */
        forPrompt: z.boolean().optional(),
      }),
      WorkSession,
    ),
    createChat: defineMethod(
      SessionInput.extend({
        agent: Id.optional(),
        model: ModelChoice.optional(),
        title: z.string().trim().min(1).optional(),
      }),
      ChatRecord,
    ),
    forkChat: defineMethod(SessionInput.extend({ chatId: Id, messageId: Id }), ChatRecord),
    rename: defineMethod(SessionInput.extend({ title: z.string().trim().min(1) }), WorkSession),
    setPinned: defineMethod(SessionInput.extend({ pinned: z.boolean() }), WorkSession),
    setArchived: defineMethod(SessionInput.extend({ archived: z.boolean() }), WorkSession),
    setBranch: defineMethod(SessionInput.extend({ branch: z.string().min(1) }), WorkSession),
    remove: defineMethod(
      SessionInput.extend(CopyFlags.shape),
      z.object({
        deleted: z.boolean(),
        copyRemoved: z.boolean().optional(),
        /** The branch that went with the copy. One that the person made there stays. */
        removedBranch: z.string().optional(),
        /** Why the copy could not be removed. */
        copyError: z.string().optional(),
      }),
    ),
    /** A window tells which session it has open: nothing cleans up that one. */
    setOpen: defineMethod(z.object({ id: Id.nullable() }), noValue),
    /** Makes the session's copy again if it was cleaned up. Fails with the reason why that cannot be. */
    restoreCopy: defineMethod(SessionInput, z.object({ restored: z.boolean() })),
    /** Has the sessions of a workspace go on where one of its folders, `directory`, is by now. */
    followFolder: defineMethod(FolderChange, noValue),
    /** Null when sessions of the workspace cannot be isolated. */
    isolationOptions: defineMethod(z.object({ workspaceId: Id }), IsolationOptions.nullable()),
  },
  events: {
    created: SessionPayload,
    updated: z.object({ before: WorkSession, after: WorkSession }),
    /** A flag is there only when it was set. */
    deleted: SessionPayload.extend(CopyFlags.shape),
    /** `restoreCopy` has found no copy, and makes it again. */
    'copy-missing': SessionInput,
    /** A folder that a session works in was moved by hand. Told again after a restart, while it may not have reached all. */
    'folder-moved': z.object({ workSessionId: Id, from: Id, to: Id }),
  },
});

export function defaultWorkSessionTitle(time: number | Date): string {
  return `New session - ${new Date(time).toISOString()}`;
}

/** What people see as its title. The one that a session has until its chat names it would only tell the time. */
export const workSessionLabel = ({
  title,
  titleSource,
  firstPaneTitle,
}: Pick<WorkSession, 'title' | 'titleSource' | 'firstPaneTitle'>): string =>
  titleSource === 'default' || title === '' ? firstPaneTitle || 'New session' : title;

/**
 * Whether the session works in an isolated copy that no other session uses, so that removing the copy or renaming its
 * branch concerns this session alone. Where folders may be reached through links, hand over their real paths.
 */
export function isSoleCopyOwner(
  workSessions: readonly Pick<WorkSession, 'id' | 'branch' | 'directory'>[],
  id: string,
): boolean {
  const { branch, directory } = workSessions.find((workSession) => workSession.id === id) ?? {};
  if (!branch || !directory) return false;
  return workSessions.every((other) => other.id === id || !other.directory || !isSameCopy(other.directory, directory));
}

/** The folders of a session's chats: those of its workspace, with the session's own directory as the primary one. */
export function withPrimaryFolder(
  folders: readonly WorkspaceFolderInput[],
  directory?: string | null,
): WorkspaceFolderInput[] {
  if (folders.length === 0) return directory ? [{ path: directory, isPrimary: true }] : [];
  return folders.map(({ path, isPrimary }) => ({ path: (isPrimary && directory) || path, isPrimary }));
}
