/*
 * Keeps a file beside the agent's configuration that says which entries this program wrote and for
 * which source. Loading reads it together with its older forms, merges what is usable and, where
 * needed, writes the result in the present form before deleting the old files. Callers change the
 * loaded lists and save them whole.
 */
import { rm } from 'node:fs/promises';
import { join } from 'node:path';
import { isRecord } from '@vorn/kernel';
import { replaceFile } from '@vorn/kernel/files';
import { readTextFile } from './agentConfigFile';

const OWNERSHIP_FILE = '.vorn-desktop-ownership.json';
/**
 * The order counts: without a current file, the first of these that exists is used and the other
 * is not merged.
 */
const LEGACY_FILES = ['.fernhold-desktop-ownership.json', '.fernhold-desktop-managed.json'];
const VERSION = 4;

/** Which entries of the agent's configuration this program wrote, and for whom. */
export interface Ownership {
  /** `<section>:<name>` */
  keys: string[];
  /**
   * From key to source id. A key may lack an owner, as older files didn't have to name one.
   */
  owners: Record<string, string>;
}

interface StoredOwnership extends Ownership {
  isCurrent: boolean;
}

const EMPTY: Ownership = { keys: [], owners: {} };

/**
 * No array gives undefined, so the caller can try another field; an empty array stays a valid,
 * empty list.
 */
const textsOf = (value: unknown): string[] | undefined =>
  Array.isArray(value) ? [...new Set(value.filter((item): item is string => typeof item === 'string'))] : undefined;

/** `unusable`: there is a file, but it says nothing. Earlier versions listed only names of MCP servers. */
function parseOwnership(text: string | null): StoredOwnership | 'missing' | 'unusable' {
  if (text === null) return 'missing';
  let record: unknown;
  try {
    record = JSON.parse(text);
  } catch {
    return 'unusable';
  }
  if (!isRecord(record)) return 'unusable';
  const keys = textsOf(record.ownedEntryKeys);
  const names = textsOf(record.ownedEntryIds) ?? textsOf(record.managed);
  const owners = isRecord(record.owners) ? record.owners : {};
  // Looks owners up by the stored name and files them under the prefixed one: `docs` becomes
  // `mcp:docs`. Owners that aren't text are dropped.
  const ownersOf = (all: readonly string[], prefix = '') =>
    Object.fromEntries(
      all.flatMap((key) => (typeof owners[key] === 'string' ? [[`${prefix}${key}`, owners[key]]] : [])),
    );
  if (keys) return { keys, owners: ownersOf(keys), isCurrent: record.version === VERSION };
  if (names) return { keys: names.map((name) => `mcp:${name}`), owners: ownersOf(names, 'mcp:'), isCurrent: false };
  return 'unusable';
}

const isOwnership = (value: StoredOwnership | 'missing' | 'unusable'): value is StoredOwnership =>
  typeof value === 'object';

export class OwnershipSidecar {
  readonly #folder: string;

  constructor(folder: string) {
    this.#folder = folder;
  }

  /** Whatever an earlier version left is brought into today's form first. */
  async load(): Promise<Ownership> {
    const [current = 'missing', ...legacy] = await Promise.all(
      [OWNERSHIP_FILE, ...LEGACY_FILES].map((name) =>
        readTextFile(join(this.#folder, name)).then(parseOwnership, () => 'unusable' as const),
      ),
    );
    // Nothing is written or deleted here, so the unreadable file and any older ones stay as they
    // are.
    if (current === 'unusable') return EMPTY;
    if (current === 'missing') {
      const first = legacy.find((one) => one !== 'missing');
      if (!first || first === 'unusable') return EMPTY;
      return this.#migrate(first);
    }
    const older = legacy.filter(isOwnership);
    if (current.isCurrent && older.length === 0) return current;
    // The current file's owners are applied last and win: if an older file gives `mcp:docs` to A
    // and the current one to B, B keeps it.
    return this.#migrate({
      keys: [...new Set([current, ...older].flatMap(({ keys }) => keys))],
      owners: Object.assign({}, ...older.map(({ owners }) => owners), current.owners),
    });
  }

  /** Without an entry there is no file. */
  async save({ keys, owners }: Ownership): Promise<void> {
    const file = join(this.#folder, OWNERSHIP_FILE);
    if (keys.length === 0) await rm(file, { force: true });
    else await replaceFile(file, `${JSON.stringify({ version: VERSION, ownedEntryKeys: keys, owners }, null, 2)}\n`);
  }

  async #migrate({ keys, owners }: Ownership): Promise<Ownership> {
    // Saved before the old files go, so that a failed save loses nothing.
    await this.save({ keys, owners });
    await Promise.all(LEGACY_FILES.map((name) => rm(join(this.#folder, name), { force: true })));
    return { keys, owners };
  }
}
