/*
 * Waits for moves announced by the object that tracks open files, and carries each one over to the
 * Browser panes whose local file lies at or below the moved path. The page gets its new address
 * first, then the pane's stored object and metadata are updated to match. Panes are fetched
 * through a callback at the time of use, because their handle can come and go while this listener
 * stays.
 */
import type { DomainObjectHandle, PluginSdk } from '@vorn/kernel';
import { movedPath, openFilesObject, pathBelow } from '@vorn/plugin-files/contracts';
import { fileType, type panesObject } from '@vorn/plugin-work-sessions/contracts';
import {
  BROWSER_PANE_KIND,
  browserPaneUrl,
  localFilePathFromUrl,
  localFileUrlFromPath,
  PAGE_URL_METADATA_KEY,
} from '../contracts';

interface Options {
  panes(): DomainObjectHandle<typeof panesObject> | undefined;
  renamePage(workSessionId: string, paneId: string, url: string): void;
  isWindows: boolean;
}

/** A page whose file the person renames, or a folder above it, is shown under its new name from then on. */
export function followRenames({ domainObjects, logger }: PluginSdk, { panes, renamePage, isWindows }: Options): void {
  async function follow(from: string, to: string) {
    for (const [workSessionId, session] of Object.entries(panes()?.getState().byWorkSession ?? {})) {
      for (const pane of session.panes.filter(({ kind }) => kind === BROWSER_PANE_KIND)) {
        const paneId = pane.id;
        const address = browserPaneUrl(pane);
        // A pane whose address yields no path under the moved one is skipped. After a move from /a
        // to /c, a page of /a/b.html continues as /c/b.html.
        const below = pathBelow(from, localFilePathFromUrl(address, isWindows));
        if (below === undefined) continue;
        const path = movedPath(to, below);
        // Query and fragment are no part of the file path, so they are taken from the old address
        // and put back behind the new one.
        const { search, hash } = new URL(address);
        const url = localFileUrlFromPath(path) + search + hash;
        renamePage(workSessionId, paneId, url);
        const metadata = { ...pane.metadata, [PAGE_URL_METADATA_KEY]: url };
        // Updates run one after another, and a rejected one ends the walk and reaches the logger
        // below.
        await panes()?.methods.update({ workSessionId, paneId, object: { type: fileType.id, id: path }, metadata });
      }
    }
  }
  domainObjects.track(openFilesObject, {
    added: (openFiles) =>
      void openFiles.on('moved', ({ from, to }) => {
        follow(from, to).catch((error: unknown) => logger.warn('A web page could not follow its file', error));
      }),
  });
}
