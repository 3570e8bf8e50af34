/*
 * Defines what is stored about outside apps, opens the store with its defaults, and merges in apps
 * from other files. Each import is tied to a mark in the store, which is set in the same write as
 * the merged data, so a file is either taken over and marked or left for another attempt.
 */
import { readFile } from 'node:fs/promises';
import { ifMissing, type KvStore, type Logger, messageOf, openRepairedStore, type PluginStorage } from '@vorn/kernel';
import { z } from 'zod';
import { ExternalAppsPort, PairedApp } from '../../../../contracts';

const StoredApp = PairedApp.extend({
  /** The SHA-256 of the app's token, which itself is kept nowhere. */
  tokenHash: z.string().regex(/^[0-9a-f]{64}$/),
});
export type StoredApp = z.infer<typeof StoredApp>;

const StoredApps = z.object({
  /** What the person chose; the endpoint also needs its feature to be on. */
  enabled: z.boolean(),
  port: ExternalAppsPort.nullable(),
  clients: z.array(StoredApp),
  importedFromOrigin: z.boolean(),
  importedFromVornAgent: z.boolean(),
});
type StoredApps = z.infer<typeof StoredApps>;

const DEFAULTS: StoredApps = {
  enabled: false,
  port: null,
  clients: [],
  importedFromOrigin: false,
  importedFromVornAgent: false,
};

export type ExternalAppsStore = KvStore<StoredApps>;

export const openExternalAppsStore = (storage: Pick<PluginStorage, 'kv'>): ExternalAppsStore =>
  openRepairedStore(storage, { namespace: 'agent-external-apps', fields: StoredApps.shape, defaults: DEFAULTS });

/**
 * These are also fields of the store, which lets `[mark]: true` set the right one.
 */
type ImportMark = 'importedFromOrigin' | 'importedFromVornAgent';

/** Takes over the paired apps of an earlier version, once. What is stored already wins. */
async function importApps(store: ExternalAppsStore, file: string, mark: ImportMark): Promise<void> {
  if (store.get(mark)) return;
  const text = await readFile(file, 'utf8').catch(ifMissing(undefined));
  if (text === undefined) {
    // Nothing to take over counts as done, so the file is not looked for again.
    store.set({ [mark]: true });
    return;
  }
  // Fields missing from the file get their defaults. Malformed JSON or a value of the wrong shape
  // throws here, before anything is written, and the mark stays unset.
  const found = { ...DEFAULTS, ...StoredApps.partial().parse(JSON.parse(text)) };
  // Read after the file has arrived, so changes made during the wait are kept.
  const { enabled, port, clients, importedFromOrigin } = store.snapshot();
  const stored = new Set(clients.map(({ id }) => id));
  // Stored a and b with b and c in the file give a, b, c, where b is the stored one. The setting
  // is on if either side had it on. The file's own origin mark is adopted too, which spares an
  // import that it had already made.
  store.set({
    enabled: enabled || found.enabled,
    port: port ?? found.port,
    clients: [...clients, ...found.clients.filter(({ id }) => !stored.has(id))],
    importedFromOrigin: importedFromOrigin || found.importedFromOrigin,
    [mark]: true,
  });
}

export async function importLegacyApps(
  store: ExternalAppsStore,
  files: readonly { file: string; mark: ImportMark }[],
  logger: Pick<Logger, 'warn'>,
): Promise<void> {
  // One after the other, since an earlier file wins over a later one and may set the later one's
  // mark. A failure is logged and the next file still gets its turn.
  for (const { file, mark } of files) {
    await importApps(store, file, mark).catch((error: unknown) => {
      logger.warn(
        `Could not import external AI apps from ${file}; will try again when the agent tools next start: ${messageOf(error)}`,
      );
    });
  }
}
