/*
 * Assembles the main side of the work sessions plugin. Registering first brings over what earlier
 * storage holds, then provides the domain objects and services one by one. Two of these steps
 * leave something behind for later: the file watcher, which start and stop use, and the remaining
 * work of the sessions, which start runs beside it.
 */
import { definePlugin } from '@vorn/kernel';
import { provideSessionCleanup } from './cleanup/provideSessionCleanup';
import { provideFileWatcher } from './file-watcher/provideFileWatcher';
import { provideLayoutPresets } from './layout-presets/provideLayoutPresets';
import { importEarlierPresets } from './legacy/importEarlierPresets';
import { importFromOrigin } from './legacy/importFromOrigin';
import { providePanes } from './panes/providePanes';
import { provideSavedItems } from './saved/provideSavedItems';
import { adoptLegacyStores } from './legacy/adoptLegacyStores';
import { moveLegacyKeybindings } from './legacy/moveLegacyKeybindings';
import { provideWorkSessions } from './work-sessions/provideWorkSessions';
import { provideWorkspaces } from './workspaces/provideWorkspaces';

/** Each step relies on those before it: what follows sessions needs them to be there. */
export function createWorkSessionsMainPlugin() {
  // Does nothing until register has put the real work here.
  let finishEarlierWork = async () => {};
  let fileWatcher: ReturnType<typeof provideFileWatcher> | undefined;
  return definePlugin({
    async register(sdk) {
      // The four legacy steps are awaited in turn, so what they bring over is in place before
      // anything is provided that could read it.
      await adoptLegacyStores(sdk);
      await moveLegacyKeybindings(sdk);
      await importFromOrigin(sdk);
      await importEarlierPresets(sdk);
      provideWorkspaces(sdk);
      fileWatcher = provideFileWatcher(sdk);
      finishEarlierWork = provideWorkSessions(sdk);
      provideSessionCleanup(sdk);
      providePanes(sdk);
      provideSavedItems(sdk);
      provideLayoutPresets(sdk);
    },
    async start() {
      await Promise.all([fileWatcher?.start(), finishEarlierWork()]);
    },
    stop: () => fileWatcher?.stop(),
  });
}
