import type { PluginSdk } from '@vorn/kernel';
import { openFilesObject, pathBelow } from '@vorn/plugin-files/contracts';
import { copyAround, isSameCopy, originalOf, workSessionsObject } from '@vorn/plugin-work-sessions/contracts';

/**
 * Cells run on while their notebook is closed. Once the person deletes it nobody can open it again to stop them: `end`
 * is told which files those are.
 */
export function followDeletions(sdk: PluginSdk, end: (isDeleted: (path: string) => boolean) => void): void {
  const endBelow = (top: string) => end((path) => pathBelow(top, path) !== undefined);

  sdk.domainObjects.track(openFilesObject, {
    added: (openFiles) => void openFiles.on('trashed', ({ path }) => endBelow(path)),
  });
  sdk.domainObjects.track(workSessionsObject, {
    added: (sessions) =>
      void sessions.on('deleted', ({ workSession: { directory }, removeCopy }) => {
        // Asked to go together with others' copies, a session may itself work in a folder that stays.
        if (!removeCopy || !directory || originalOf(directory) === directory) return;
        const { workSessions } = sessions.getState();
        // The copy stays for another session.
        if (workSessions.some((other) => other.directory && isSameCopy(other.directory, directory))) return;
        endBelow(copyAround(directory));
      }),
  });
}
