import { mkdir, readdir, readFile, rename } from 'node:fs/promises';
import { homedir } from 'node:os';
import { dirname, join, resolve } from 'node:path';
import { ifMissing, type Logger, messageOf } from '@vorn/kernel';
import { exists } from '@vorn/kernel/files';
import writeFileAtomic from 'write-file-atomic';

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
  // Another place may have been in use. It is chosen once its name is known.
  if (stateHome === undefined) return own;
  const other = resolve(runtimeDirectory, stateHome || join(homedir(), '.local', 'state'), 'vorn');
  const isOwn = (await exists(own)) && (await listFolder(join(other, 'sessions'))).length === 0;
  const warn = (error: unknown) => logger.warn(`Could not keep the agent's chats in one place: ${messageOf(error)}`);
  if (!isOwn) await moveChats(own, other, warn);
  // The whole folder of the program may be moved.
  if (noted === undefined) await writeFileAtomic(note, isOwn ? 'vorn' : other).catch(warn);
  return isOwn ? own : other;
}

/** A place that cannot be looked at holds no chats that the agent could use. */
const listFolder = (folder: string): Promise<string[]> => readdir(folder).catch(() => []);

async function moveChats(from: string, to: string, onFailure: (error: unknown) => void): Promise<void> {
  for (const kind of ['sessions', 'snapshots']) {
    for (const name of await listFolder(join(from, kind))) {
      const target = join(to, kind, name);
      await mkdir(dirname(target), { recursive: true })
        .then(() => rename(join(from, kind, name), target))
        .catch(onFailure);
    }
  }
}
