import { dirname, join } from 'node:path';
import { hostServicesOf, messageOf, type PluginSdk } from '@vorn/kernel';
import { notificationsObject } from '@vorn/plugin-shell/contracts';
import { openStore } from '../storage/stores';
import { handOverReplaced } from './handOverReplaced';
import { mergeOriginSessions } from './mergeOriginSessions';
import { createOriginReader, type OriginReader } from './originDatabase';

interface ImportFlags {
  importedFromOrigin: boolean;
  originImportVerified: boolean;
}

const DONE: ImportFlags = { importedFromOrigin: true, originImportVerified: true };

type Identified = readonly { id: string }[];

/**
 * Whether the records are to be taken over. Earlier versions could note an import of which nothing had arrived: then it
 * is made up for, but not where the person has since deleted a part.
 */
function isWanted({ importedFromOrigin }: ImportFlags, origin: Identified, current: Identified): boolean {
  const known = new Set(current.map(({ id }) => id));
  return !importedFromOrigin || (origin.length > 0 && !origin.some(({ id }) => known.has(id)));
}

/** Takes over, once, the workspaces and sessions of the earlier desktop app. Its database stays as it is. */
export async function importFromOrigin(sdk: PluginSdk): Promise<void> {
  const path = join(dirname(hostServicesOf(sdk).storage.dir), 'vorn-ui', 'data.db');
  const reader = createOriginReader(path, sdk.logger);
  reopenOriginArchives(sdk);
  const attempt = (what: string, run: () => Promise<void>) =>
    run().catch((error: unknown) => reportFailure(sdk, what, path, error));
  await attempt('workspaces', () => importWorkspaces(sdk, reader));
  await attempt('sessions', () => importSessions(sdk, reader));
  handOverReplaced(sdk);
}

const isDone = (flags: ImportFlags) => flags.importedFromOrigin && flags.originImportVerified;

async function importWorkspaces(sdk: PluginSdk, reader: OriginReader): Promise<void> {
  const store = openStore(sdk, 'workspaces');
  const current = store.snapshot();
  if (isDone(current)) return;
  const origin = await reader.workspaces();
  const known = new Set(current.workspaces.map(({ id }) => id));
  const added = isWanted(current, origin, current.workspaces) ? origin.filter(({ id }) => !known.has(id)) : [];
  store.set({ workspaces: [...current.workspaces, ...added], ...DONE });
}

async function importSessions(sdk: PluginSdk, reader: OriginReader): Promise<void> {
  const store = openStore(sdk, 'work-sessions');
  const current = store.snapshot();
  if (isDone(current)) return;
  const origin = await reader.sessions();
  const { workSessions } = current;
  const isMerged = isWanted(current, origin, workSessions);
  store.set({ workSessions: isMerged ? mergeOriginSessions(workSessions, origin) : workSessions, ...DONE });
}

/** An earlier import took archived sessions for open ones. With this time their chats archive them again. */
function reopenOriginArchives(sdk: PluginSdk): void {
  try {
    const store = openStore(sdk, 'work-sessions');
    const { importedFromOrigin, originArchivesReopened, workSessions } = store.snapshot();
    if (originArchivesReopened) return;
    const reopened = workSessions.map((session) =>
      importedFromOrigin && !session.archived && session.archiveChangedAt === session.createdAt
        ? { ...session, archiveChangedAt: 0 }
        : session,
    );
    store.set({ workSessions: reopened, originArchivesReopened: true });
  } catch (error) {
    sdk.logger.warn(`Could not reopen origin's archived sessions; will try again next launch: ${messageOf(error)}`);
  }
}

function reportFailure(sdk: PluginSdk, what: string, path: string, error: unknown): void {
  sdk.logger.warn(`Could not import ${what} from ${path}; will try again next launch: ${messageOf(error)}`);
  // Where it cannot be shown, the log still has it.
  const post = () =>
    sdk.domainObjects
      .get(notificationsObject)
      ?.methods.post({
        id: 'origin-import-failed',
        level: 'warning',
        title: "Some workspaces or sessions from the previous version weren't brought over",
        description: 'They are still on this computer; Vorn will try again the next time it starts.',
      })
      .catch(() => {});
  sdk.domainObjects.track(notificationsObject, { added: () => void post() });
}
