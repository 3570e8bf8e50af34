import { access, lstat, readdir, stat } from 'node:fs/promises';
import { basename, dirname, join, sep } from 'node:path';
import type { BackendType, Event } from '@parcel/watcher';
import { createQueue } from '@vorn/kernel';
import { prepareToHoldSignals } from './holdSignals';

export interface Subscription {
  unsubscribe(): Promise<void>;
}
export interface TreeEvent {
  path: string;
  type: string;
}
export type TreeCallback = (error: Error | null, events: readonly TreeEvent[]) => void;

const BACKENDS: Partial<Record<NodeJS.Platform, BackendType>> = {
  win32: 'windows',
  linux: 'inotify',
  darwin: 'fs-events',
};

/** What changes all the time and that nobody looks at, as globs below the watched folder. */
const STORES = ['.git/objects', '.git/subtree-cache', '.hg/store'];
const IGNORED = [...STORES, ...STORES.map((store) => `*/${store}`)].map((store) => `${store}/**`);
const IGNORED_IN_GIT_DIRECTORY = ['objects/**', 'subtree-cache/**'];
const IN_STORE = new RegExp(`[\\\\/](?:${STORES.map((store) => store.replace('.', '\\.')).join('|')})(?:[\\\\/]|$)`);

/** Who looks at thousands of files at once gets all answers at once, and nothing else has a turn meanwhile. */
const LOOKS_AT_ONCE = 200;

/**
 * A folder is walked through before it is watched, one at a time in any case. On a network drive that takes seconds, and
 * those that waited for their turn in the threads that work with files would let no other work with files begin. So they
 * wait here, those of each disk by themselves.
 */
const walksOfDisk = new Map<number | undefined, ReturnType<typeof createQueue>>();

/** In a burst the system drops events and goes on. After any other error nothing is watched any more. */
export const isBurst = (error: Error): boolean => error.message.includes('must be re-scanned');

/**
 * Watches a folder with all that is in it. The library watches a folder that is new, but not the folders that were in it
 * by then: those are looked for, told about and watched by themselves. Fails when nobody wants it any more by its turn.
 */
export async function watchTree(root: string, callback: TreeCallback, isWanted = () => true): Promise<Subscription> {
  const [{ subscribe }, holdSignals] = await Promise.all([import('@parcel/watcher'), prepareToHoldSignals()]);
  const backend = BACKENDS[process.platform];
  const found = new Map<string, Promise<Subscription>>();
  let isOpen = true;
  let hasFailed = false;

  // The library's thread ends at the first signal that it gets. In the middle of this call, the program would wait for
  // that thread forever.
  const watch = (folder: string) =>
    walk(async () => {
      if (!isWanted()) throw new Error(`Nobody watches ${folder} any more.`);
      // The library fails where the folder is gone, and frees in another thread what belongs to this one: now and then the
      // program crashes.
      await access(folder);
      return holdSignals(() =>
        subscribe(folder, (error, events) => void handle(error, events), {
          ignore: basename(folder) === '.git' ? IGNORED_IN_GIT_DIRECTORY : IGNORED,
          ...(backend && { backend }),
        }),
      );
    });

  async function handle(error: Error | null, events: Event[] = []): Promise<void> {
    hasFailed ||= error !== null && !isBurst(error);
    if (!isOpen) return;
    callback(error, events);
    const told = new Set(events.map(({ path }) => path));
    const isEmptied = events.some(({ path, type }) => type === 'delete' && dirname(path) === root);
    // The system does not tell that a folder is gone while a program, such as a shell, stands in it.
    if (isEmptied && !told.has(root) && (await look(root))?.ino !== place?.ino && isOpen) {
      callback(null, [{ path: root, type: 'delete' }]);
      return;
    }
    for (const { path, type } of events) if (type === 'delete') void forget(path);
    const created = events.filter(({ type }) => type === 'create');
    const missed: TreeEvent[] = [];
    for (let start = 0; start < created.length; start += LOOKS_AT_ONCE) {
      const some = created.slice(start, start + LOOKS_AT_ONCE);
      for (const found of await Promise.all(some.map(({ path }) => watchFoldersIn(path, told)))) missed.push(...found);
    }
    if (isOpen && missed.length > 0) callback(null, missed);
  }

  /** Watches the folders in a new folder, and answers what came into it before it was watched. */
  async function watchFoldersIn(path: string, told: Set<string>): Promise<TreeEvent[]> {
    const entry = await lstat(path).catch(() => null);
    if (!entry?.isDirectory() || IN_STORE.test(path)) return [];
    for (const inner of await entriesOf(path)) {
      const folder = join(path, inner.name);
      if (!isOpen || !inner.isDirectory() || found.has(folder) || IN_STORE.test(folder)) continue;
      found.set(folder, watch(folder));
    }
    await Promise.allSettled(found.values());
    return listUntold(path, told);
  }

  async function forget(path: string): Promise<void> {
    for (const [folder, subscription] of found) {
      if (folder !== path && !folder.startsWith(path + sep)) continue;
      found.delete(folder);
      // The folder may have been gone before it was watched.
      await subscription.then((watched) => watched.unsubscribe()).catch(() => {});
    }
  }

  const place = await look(root);
  const walk = walksOfDisk.get(place?.dev) ?? createQueue();
  walksOfDisk.set(place?.dev, walk);
  const main = await watch(root);
  return {
    async unsubscribe() {
      isOpen = false;
      // The library has let go of everything, and who asks it to once more may wait for its ended thread forever: all of
      // the program would.
      if (hasFailed) return;
      await Promise.all([main.unsubscribe(), forget(root)]);
    },
  };
}

/** The disk has a number for each folder: one that was made anew under the same name has another. */
const look = (folder: string) => stat(folder).catch(() => undefined);

const entriesOf = (folder: string) => readdir(folder, { withFileTypes: true }).catch(() => []);

async function listUntold(folder: string, told: Set<string>): Promise<TreeEvent[]> {
  const events: TreeEvent[] = [];
  for (const entry of await entriesOf(folder)) {
    const path = join(folder, entry.name);
    if (IN_STORE.test(path)) continue;
    if (!told.has(path)) events.push({ path, type: 'create' });
    told.add(path);
    if (entry.isDirectory()) events.push(...(await listUntold(path, told)));
  }
  return events;
}
