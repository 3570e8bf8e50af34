import { defineDomainObject, defineMethod, emptyRecord, noValue } from '@vorn/kernel';
import { z } from 'zod';
import { ExternalEditorId } from './externalEditors';

/** A larger file is not read at all. */
export const FILE_READ_LIMIT_BYTES = 64 * 1024 * 1024;
/** Of a longer text only the beginning is read, and it cannot be edited. */
export const TEXT_LIMIT_BYTES = 1024 * 1024;

const FilePath = z.string().min(1).max(32_768);

/** An absolute workspace folder, as its workspace spells it. */
export const WorkspaceFolderInput = z.object({ workspaceDirectory: FilePath });
export type WorkspaceFolderInput = z.infer<typeof WorkspaceFolderInput>;

/** The path counts from the folder. */
export const WorkspaceFileInput = WorkspaceFolderInput.extend({ relativePath: FilePath });
export type WorkspaceFileInput = z.infer<typeof WorkspaceFileInput>;

export const FileList = z.object({
  paths: z.array(z.string()),
  /** There are more than the list holds. */
  truncated: z.boolean(),
});
export type FileList = z.infer<typeof FileList>;

export const FileTreeList = FileList.extend({
  /** Those of the paths that are links to folders. What lies in them is listed by itself: a link may lead in circles. */
  links: z.array(z.string()),
  /** The folders that the limit left no room for. What lies in them is listed by itself, too. */
  unread: z.array(z.string()),
});
export type FileTreeList = z.infer<typeof FileTreeList>;

export const TableFormat = z.enum(['parquet']);
export type TableFormat = z.infer<typeof TableFormat>;

const sized = { byteLength: z.int().min(0) };

export const FileReadResult = z.discriminatedUnion('kind', [
  z.object({
    kind: z.literal('text'),
    contents: z.string(),
    ...sized,
    /** Only the beginning is there, to read and not to edit. */
    truncated: z.boolean(),
    /** Names this content when it is saved; a text without one cannot be saved. */
    revision: z.string().optional(),
    /** Why a whole text cannot be saved: it is not UTF-8, or a link leads out of the workspace to it. */
    readOnlyReason: z.enum(['encoding', 'outside']).optional(),
  }),
  z.object({ kind: z.literal('image'), mimeType: z.string(), base64: z.string(), ...sized }),
  z.object({ kind: z.literal('table'), format: TableFormat, base64: z.string(), ...sized, revision: z.string() }),
  z.object({
    kind: z.literal('unsupported'),
    reason: z.enum(['binary', 'too-large', 'preview-deferred', 'invalid-table']),
    ...sized,
  }),
]);
export type FileReadResult = z.infer<typeof FileReadResult>;

export const FileWriteResult = z.discriminatedUnion('status', [
  z.object({ status: z.literal('saved'), revision: z.string() }),
  /** The file was changed by somebody else, and nothing was written. Without a file the disk's revision is empty. */
  z.object({
    status: z.literal('conflict'),
    diskRevision: z.string(),
    /** All else in the workspace's folder is gone, too, as when its disk was taken away. */
    isWorkspaceEmpty: z.literal(true).optional(),
  }),
]);
export type FileWriteResult = z.infer<typeof FileWriteResult>;

export const FileGitStatus = z.enum(['added', 'modified', 'deleted', 'renamed', 'untracked', 'conflicted']);
export type FileGitStatus = z.infer<typeof FileGitStatus>;

export const FileGitStatusEntry = z.object({ path: z.string(), status: FileGitStatus });
export type FileGitStatusEntry = z.infer<typeof FileGitStatusEntry>;

/** The files that a text in the transcript may mean. */
export const FileLinkResolution = z.object({
  kind: z.enum(['exact', 'matches', 'none']),
  paths: z.array(z.string()).max(50),
  truncated: z.boolean(),
});
export type FileLinkResolution = z.infer<typeof FileLinkResolution>;

/** A digest of a file's bytes. */
const Revision = z.string().regex(/^[a-f0-9]{64}$/);

/** Every method refuses folders that belong to no workspace. */
export const documentsObject = defineDomainObject({
  id: 'vorn.files/documents',
  home: 'main',
  description: 'Listing, reading and saving files inside workspace folders.',
  state: emptyRecord,
  methods: {
    /** The entries of the folder's tree, or of a folder in it; their paths count from there. */
    list: defineMethod(WorkspaceFileInput.partial({ relativePath: true }), FileTreeList),
    /** The files that can be mentioned. */
    listFiles: defineMethod(WorkspaceFolderInput, FileList),
    resolveFileLink: defineMethod(WorkspaceFileInput, FileLinkResolution),
    /** Those of the paths that are files. */
    existingPaths: defineMethod(
      WorkspaceFolderInput.extend({ relativePaths: z.array(FilePath).min(1).max(512) }),
      z.object({ paths: z.array(z.string()) }),
    ),
    read: defineMethod(WorkspaceFileInput, FileReadResult),
    /** `force` overwrites what somebody else wrote since the expected revision. */
    write: defineMethod(
      WorkspaceFileInput.extend({
        contents: z.string(),
        expectedRevision: Revision,
        force: z.boolean().optional(),
      }),
      FileWriteResult,
    ),
    /** Null while the folder is not under version control. */
    gitStatus: defineMethod(WorkspaceFolderInput, z.object({ entries: z.array(FileGitStatusEntry) }).nullable()),
    listExternalEditors: defineMethod(noValue, z.object({ editors: z.array(ExternalEditorId) })),
    openExternalEditor: defineMethod(
      WorkspaceFileInput.extend({ editor: ExternalEditorId }),
      z.object({ opened: z.literal(true) }),
    ),
    rename: defineMethod(
      WorkspaceFileInput.extend({ newName: z.string().min(1).max(255) }),
      z.object({ relativePath: z.string() }),
    ),
    trash: defineMethod(WorkspaceFileInput, z.object({ trashed: z.literal(true) })),
  },
});
