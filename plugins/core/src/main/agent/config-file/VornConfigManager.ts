/*
 * Writes and removes single entries in the agent's configuration and records in the sidecar who
 * owns them. Every operation passes through one queue, loads what it needs and decides from the
 * ownership record whether it may act. A change that isn't made comes back as a refused or skipped
 * outcome, while failing file operations reject.
 */
import { mkdir } from 'node:fs/promises';
import { join } from 'node:path';
import { isDeepStrictEqual } from 'node:util';
import { createQueue, type Logger, messageOf } from '@vorn/kernel';
import { replaceFile } from '@vorn/kernel/files';
import { editAgentConfig, entryValueAt, parseAgentConfig, readTextFile } from './agentConfigFile';
import { type ConfigWriteOutcome, refused, skipped } from './outcomes';
import { OwnershipSidecar } from './OwnershipSidecar';

export type ConfigSection = 'mcp' | 'provider' | 'permission' | 'agent' | 'command';

interface EntryChange {
  section: ConfigSection;
  /** A plugin's id: nobody else changes its entries. */
  source: string;
  name: string;
  /** Whether an entry that this program did not write may be taken over. */
  adoptExisting?: ((existing: unknown) => boolean) | undefined;
}

/**
 * Keeps single entries in the agent's configuration file, which the user edits too. What this program did not write it
 * never changes. Each operation reads the file anew.
 */
export class VornConfigManager {
  readonly #file: string;
  readonly #folder: string;
  readonly #sidecar: OwnershipSidecar;
  readonly #logger: Pick<Logger, 'info' | 'warn'>;
  /**
   * A change reads and rewrites two files. If two ran at once, the later save would drop what the
   * earlier one had added.
   */
  readonly #inTurn = createQueue();

  constructor(folder: string, logger: Pick<Logger, 'info' | 'warn'>) {
    this.#folder = folder;
    this.#file = join(folder, 'vorn.jsonc');
    this.#sidecar = new OwnershipSidecar(folder);
    this.#logger = logger;
  }

  setEntry(change: EntryChange, value: unknown): Promise<ConfigWriteOutcome> {
    // Copied before queueing, so that changes the caller makes while it waits don't reach the
    // file.
    const copy: unknown = structuredClone(value);
    return this.#inTurn(() => this.#change(change, copy));
  }

  removeEntry(change: EntryChange): Promise<ConfigWriteOutcome> {
    // An undefined value stands for removal.
    return this.#inTurn(() => this.#change(change, undefined));
  }

  /** The names of the section's entries that the source owns. */
  listOwnedEntryIds(section: ConfigSection, source: string): Promise<string[]> {
    return this.#inTurn(async () => {
      if (source.trim() === '') throw new Error(`${section} source id is empty`);
      const { keys, owners } = await this.#sidecar.load();
      const prefix = `${section}:`;
      // A key without an owner belongs to no source and is left out. Only the prefix is cut off,
      // so `mcp:a:b` gives `a:b`.
      return keys
        .filter((key) => key.startsWith(prefix) && owners[key] === source)
        .map((key) => key.slice(prefix.length));
    });
  }

  /** All who own an entry. */
  listSources(): Promise<string[]> {
    return this.#inTurn(async () => [...new Set(Object.values((await this.#sidecar.load()).owners))]);
  }

  async #change({ section, source, name, adoptExisting }: EntryChange, value: unknown): Promise<ConfigWriteOutcome> {
    if (source.trim() === '') return refused(`${section} source id is empty`);
    if (name.trim() === '') return refused(`${section} entry name is empty`);
    await mkdir(this.#folder, { recursive: true });
    const config = parseAgentConfig(await readTextFile(this.#file));
    if ('reason' in config) {
      this.#logger.warn(`Refusing to touch ${this.#file}: ${config.reason}. Fix the file or delete it.`);
      return refused(config.reason);
    }

    const key = `${section}:${name}`;
    const ownership = await this.#sidecar.load();
    const isOwned = ownership.keys.includes(key);
    const owner = ownership.owners[key];
    // An owned key without a recorded owner passes, so the next source to set it can claim it.
    if (isOwned && owner !== undefined && owner !== source) return skipped('owned-by-other-source');
    const existing = entryValueAt(config, section, name);
    // Adoption is asked about only if an entry exists and isn't owned yet. It opens the way to
    // removal as well as to overwriting.
    const isOurs = isOwned || (existing !== undefined && adoptExisting?.(existing) === true);

    const release = () =>
      this.#sidecar.save({
        keys: ownership.keys.filter((one) => one !== key),
        owners: Object.fromEntries(Object.entries(ownership.owners).filter(([one]) => one !== key)),
      });
    // Like release, it builds on the ownership loaded above, which holds because no other
    // operation runs in between.
    const claim = () =>
      this.#sidecar.save({
        keys: isOwned ? ownership.keys : [...ownership.keys, key],
        owners: { ...ownership.owners, [key]: source },
      });

    if (existing === undefined && value === undefined) {
      // The entry is already gone from the file, so just the leftover claim is cleared.
      if (isOwned) await release();
      return skipped('nothing-to-remove');
    }
    if (existing !== undefined && !isOurs) {
      this.#logger.info(`Leaving ${section}[${JSON.stringify(name)}] alone: entry is not owned by Zudovuz.`);
      return skipped('entry-not-owned');
    }
    // An equal entry that is merely adoptable doesn't stop here, because it still has to be
    // claimed.
    if (isOwned && value !== undefined && isDeepStrictEqual(existing, value)) {
      if (owner === undefined) await claim();
      return skipped('up-to-date');
    }
    let text: string;
    try {
      // The new text is made before either file is touched, so a failed edit leaves both as they
      // were.
      text = editAgentConfig(config.text, section, name, value);
    } catch (error) {
      return refused(`jsonc modify() failed: ${messageOf(error)}`);
    }
    // The claim stands before the entry and goes after it, so that no entry of ours is ever taken for the user's.
    if (value === undefined) {
      await replaceFile(this.#file, text);
      await release();
      return { kind: 'removed', reason: 'explicit' };
    }
    // If the write after this fails, a claim without an entry remains. The next set writes the
    // entry, and the next removal drops the claim.
    await claim();
    await replaceFile(this.#file, text);
    return { kind: 'written', reason: config.text === null ? 'created' : 'updated' };
  }
}
