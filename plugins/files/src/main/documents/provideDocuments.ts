/*
 * Provides the documents object, through which folders are listed and files are read, saved,
 * renamed, trashed and opened in other editors. A call that names a workspace folder first has
 * that folder authorized, then runs its operation, and any failure is put into words on the way
 * out. Paths come in relative to the workspace and are resolved before the disk is touched.
 * Operations that change something also check where links lead.
 */
import { constants } from 'node:fs';
import { access, lstat, readdir, rename } from 'node:fs/promises';
import { basename, dirname, join, posix } from 'node:path';
import { createGitClient } from '@vorn/git-client';
import {
  KernelError,
  kernelTrashObject,
  type PluginSdk,
  requireObject,
  shareRuns,
  whenEnvironmentReady,
} from '@vorn/kernel';
import { flushFile, isFile } from '@vorn/kernel/files';
import { noteEdit } from '@vorn/plugin-core/contracts';
import { workspacesObject } from '@vorn/plugin-work-sessions/contracts';
import { documentsObject, type FileLinkResolution } from '../../contracts';
import type { EditorLauncher } from '../editors/createEditorLauncher';
import { checkRelativePath, explainFailure, leadsOutside, refuseOutside, resolveEntry } from './entryPaths';
import { readGitStatus } from './gitStatus';
import { listFiles, listTree } from './listings';
import { readDocument } from './readFile';
import { writeDocument } from './writeFile';

const MATCH_LIMIT = 50;

/** Every way from the windows to the files of workspaces. Answers what the agent's tool asks as well. */
export function provideDocuments(sdk: PluginSdk, editors: EditorLauncher) {
  const git = createGitClient({ logger: sdk.logger });
  const readTree = shareRuns((folder: string) => listTree(git, folder));
  const readFiles = shareRuns((folder: string) => listFiles(git, folder));

  // Looks the workspaces up on each call, so a folder is judged by what is registered at that
  // moment.
  async function authorize(folder: string): Promise<void> {
    const workspaces = requireObject(sdk.domainObjects, workspacesObject, 'Workspaces are unavailable.');
    const { allowed } = await workspaces.methods.authorize({ path: folder, rule: 'folder' });
    if (!allowed) throw new KernelError('VALIDATION', 'Workspace directory is not registered.');
  }

  /** Runs an operation in a folder that belongs to a workspace. */
  const within =
    <Input extends { workspaceDirectory: string; relativePath?: string }, Output>(
      operation: (input: Input) => Promise<Output>,
      sentences?: Record<string, string>,
    ) =>
    async (input: Input): Promise<Output> => {
      // Stands before the try, so that this refusal reaches the caller as it is and is not
      // reworded by explainFailure.
      await authorize(input.workspaceDirectory);
      try {
        // The await matters: a promise returned without it would reject after the try has been
        // left, and the failure would not be explained.
        return await operation(input);
      } catch (error) {
        throw explainFailure(error, sentences, input.relativePath);
      }
    };

  const existingPaths = within(
    async ({ workspaceDirectory, relativePaths }: { workspaceDirectory: string; relativePaths: string[] }) => {
      const exist = await Promise.all(
        relativePaths.map(async (path) => {
          try {
            return await isFile(resolveEntry(workspaceDirectory, path));
          } catch {
            // A path that resolveEntry refuses counts as missing here. One bad path among many
            // must not make the whole answer fail.
            return false;
          }
        }),
      );
      return { paths: relativePaths.filter((_path, index) => exist[index]) };
    },
  );

  sdk.domainObjects.provide(documentsObject, () => ({
    initialState: {},
    methods: {
      list: within(
        async ({ workspaceDirectory, relativePath }) => {
          const folder = relativePath ? resolveEntry(workspaceDirectory, relativePath) : workspaceDirectory;
          // Without this a folder that is not there would look empty.
          await access(folder, constants.R_OK);
          return readTree(folder);
        },
        { EACCES: 'No permission to read this folder.', ENOENT: 'This folder is gone.' },
      ),
      listFiles: within(({ workspaceDirectory }) => readFiles(workspaceDirectory)),
      existingPaths,
      resolveFileLink: within(async ({ workspaceDirectory, relativePath }): Promise<FileLinkResolution> => {
        const path = checkRelativePath(relativePath);
        // The exact place is tried first, which spares listing the workspace for a link that is
        // complete.
        if (await isFile(join(workspaceDirectory, path))) return { kind: 'exact', paths: [path], truncated: false };
        const { paths, truncated } = await readFiles(workspaceDirectory);
        // The slash before the path keeps a match to whole names: main.ts finds src/main.ts, but
        // ain.ts does not.
        const matches = paths.filter((known) => known === path || known.endsWith(`/${path}`)).slice(0, MATCH_LIMIT);
        return { kind: matches.length > 0 ? 'matches' : 'none', paths: matches, truncated };
      }),
      read: within(async ({ workspaceDirectory, relativePath }) => {
        const path = resolveEntry(workspaceDirectory, relativePath);
        return readDocument(path, await leadsOutside(workspaceDirectory, path));
      }),
      write: within(
        async ({ workspaceDirectory, relativePath, ...save }) => {
          const path = resolveEntry(workspaceDirectory, relativePath);
          const result = await writeDocument(path, save, async () => {
            // A file that is gone is made again where it was, with its folders.
            let entry = path;
            // Climbs to the nearest entry that exists, as links can only be followed from there.
            // For gone/deep/a.txt with no folder gone it ends at the workspace folder. lstat also
            // stops at a link whose target is missing.
            while (entry !== workspaceDirectory && !(await lstat(entry).catch(() => null))) entry = dirname(entry);
            // Fails when the workspace folder itself is gone. Otherwise the save would go on to
            // make missing folders and bring back an empty workspace with one file in it.
            await access(workspaceDirectory);
            await refuseOutside(workspaceDirectory, entry);
          });
          if (result.status === 'saved') {
            // A step of the agent may end while the disk is busy.
            noteEdit(sdk, path);
            // When this fails the caller sees an error although the new text is already in the
            // file. A second save with the same text still passes, since writeDocument accepts a
            // disk that holds just that text.
            await flushFile(path);
          } else if (!result.diskRevision && (await readdir(workspaceDirectory)).length === 0) {
            // The file is missing and so is everything else in the workspace, so the caller can
            // tell this from the deletion of a single file.
            return { ...result, isWorkspaceEmpty: true as const };
          }
          return result;
        },
        {
          EACCES: 'No permission to write to this file.',
          EPERM: 'No permission to write to this file.',
          ENOENT: 'The folder of this file is gone.',
        },
      ),
      gitStatus: within(async ({ workspaceDirectory }) => {
        const entries = await readGitStatus(sdk, workspaceDirectory);
        return entries && { entries };
      }),
      // Not wrapped in within, as the question concerns the machine and names no workspace folder.
      listExternalEditors: async () => {
        await whenEnvironmentReady(sdk);
        return { editors: [...(await editors.listAvailable())] };
      },
      openExternalEditor: within(async ({ workspaceDirectory, relativePath, editor }) => {
        await whenEnvironmentReady(sdk);
        await editors.open(editor, resolveEntry(workspaceDirectory, relativePath));
        return { opened: true as const };
      }),
      rename: within(({ workspaceDirectory, relativePath, newName }) =>
        renameEntry(workspaceDirectory, checkRelativePath(relativePath), newName),
      ),
      trash: within(async ({ workspaceDirectory, relativePath }) => {
        const trash = requireObject(sdk.domainObjects, kernelTrashObject, 'Moving files to the trash is unavailable.');
        const path = resolveEntry(workspaceDirectory, relativePath);
        // Only the parent is checked, so a link that leads outside can itself be trashed, while a
        // file behind such a link cannot.
        await refuseOutside(workspaceDirectory, dirname(path));
        await trash.methods.moveToTrash({ path });
        return { trashed: true as const };
      }),
    },
  }));
  return { existingPaths };
}

/** Gives a file or folder another name where it is. Nothing that has the name already is replaced. */
async function renameEntry(folder: string, path: string, newName: string): Promise<{ relativePath: string }> {
  // A separator would move the entry to another folder, and the two dot names stand for folders
  // that exist already.
  if (/[/\\\0]/.test(newName) || newName === '.' || newName === '..') {
    throw new KernelError('VALIDATION', `"${newName}" can't be used as a name.`);
  }
  const relativePath = posix.join(posix.dirname(path), newName);
  const [from, to] = [join(folder, path), join(folder, relativePath)];
  await refuseOutside(folder, dirname(from));
  // lstat looks at links themselves, not at their targets. A missing target is the good case and
  // becomes null, while a missing source rejects and ends the rename.
  const [source, target] = await Promise.all([lstat(from), lstat(to).catch(() => null)]);
  // Where letter case does not count, the name may be that of the entry itself.
  const isItself = target?.ino === source.ino && target.dev === source.dev && isOtherCase(basename(from), newName);
  // Changing a.ts to A.ts on a disk that ignores case finds the entry itself, with the same inode
  // and device, and goes on. A second hard link under a different name has the same inode too, but
  // is still refused.
  if (target && !isItself) throw new KernelError('BUSINESS', `"${newName}" already exists in this folder.`);
  await rename(from, to);
  return { relativePath };
}

const isOtherCase = (name: string, other: string) => name.toLowerCase() === other.toLowerCase();
