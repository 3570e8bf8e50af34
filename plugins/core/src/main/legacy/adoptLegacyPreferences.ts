import { readFile } from 'node:fs/promises';
import { join } from 'node:path';
import type { Logger } from '@vorn/kernel';
import { parseLegacyPreferences, type LegacyPreferences } from './legacyPreferences';
import { mergePreferences } from '../models/preferences/mergePreferences';
import type { ModelPreferencesStore } from '../models/preferences/ModelPreferencesStore';

const FILE_NAME = 'model-preferences.json';

/** Earlier versions kept the preferences in files of their own: the chat plugin, and the app before it. */
const CHAT_PLUGIN = { folder: 'vorn.chat', label: "vorn.chat's" };
const OLDER_APP = { folder: 'vorn-ui', label: "origin's" };

/** Takes over the preferences of earlier versions, once. What the user has chosen here wins. */
export async function adoptLegacyPreferences(
  store: ModelPreferencesStore,
  /** Holds the storage folders of all plugins. */
  pluginsFolder: string,
  logger: Pick<Logger, 'warn'>,
): Promise<void> {
  if (store.adopted) return;
  const read = async ({ folder, label }: typeof CHAT_PLUGIN): Promise<LegacyPreferences | null | 'failed'> => {
    const path = join(pluginsFolder, folder, FILE_NAME);
    try {
      const text = await readFile(path, 'utf8');
      try {
        return parseLegacyPreferences(JSON.parse(text));
      } catch {
        logger.warn(`Saved model preferences in ${path} are unreadable`);
        return null;
      }
    } catch (error) {
      if ((error as NodeJS.ErrnoException).code === 'ENOENT') return null;
      logger.warn(`Could not read ${label} model preferences; will try again next launch`, error);
      return 'failed';
    }
  };

  const fromChat = await read(CHAT_PLUGIN);
  if (fromChat === 'failed') return;
  const fromOlderApp = fromChat?.holdsOlderOnes ? null : await read(OLDER_APP);
  if (fromOlderApp === 'failed') return;

  const { preferences } = [fromChat, fromOlderApp].reduce(
    (merged, earlier) => (earlier ? mergePreferences(merged, earlier) : merged),
    { preferences: store.preferences, autoFreeChosen: store.autoFreeChosenHere },
  );
  store.adopt(preferences);
}
