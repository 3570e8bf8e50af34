/*
 * Copies plugin files into one folder and marks each with a first line that names its owner and
 * id. There is no separate record: every call reads ownership from the files themselves, so a file
 * without a fitting header is left alone. The methods of an instance share one queue, which keeps
 * a check and the write that follows it together. The function at the end cleans an older folder
 * and works outside that queue.
 */
import { mkdir, readdir, readFile, rm } from 'node:fs/promises';
import { isAbsolute, join } from 'node:path';
import { createQueue, ifMissing } from '@vorn/kernel';
import { replaceFile } from '@vorn/kernel/files';
import { type ConfigWriteOutcome, refused, skipped } from '../config-file/outcomes';
import { isSafeId, refuseUnsafeIds } from './ids';

const FILE_NAME = /^fernhold-(.+)\.js$/;
/**
 * Files already on disk are recognised by this text, so changing it would disown them. It also
 * goes unescaped into the pattern below and must stay free of special characters.
 */
const HEADER = '// Vorn Zudovuz managed plugin: ';
const OWNER = new RegExp(`^${HEADER}([^/\\n]+)/`);

const headerOf = (source: string, id: string) => Buffer.from(`${HEADER}${source}/${id}\n`);

/** The first line tells whose a file is. Earlier versions left out the beginning of the program's own ids. */
const isOwned = (content: Buffer, source: string, id: string) =>
  [source, source.replace(/^vorn\./, '')].some((owner) => {
    // For 'vorn.git' and 'tools' both 'vorn.git/tools' and 'git/tools' fit. The line break belongs
    // to the header, so the id 'tool' does not match a file of 'tools'.
    const header = headerOf(owner, id);
    return content.subarray(0, header.length).equals(header);
  });

/** The agent plugins that plugins of this program bring along, as files that the agent loads. */
export class ManagedAgentPluginConfig {
  readonly #folder: string;
  readonly #inTurn = createQueue();

  constructor(folder: string) {
    this.#folder = folder;
  }

  install(source: string, id: string, path: string): Promise<ConfigWriteOutcome> {
    return this.#inTurn(async () => {
      const refusal = refuseUnsafeIds({ 'source id': source, 'plugin id': id });
      if (refusal) return refusal;
      if (!isAbsolute(path)) return refused('plugin source path must be absolute');
      const file = this.#fileOf(id);
      const existing = await readFile(file).catch(ifMissing(undefined));
      if (existing && !isOwned(existing, source, id)) return refused(`plugin file is not owned by ${source}`);
      const content = Buffer.concat([headerOf(source, id), await readFile(path)]);
      // The header is compared too, so a file with the shorter old owner is rewritten even when
      // its code is the same.
      if (existing?.equals(content)) return skipped('up-to-date');
      await mkdir(this.#folder, { recursive: true });
      await replaceFile(file, content);
      return { kind: 'written', reason: existing ? 'updated' : 'created' };
    });
  }

  remove(source: string, id: string): Promise<ConfigWriteOutcome> {
    return this.#inTurn(async () => {
      const refusal = refuseUnsafeIds({ 'source id': source, 'plugin id': id });
      if (refusal) return refusal;
      const file = this.#fileOf(id);
      const existing = await readFile(file).catch(ifMissing(undefined));
      if (!existing) return skipped('nothing-to-remove');
      if (!isOwned(existing, source, id)) return skipped('not-owned');
      // With force, a file that has vanished since it was read is no error.
      await rm(file, { force: true });
      return { kind: 'removed', reason: 'explicit' };
    });
  }

  listOwnedPluginIds(source: string): Promise<string[]> {
    return this.#inTurn(async () => {
      if (!isSafeId(source)) throw new Error('source id must be a lowercase filesystem-safe id');
      const ids = await this.#listIds();
      // The id from the file's name must also stand in its header, so a copy under another name
      // belongs to nobody.
      const owned = await Promise.all(ids.map(async (id) => isOwned(await readFile(this.#fileOf(id)), source, id)));
      return ids.filter((_id, index) => owned[index]);
    });
  }

  /** All who own a file. */
  listSources(): Promise<string[]> {
    return this.#inTurn(async () => {
      const ids = await this.#listIds();
      const texts = await Promise.all(ids.map((id) => readFile(this.#fileOf(id), 'utf8')));
      // A source appears once for each of its files. An old header gives the short owner, 'git'
      // rather than 'vorn.git'.
      return texts.flatMap((text) => OWNER.exec(text)?.[1] ?? []).filter(isSafeId);
    });
  }

  async #listIds(): Promise<string[]> {
    // A folder that does not exist yet counts as empty.
    const names = await readdir(this.#folder).catch(ifMissing([]));
    return names
      .toSorted((one, other) => one.localeCompare(other))
      .flatMap((name) => FILE_NAME.exec(name)?.[1] ?? [])
      .filter(isSafeId);
  }

  #fileOf(id: string): string {
    return join(this.#folder, `fernhold-${id}.js`);
  }
}

const CALLER_CONTEXT_FILE = 'fernhold-desktop-caller-context.js';

/** Earlier versions put their plugins into the agent's own plugin folder. */
export async function removeLegacyConfigPlugins(configDirectory: string): Promise<void> {
  const folder = join(configDirectory, 'plugin');
  const names = await readdir(folder).catch(ifMissing([]));
  const failures: string[] = [];
  for (const name of names) {
    const file = join(folder, name);
    try {
      // The caller context file goes by its name alone; a .ts file also needs the header, as a
      // user may have chosen a similar name. One that vanishes meanwhile reads as empty and is
      // passed over.
      const isOurs =
        name === CALLER_CONTEXT_FILE ||
        (/^fernhold-.+\.ts$/.test(name) && (await readFile(file, 'utf8').catch(ifMissing(''))).startsWith(HEADER));
      if (isOurs) await rm(file, { force: true });
    } catch (error) {
      // Collected rather than thrown at once, so one stubborn file does not keep the others from
      // being removed.
      failures.push(`${name}: ${(error as Error).message}`);
    }
  }
  if (failures.length > 0) throw new Error(`Could not remove ${failures.join('; ')}`);
}
