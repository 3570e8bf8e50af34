/*
 * Waits for panes to open and gives those of the files kind that hold a file its base name, as
 * title and as icon key.
 */
import type { PluginSdk } from '@vorn/kernel';
import { fileType, panesObject } from '@vorn/plugin-work-sessions/contracts';
import { fileBaseName, FILES_PANE_KIND } from '../contracts';

/** A new pane with a file is named after it. */
export function titleFilePanes(sdk: PluginSdk): void {
  // Nobody awaits the update, so its failure is caught and logged here.
  sdk.domainObjects.track(panesObject, {
    added(panes) {
      panes.on('opened', ({ workSessionId, pane: { id: paneId, kind, object } }) => {
        if (kind !== FILES_PANE_KIND || object?.type !== fileType.id) return;
        const name = fileBaseName(object.id);
        panes.methods
          .update({ workSessionId, paneId, title: name, iconKey: name })
          .catch((error: unknown) => sdk.logger.warn('Could not title a file pane', error));
      });
    },
  });
}
