import { appendFile, readdir, readFile, rm, stat, statfs, utimes, writeFile } from 'node:fs/promises';
import { basename, join } from 'node:path';

/** Runs a git command in a store, which has all its input at once. */
export type StoreCommand = (args: readonly string[], input?: string) => Promise<string>;

const PAUSE_MS = 24 * 60 * 60 * 1000;
/** Holds what had to stay when the store was last packed, and tells by its own time when that was tried. */
const MARK = 'packed';
const MODESTLY = ['-c', 'pack.threads=1', '-c', 'pack.windowMemory=256m', '-c', 'pack.compression=1'];

/** Git leaves half a pack or copy behind where it found no more room, or was ended. */
export async function removeHalves(store: string): Promise<void> {
  const objects = join(store, 'objects');
  const names = await readdir(objects, { recursive: true }).catch(() => []);
  const halves = names.filter((name) => /^\.?tmp[-_]/.test(basename(name)));
  await Promise.all(halves.map((name) => rm(join(objects, name), { recursive: true, force: true })));
}

/** Git writes a whole new pack of what stays before the old ones go, and others write meanwhile. */
async function hasRoom(store: string, command: StoreCommand): Promise<boolean> {
  const needed = await command(['rev-list', '--objects', '--all', '--disk-usage']).catch(async () => {
    // Before version 2.31 git only knows what all takes.
    const sizes = (await command(['count-objects', '-v'])).matchAll(/^size(?:-pack)?: (\d+)$/gm);
    return Array.from(sizes).reduce((sum, [, size]) => sum + Number(size) * 1024, 0);
  });
  const { bavail, bsize } = await statfs(store);
  return bavail * bsize > 1.5 * Number(needed);
}

/** Others may be about to write down a state that lies in these. */
async function packsUsedSince(store: string, since: number): Promise<string[]> {
  const folder = join(store, 'objects/pack');
  const packs = (await readdir(folder)).filter((name) => name.endsWith('.pack'));
  const files = await Promise.all(packs.map((name) => stat(join(folder, name))));
  return packs.filter((_, index) => files[index]!.mtimeMs >= since);
}

/** Answers whether the last try was long ago. Then this is one. */
export async function beginsPacking(store: string): Promise<boolean> {
  const mark = join(store, MARK);
  const last = await stat(mark).catch(() => undefined);
  if (last && Date.now() - last.mtimeMs < PAUSE_MS) return false;
  await removeHalves(store);
  await appendFile(mark, '');
  await utimes(mark, new Date(), new Date());
  return true;
}

/** Whether the copies that are kept whole take more room than this. */
export async function isCrowded(command: StoreCommand, mostBytes: number): Promise<boolean> {
  const kilobytes = /^size: (\d+)$/m.exec(await command(['count-objects', '-v']))?.[1];
  return Number(kilobytes) * 1024 > mostBytes;
}

/** Has git keep these states, in a folder of them all. Answers what that is called. */
async function keepStates(command: StoreCommand, states: Iterable<string>): Promise<string> {
  const found = await command(['cat-file', '--batch-check'], [...states].map((state) => `${state}\n`).join(''));
  const trees = [...found.matchAll(/^(\w+) tree /gm)].map(([, state]) => `040000 tree ${state}\t${state}\n`);
  const all = (await command(['mktree'], trees.join(''))).trim();
  await command(['update-ref', 'refs/states', all]);
  return all;
}

/**
 * Keeps of each file only what differs between these states. It only adds a pack and removes what lies there twice, so states
 * can be kept meanwhile. Answers what the folder of the states is called; undefined where there is nothing new or no room.
 */
export async function packNew(
  store: string,
  command: StoreCommand,
  states: Iterable<string>,
): Promise<string | undefined> {
  const all = await keepStates(command, states);
  if (all === (await readFile(join(store, MARK), 'utf8').catch(() => '')) || !(await hasRoom(store, command))) {
    return undefined;
  }
  const fresh = ['--all', '--indexed-objects', '--unpacked', '--incremental', '--non-empty', '--delta-base-offset'];
  await command([...MODESTLY, 'pack-objects', '--quiet', ...fresh, 'objects/pack/pack'], '');
  await command(['prune-packed', '--quiet']);
  return all;
}

/**
 * Lets all go besides that but for what was kept `since` then. Git can be ended at any time: it deletes nothing before the new
 * pack is whole.
 */
export async function packStore(
  store: string,
  command: StoreCommand,
  states: Iterable<string>,
  since: number,
  whileNobodyKeeps: (work: () => Promise<unknown>) => Promise<unknown>,
): Promise<void> {
  const used = await packsUsedSince(store, since);
  const all = await packNew(store, command, states);
  if (all === undefined) return;
  // What is used again counts as new, too.
  const spared = `@${Math.floor(since / 1000)} +0000`;
  // Taken out of a pack, each version of a file would be whole again.
  const kept = used.map((pack) => `--keep-pack=${pack}`);
  await whileNobodyKeeps(async () => {
    await command([...MODESTLY, 'repack', '-A', '-d', '--quiet', `--unpack-unreachable=${spared}`, ...kept]);
    await command(['prune', `--expire=${spared}`]);
  });
  if (used.length === 0) await writeFile(join(store, MARK), all);
}
