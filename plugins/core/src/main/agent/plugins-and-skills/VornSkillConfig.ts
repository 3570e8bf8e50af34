/*
 * Links skill folders into the agent's skill folder and records the owner and target of each link
 * in a JSON file beside them. Before a link is changed, what lies on disk is compared with the
 * record, and only a link that leads where the record says counts as this program's own.
 * Installing and removing both follow that path: read the records, judge the place, then change
 * record and link. One queue per instance keeps these steps from mixing with those of another
 * call.
 */
import { lstat, mkdir, readFile, readlink, rm, rmdir, symlink, unlink } from 'node:fs/promises';
import { isAbsolute, join, resolve } from 'node:path';
import { createQueue, ifMissing, isRecord } from '@vorn/kernel';
import { isFile, replaceFile } from '@vorn/kernel/files';
import { type ConfigWriteOutcome, refused, skipped } from '../config-file/outcomes';
import { isSafeId, refuseUnsafeIds } from './ids';

interface SkillRecord {
  sourceId: string;
  /** The folder that the link leads to. */
  target: string;
}

/**
 * 'foreign' covers a real file or folder, a link without a record, and a link that leads elsewhere
 * than its record says.
 */
type Place = 'absent' | 'ours' | 'foreign';

/**
 * Windows lets ordinary users create junctions, while symbolic links can need a special right. A
 * junction needs an absolute target, which resolve provides.
 */
const LINK_TYPE = process.platform === 'win32' ? 'junction' : 'dir';

/** The skills that plugins bring along, as links in the folder where the agent looks for them. */
export class VornSkillConfig {
  readonly #folder: string;
  readonly #recordFile: string;
  readonly #inTurn = createQueue();

  constructor(folder: string) {
    this.#folder = folder;
    this.#recordFile = join(folder, '.vorn-desktop-ownership.json');
  }

  install(source: string, id: string, path: string): Promise<ConfigWriteOutcome> {
    return this.#inTurn(async () => {
      const refusal = refuseUnsafeIds({ 'source id': source, 'skill id': id });
      if (refusal) return refusal;
      if (!isAbsolute(path)) return refused('skill path must be absolute');
      // Checked before anything is written, so a refused skill does not even create the folder.
      if (!(await isFile(join(path, 'SKILL.md')))) return refused('skill folder has no SKILL.md');

      const records = await this.#readRecords();
      const record = records.get(id);
      const place = await this.#placeOf(id, record);
      const target = resolve(path);
      if (place === 'foreign') return skipped('not-owned');
      // Only a link that is still there holds the id. If it has gone, the place is 'absent' and
      // another source may take the id over.
      if (place === 'ours' && record?.sourceId !== source) return skipped('owned-by-other-source');
      if (place === 'ours' && record?.target === target) return skipped('up-to-date');
      await mkdir(this.#folder, { recursive: true });
      // For a new link the record comes first: if linking then fails, the place reads as 'absent'
      // and the next install can try again. A link without a record would count as foreign.
      await this.#saveRecords(records.set(id, { sourceId: source, target }));
      const link = join(this.#folder, id);
      // symlink fails on a path that exists, so the old link has to go first.
      if (place === 'ours') await removeLink(link);
      await symlink(target, link, LINK_TYPE);
      return { kind: 'written', reason: place === 'ours' ? 'updated' : 'created' };
    });
  }

  remove(source: string, id: string): Promise<ConfigWriteOutcome> {
    return this.#inTurn(async () => {
      const refusal = refuseUnsafeIds({ 'source id': source, 'skill id': id });
      if (refusal) return refusal;
      const records = await this.#readRecords();
      const record = records.get(id);
      if (record && record.sourceId !== source) return skipped('owned-by-other-source');
      const place = await this.#placeOf(id, record);
      if (place === 'ours') await removeLink(join(this.#folder, id));
      // Drops a record whose link has gone or been replaced as well, and saves only if there was
      // one to drop.
      if (records.delete(id)) await this.#saveRecords(records);
      if (place === 'ours') return { kind: 'removed', reason: 'explicit' };
      return skipped(place === 'foreign' ? 'not-owned' : 'nothing-to-remove');
    });
  }

  listOwnedSkillIds(source: string): Promise<string[]> {
    return this.#inTurn(async () => {
      if (!isSafeId(source)) throw new Error('source id must be a lowercase filesystem-safe id');
      const records = await this.#readRecords();
      return [...records]
        .flatMap(([id, { sourceId }]) => (sourceId === source ? [id] : []))
        .toSorted((one, other) => one.localeCompare(other));
    });
  }

  /** All who own a link. */
  listSources(): Promise<string[]> {
    return this.#inTurn(async () => [...(await this.#readRecords()).values()].map(({ sourceId }) => sourceId));
  }

  async #placeOf(id: string, record: SkillRecord | undefined): Promise<Place> {
    const link = join(this.#folder, id);
    const entry = await lstat(link).catch(ifMissing(undefined));
    if (!entry) return 'absent';
    // lstat looks at the link itself, so a link whose target is missing is still found here.
    if (!entry.isSymbolicLink() || !record) return 'foreign';
    // Windows may return the target with a prefix: \\?\C:\skills\review becomes C:\skills\review
    // before the comparison.
    const target = (await readlink(link)).replace(/^\\\\\?\\/, '');
    return resolve(this.#folder, target) === resolve(record.target) ? 'ours' : 'foreign';
  }

  async #readRecords(): Promise<Map<string, SkillRecord>> {
    const text = await readFile(this.#recordFile, 'utf8').catch(ifMissing('{}'));
    let stored: unknown;
    try {
      stored = JSON.parse(text);
    } catch {
      // An unreadable record means that nothing is owned, so existing links become foreign and are
      // left alone.
      return new Map();
    }
    const skills = isRecord(stored) && isRecord(stored.skills) ? stored.skills : {};
    // An entry without a text owner and target is dropped by itself; the others stay.
    return new Map(
      Object.entries(skills).flatMap(([id, value]) =>
        isRecord(value) && typeof value.sourceId === 'string' && typeof value.target === 'string'
          ? [[id, { sourceId: value.sourceId, target: value.target }]]
          : [],
      ),
    );
  }

  async #saveRecords(records: ReadonlyMap<string, SkillRecord>): Promise<void> {
    // No records means no file, rather than one with an empty list.
    if (records.size === 0) return rm(this.#recordFile, { force: true });
    const text = JSON.stringify({ version: 1, skills: Object.fromEntries(records) }, null, 2);
    await replaceFile(this.#recordFile, `${text}\n`);
  }
}

/** Never what the link leads to. Some systems want a link to a folder removed as a folder. */
const removeLink = (link: string): Promise<void> => unlink(link).catch(() => rmdir(link));
