/*
 * Carries out what the tree asks for, renaming and trashing, and brings the tabs into line
 * afterwards. The file operation comes first; only if it succeeds are the registry, the open-files
 * object and the panes told, and a failure in that second part does not change the answer. Paths
 * come in relative to the workspace folder and are made absolute to find the panes at or below
 * them.
 */
import { runAction, showToast } from '@vorn/plugin-shell/contracts';
import { fileType, paneKindPoint, panesObject } from '@vorn/plugin-work-sessions/contracts';
import {
  fileBaseName,
  filesPanePath,
  filesPlugin,
  joinWorkspacePath,
  movedPath,
  openFilesObject,
  pathBelow,
} from '../../contracts';
import { type FilesServices, requireDocuments } from '../services';

/** Of a file, on every system. */
const LONGEST_NAME = 255;

export interface FileTreeActions {
  /** Answers whether the entry has the new name. */
  rename(relativePath: string, newName: string): Promise<boolean>;
  reportRenameError(message: string): void;
  /** Answers whether the entry is in the trash. */
  trash(relativePath: string): Promise<boolean>;
  unsavedCount(relativePath: string): number;
}

/** What the tree does to files, with the tabs and unsaved texts that it concerns. Failures are told in toasts. */
export function createFileTreeActions(
  { sdk, registry }: Pick<FilesServices, 'sdk' | 'registry'>,
  workSessionId: string,
  workspaceDirectory: string,
): FileTreeActions {
  const absolute = (relativePath: string) => joinWorkspacePath(workspaceDirectory, relativePath);
  const sessions = () => sdk.domainObjects.get(panesObject)?.getState().byWorkSession ?? {};
  // Finds the tabs that show the path itself, for which below is an empty string, or something
  // inside it. Panes elsewhere give undefined and drop out, so the check must not be for a falsy
  // value.
  const panesBelow = (path: string, sessionId = workSessionId) =>
    (sessions()[sessionId]?.panes ?? []).flatMap((pane) => {
      const below = pathBelow(path, filesPanePath(pane));
      return below === undefined ? [] : [{ pane, below }];
    });

  async function followRename(from: string, to: string, sessionId = workSessionId): Promise<void> {
    const notice = { workSessionId: sessionId, from, to };
    registry.follow(notice);
    // Other windows then find the file gone from its old place.
    await sdk.domainObjects
      .get(openFilesObject)
      ?.methods.announceMove(notice)
      .catch(() => {});
    const panes = sdk.domainObjects.get(panesObject);
    await Promise.all(
      panesBelow(from, sessionId).map(async ({ pane, below }) => {
        // Only a tab of the renamed entry itself takes the new name. A tab of a file inside a
        // renamed folder gets a new path but keeps its title and icon.
        const name = fileBaseName(to);
        await panes?.methods.update({
          workSessionId: sessionId,
          paneId: pane.id,
          object: { type: fileType.id, id: movedPath(to, below) },
          ...(below === '' && { title: name, iconKey: name }),
        });
      }),
    );
  }

  return {
    async rename(relativePath, newName) {
      const from = absolute(relativePath);
      let to = from;
      const isDone = await runAction(sdk, 'Could not rename', async () => {
        // A name of 255 UTF-16 units passes, one of 256 does not. Throwing inside runAction stops
        // the rename before any file is touched.
        if (newName.length > LONGEST_NAME) throw new Error('This name is too long.');
        if (registry.savingUnder(workSessionId, from)) throw new Error('Wait for the save to finish, then rename.');
        const renamed = await requireDocuments(sdk).rename({ workspaceDirectory, relativePath, newName });
        // The new place is taken from the answer, not put together from newName.
        to = absolute(renamed.relativePath);
      });
      if (!isDone) return false;
      // Other sessions in the same folder may show it, too.
      const others = Object.keys(sessions()).filter((id) => id !== workSessionId && panesBelow(from, id).length > 0);
      // The file has its new name by now, so trouble with the tabs is reported but the answer
      // stays true. The other sessions were picked beforehand, while their panes still had the old
      // path.
      await runAction(sdk, 'Could not update the open tabs', async () => {
        await followRename(from, to);
        await Promise.all(others.map((id) => followRename(from, to, id)));
      });
      return true;
    },
    reportRenameError: (message) => showToast(sdk, { level: 'error', title: 'Could not rename', description: message }),
    async trash(relativePath) {
      const isDone = await runAction(sdk, 'Could not move to the trash', () =>
        requireDocuments(sdk).trash({ workspaceDirectory, relativePath }),
      );
      // Tabs stay open if the entry could not be moved.
      if (!isDone) return false;
      const panes = sdk.domainObjects.get(panesObject);
      const closing = panesBelow(absolute(relativePath)).map(async ({ pane }) => {
        await panes?.methods.close({ workSessionId, paneId: pane.id });
      });
      await runAction(sdk, 'Could not close the open tabs', () => Promise.all(closing));
      await sdk.domainObjects
        .get(openFilesObject)
        ?.methods.announceTrashed({ path: absolute(relativePath) })
        .catch(() => {});
      return true;
    },
    unsavedCount(relativePath) {
      const path = absolute(relativePath);
      // The map is built anew for each count, so deleting from it does not touch the registered
      // extensions. The plugin's own kind is taken out because its files are counted through
      // registry.unsavedUnder and would otherwise count twice.
      const kinds = new Map(sdk.extensions.list(paneKindPoint).map(({ key, implementation }) => [key, implementation]));
      kinds.delete(filesPlugin.paneKinds.files.key);
      // Such as notebooks, which other plugins show.
      const others = panesBelow(path).filter(({ pane }) => kinds.get(pane.kind)?.unsaved?.get().has(pane.id));
      return registry.unsavedUnder(workSessionId, path) + others.length;
    },
  };
}
