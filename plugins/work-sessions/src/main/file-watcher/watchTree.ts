import { type FSWatcher, watch } from 'node:fs';
import { access, lstat, readdir, stat } from 'node:fs/promises';
import { basename, dirname, join } from 'node:path';
import { createQueue, messageOf } from '@vorn/kernel';
import type { FileChange } from '../../contracts';

export interface Subscription {
  unsubscribe(): Promise<void>;
}
/** After an error nothing is watched any more. */
export type TreeCallback = (error: Error | null, events: readonly FileChange[]) => void;

/** What changes all the time and that nobody looks at. */
const STORE = /[\\/]\.(?:git[\\/](?:objects|subtree-cache)|hg[\\/]store)$/;

/** What changes so soon after something else is told together with it. */
const TOGETHER_MS = 50;

/** Who looks at thousands of files at once gets all answers at once, and nothing else has a turn meanwhile. */
const LOOKS_AT_ONCE = 200;

/**
 * A folder is walked through as it is watched, one at a time in any case. On a network drive that takes seconds, and several
 * at once would let no other work with files begin. Those of each disk wait by themselves.
 */
const walksOfDisk = new Map<number, ReturnType<typeof createQueue>>();

export function isWatchResourceExhausted(error: unknown): boolean {
  const { code } = error as { code?: unknown };
  return /No space left on device|Too many open files|ENOSPC|EMFILE/.test(`${String(code)} ${messageOf(error)}`);
}

/**
 * Watches a folder with all that is in it. The system tells only what comes, goes and changes in a single folder, so each
 * one is watched by itself. Fails when nobody wants it any more by its turn.
 */
export async function watchTree(root: string, callback: TreeCallback, isWanted = () => true): Promise<Subscription> {
  const folders = new Map<string, { watcher: FSWatcher; inner: Set<string> }>();
  const inOrder = createQueue();
  /** What has changed since it was last told, and whether it came or went. */
  let changed = new Map<string, boolean>();
  let isOpen = true;
  const isEnded = () => !isOpen || !isWanted();

  function note(path: string, hasComeOrGone: boolean): void {
    if (changed.size === 0) {
      setTimeout(() => void inOrder(tell).catch((error: Error) => isOpen && callback(error, [])), TOGETHER_MS);
    }
    changed.set(path, hasComeOrGone || changed.get(path) === true);
  }

  /** Watches a folder with all that is in it, and adds to `found` what that is. */
  async function add(folder: string, found?: string[]): Promise<void> {
    // `watch` holds up the program until the disk has answered. It answers at once where somebody has just looked.
    await access(folder);
    if (isEnded()) throw new Error(`Nobody watches ${root} any more.`);
    forget(folder);
    const watcher = watch(folder, (event, name) => note(join(folder, name ?? ''), event === 'rename'));
    folders.set(folder, { watcher, inner: new Set() });
    folders.get(dirname(folder))?.inner.add(folder);
    for (const entry of await readdir(folder, { withFileTypes: true })) {
      const path = join(folder, entry.name);
      found?.push(path);
      if (!entry.isDirectory() || STORE.test(path)) continue;
      await addInner(path, found);
    }
  }

  /** One that is gone again, or that only others may read, keeps nobody from the rest. */
  const addInner = (folder: string, found?: string[]) =>
    add(folder, found).catch((error: unknown) => {
      if (isEnded() || isWatchResourceExhausted(error)) throw error;
    });

  function forget(folder: string): void {
    const forgotten = folders.get(folder);
    if (!forgotten) return;
    folders.delete(folder);
    folders.get(dirname(folder))?.inner.delete(folder);
    forgotten.watcher.close();
    for (const inner of forgotten.inner) forget(inner);
  }

  async function tell(): Promise<void> {
    const batch = [...changed];
    // A folder tells of its own end under its own name, as of something in it.
    const mayBeAnew = changed.get(join(root, basename(root))) === true;
    changed = new Map();
    // The system does not tell that a folder is gone while a program, such as a shell, stands in it.
    const now = await stat(root).catch(() => undefined);
    // The disk gives the number of a deleted folder again. In containers a folder's first change gives it a new time of birth.
    if (now?.ino !== place.ino || (mayBeAnew && now.birthtimeMs !== place.birthtimeMs)) {
      if (isOpen) callback(null, [{ path: root, type: 'delete' }]);
      return;
    }
    const events: FileChange[] = [];
    const told = new Set<string>();
    for (let start = 0; start < batch.length; start += LOOKS_AT_ONCE) {
      const some = batch.slice(start, start + LOOKS_AT_ONCE);
      const entries = await Promise.all(some.map(([path]) => lstat(path).catch(() => null)));
      for (const [index, [path, hasComeOrGone]] of some.entries()) {
        const entry = entries[index];
        if (told.has(path)) continue;
        if (entry) events.push({ path, type: hasComeOrGone ? 'create' : 'update' });
        else if (hasComeOrGone) events.push({ path, type: 'delete' });
        if (!hasComeOrGone) continue;
        forget(path);
        const found: string[] = [];
        if (entry?.isDirectory() && !STORE.test(path)) await addInner(path, found);
        for (const inner of found) {
          if (!told.has(inner)) events.push({ path: inner, type: 'create' });
          told.add(inner);
        }
      }
    }
    if (isOpen && events.length > 0) callback(null, events);
  }

  async function unsubscribe(): Promise<void> {
    isOpen = false;
    forget(root);
  }

  const place = await stat(root);
  const walk = walksOfDisk.get(place.dev) ?? createQueue();
  walksOfDisk.set(place.dev, walk);
  try {
    await walk(() => inOrder(() => add(root)));
  } catch (error) {
    await unsubscribe();
    throw error;
  }
  return { unsubscribe };
}
