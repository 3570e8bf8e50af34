import { cp, readdir, readFile } from 'node:fs/promises';
import { homedir } from 'node:os';
import { join, resolve } from 'node:path';
import { ifMissing, type Logger, messageOf } from '@vorn/kernel';
import { exists, replaceFile } from '@vorn/kernel/files';

interface Places {
  stateDirectory: string;
  /** Where the agent runs. */
  runtimeDirectory: string;
  /** `XDG_STATE_HOME`: it may be set one day, and missing on another, when the login shell is slow. */
  stateHome: string | undefined;
  logger: Pick<Logger, 'warn'>;
}

/** Where the agent keeps its chats and credentials. Once that is chosen, it stays. */
export async function findStateFolder(places: Places): Promise<string> {
  const { stateDirectory, runtimeDirectory, stateHome, logger } = places;
  const note = join(stateDirectory, 'state-folder');
  const noted = await readFile(note, 'utf8').catch(ifMissing(undefined));
  if (noted !== undefined && (await exists(resolve(stateDirectory, noted)))) return resolve(stateDirectory, noted);

  const own = join(stateDirectory, 'vorn');
  // Another place may have been in use. It is looked at once its name is known.
  if (stateHome === undefined) return own;
  const named = resolve(runtimeDirectory, stateHome || join(homedir(), '.local', 'state'), 'vorn');
  const isOwn = (await countChats(own)) > (await countChats(named));
  const [chosen, other] = isOwn ? [own, named] : [named, own];
  try {
    // Where both were in use, nothing is taken away from the other one: it may be that of another program.
    await cp(other, chosen, { recursive: true, force: false }).catch(ifMissing(undefined));
    // The whole folder of the program may be moved. A place that is missing today may be back tomorrow.
    if (noted === undefined) await replaceFile(note, isOwn ? 'vorn' : named);
  } catch (error) {
    logger.warn(`Could not bring the agent's chats to one place: ${messageOf(error)}`);
  }
  return chosen;
}

/** A place that cannot be looked at holds no chats that the agent could use. */
const countChats = async (place: string): Promise<number> =>
  (await readdir(join(place, 'sessions')).catch(() => [])).length;
