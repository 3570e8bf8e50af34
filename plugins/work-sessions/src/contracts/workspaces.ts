import { defineDomainObject, defineMethod, defineObjectType, noValue } from '@vorn/kernel';
import { z } from 'zod';
import { isSamePath, lastPathSegment, toSlashPath, withoutDetours } from './paths';

/** The colours offered for a workspace; the first is the one it gets when none is chosen. */
export const IDENTITY_COLORS = ['#5EA0F7', '#34D399', '#F87171', '#A78BFA', '#22D3EE', '#FBBF24'] as const;
export const DEFAULT_IDENTITY_COLOR = IDENTITY_COLORS[0];

/** Below a repository's main working tree: the folder that holds its isolated copies. */
export const COPIES_FOLDER_SEGMENTS = ['.vorn', 'worktrees'] as const;

const COPY = /^.*[/\\]\.vorn[/\\]worktrees[/\\][^/\\]+/;

/**
 * The copy that a folder lies in, else the folder itself. Where the workspace is a folder within its repository, its
 * sessions work in the same folder of their copy.
 */
export const copyAround = (directory: string): string => COPY.exec(withoutDetours(directory))?.[0] ?? directory;

/** Whether two folders lie in one copy. Links are not followed. */
export const isSameCopy = (one: string, other: string): boolean => isSamePath(copyAround(one), copyAround(other));

const COPY_WITHIN = /[/\\]\.vorn[/\\]worktrees[/\\][^/\\]+/;

/** The folder that one in a copy was made from, else the folder itself. */
export const originalOf = (directory: string): string => withoutDetours(directory).replace(COPY_WITHIN, '');

/**
 * A folder by its name, after as many of those above it as tell it from the others. Among several, a copy goes by the name
 * of what it copies: its own says nothing of that.
 */
export function folderLabel(path: string, folders: readonly { path: string }[]): string {
  if (folders.length < 2) return lastPathSegment(path);
  const copied = (folder: string) => toSlashPath(originalOf(folder));
  const others = folders.filter((folder) => folder.path !== path).map((folder) => copied(folder.path));
  const steps = copied(path).split('/').filter(Boolean);
  const ends = steps.map((_, index) => steps.slice(-index - 1).join('/'));
  return ends.find((end) => !others.some((other) => other.endsWith(`/${end}`))) ?? path;
}

/** The colour as `#RRGGBB` in upper case; null for everything that is not written with three or six digits. */
export function normalizeIdentityColor(value: unknown): string | null {
  const [, digits] = (typeof value === 'string' && /^#([0-9a-f]{3}|[0-9a-f]{6})$/i.exec(value.trim())) || [];
  if (!digits) return null;
  const pairs = digits.length === 3 ? digits.replace(/./g, '$&$&') : digits;
  return `#${pairs.toUpperCase()}`;
}

const IdentityColor = z.string().transform((text, context) => {
  const color = normalizeIdentityColor(text);
  if (color !== null) return color;
  context.addIssue({ code: 'custom', message: 'Invalid identity color.' });
  return z.NEVER;
});

const Id = z.string().min(1);
const Path = z.string().min(1);

export const WorkspaceFolderInput = z.object({ path: Path, isPrimary: z.boolean() });
export type WorkspaceFolderInput = z.infer<typeof WorkspaceFolderInput>;

export const WorkspaceFolder = WorkspaceFolderInput.extend({
  /** Stays as long as the folder's path does. */
  id: z.string(),
  /** The index in the workspace's list. */
  position: z.int().min(0),
});
export type WorkspaceFolder = z.infer<typeof WorkspaceFolder>;

export const Workspace = z.object({
  id: z.string(),
  name: z.string().min(1),
  color: z.string().optional(),
  /** Exactly one is primary, and it stands first. */
  folders: z.array(WorkspaceFolder),
  createdAt: z.number(),
  updatedAt: z.number(),
});
export type Workspace = z.infer<typeof Workspace>;

const WorkspaceFields = z.object({
  name: z.string().optional(),
  color: IdentityColor.optional(),
  folders: z.array(WorkspaceFolderInput).min(1),
  /** Names where the request comes from, for telemetry. */
  source: z.string().optional(),
});

export const WorkspaceInput = WorkspaceFields.extend({
  /** Those of the folders that are to be created on disk first. */
  createFolders: z.array(Path).optional(),
});
export type WorkspaceInput = z.input<typeof WorkspaceInput>;

/** `folders` is the whole new list; an absent name or colour stays. */
export const WorkspaceUpdate = WorkspaceFields.extend({ id: Id });
export type WorkspaceUpdate = z.input<typeof WorkspaceUpdate>;

export const WorkspaceChange = z.object({
  before: Workspace.nullable(),
  after: Workspace.nullable(),
  source: z.string().optional(),
});
export type WorkspaceChange = z.infer<typeof WorkspaceChange>;

/** Which paths count: a folder or a copy of one, the same for primary folders only, or anything inside a folder. */
export const AuthorizationRule = z.enum(['folder', 'primary', 'inside']);
export type AuthorizationRule = z.infer<typeof AuthorizationRule>;

export const PathAuthorization = z.object({
  allowed: z.boolean(),
  /** The rest is there when the path is allowed: the folder as stored and the path with its links resolved. */
  workspaceId: z.string().optional(),
  folder: z.string().optional(),
  path: z.string().optional(),
});
export type PathAuthorization = z.infer<typeof PathAuthorization>;

export const workspaceType = defineObjectType({
  id: 'vorn.work-sessions/workspace',
  description: 'A workspace: a named project of one or more folders, keyed by its id.',
});

export const workspacesObject = defineDomainObject({
  id: 'vorn.work-sessions/workspaces',
  home: 'main',
  description: 'Workspaces, the active one, folder availability and path authorisation.',
  objectType: workspaceType,
  state: z.object({
    /** Sorted by name. */
    workspaces: z.array(Workspace),
    activeId: z.string().nullable(),
    unavailableFolderIds: z.array(z.string()),
  }),
  lookup: (state, id) => state.workspaces.find((workspace) => workspace.id === id),
  methods: {
    create: defineMethod(WorkspaceInput, Workspace),
    update: defineMethod(WorkspaceUpdate, Workspace),
    /** Leaves the folders on disk and the sessions alone. */
    remove: defineMethod(z.object({ id: Id }), z.object({ deleted: z.boolean() })),
    setActive: defineMethod(z.object({ id: z.string().nullable() }), noValue),
    authorize: defineMethod(z.object({ path: Path, rule: AuthorizationRule }), PathAuthorization),
    checkFolders: defineMethod(noValue, noValue),
    /** Where a new workspace folder is best created. */
    newFolderLocation: defineMethod(noValue, z.object({ path: z.string().nullable() })),
    newFolderPath: defineMethod(
      z.object({ parentPath: Path, name: z.string().min(1) }),
      z.object({ path: z.string() }),
    ),
    rememberNewFolderLocation: defineMethod(z.object({ path: Path }), noValue),
    revealInFileManager: defineMethod(z.object({ path: Path }), z.object({ revealed: z.literal(true) })),
  },
  events: { created: WorkspaceChange, updated: WorkspaceChange, deleted: WorkspaceChange },
});
