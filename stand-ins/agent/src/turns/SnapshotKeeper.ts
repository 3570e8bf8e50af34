import { lstat } from 'node:fs/promises';
import { isDeepStrictEqual } from 'node:util';
import type { AgentPart, FileChange, GitPlace } from '@vorn/agent-client';
import { gitPlaceOf } from '../sessions/broughtByGit';
import { repositoryOf } from '../sessions/Snapshots';
import type { Snapshots } from '../sessions/Snapshots';
import type { ReplyWriter } from './ReplyWriter';

const PATIENCE_MS = 200;
/** When a killed agent ended is known to the second, and what its commands had started gets two more. */
const LAST_CHANGES_MS = 3000;

type Changes = {
  hash: string;
  after: string;
  files: string[];
  named?: string[];
  uncopied?: string[];
  closed?: { file: string; rights: number }[];
  places?: { before: GitPlace; after: GitPlace };
};

/** The state of the files before a step, and where git stood. */
export type StepStart = { snapshot: string; place?: GitPlace };

type MessageTime = { created: number; completed?: number };

const placesOf = (before: GitPlace | undefined, after: GitPlace): Pick<Changes, 'places'> =>
  before && !isDeepStrictEqual(before, after) ? { places: { before, after } } : {};

/** A file that is gone tells nothing. */
const timeChanged = async (file: string): Promise<number> => (await lstat(file).catch(() => undefined))?.ctimeMs ?? 0;

/**
 * Keeps the state of the files before and after the tools of each step of a turn. What the person writes while the agent
 * thinks or waits for an answer lies between two such spans, and is not the agent's. Does nothing outside git repositories.
 */
export class SnapshotKeeper {
  readonly #snapshots: Snapshots;
  readonly #sessionID: string;
  readonly #repository: Promise<string | undefined>;
  #before: StepStart | undefined;
  #dataBefore = new Map<string, string>();
  #since = 0;

  constructor(snapshots: Snapshots, sessionID: string, directory: string, isEnabled: boolean) {
    this.#snapshots = snapshots;
    this.#sessionID = sessionID;
    this.#repository = isEnabled ? repositoryOf(directory) : Promise.resolve(undefined);
  }

  /** A first snapshot of a large project takes a while, so it begins while the model thinks. All later ones are quick. */
  async prepare(): Promise<void> {
    const repository = await this.#repository;
    if (repository && !this.#snapshots.knows(repository)) await this.#take();
  }

  /**
   * The state before a tool changes something. A first snapshot of a large project takes a while, so the message says so.
   * Fails when the turn is stopped meanwhile; the snapshot goes on for the next one.
   */
  async before(writer: ReplyWriter, signal: AbortSignal): Promise<StepStart | undefined> {
    let notice: AgentPart | undefined;
    const timer = setTimeout(() => {
      const metadata = { 'vorncode.lifecycle': 'transient', vorncode: { lifecycle: 'transient' } };
      notice = writer.add({ type: 'text', text: 'Initializing snapshot…', synthetic: true, metadata });
    }, PATIENCE_MS);
    let stop = () => {};
    const stopped = new Promise<never>((_, fail) => (stop = () => fail(signal.reason)));
    signal.addEventListener('abort', stop, { once: true });
    try {
      signal.throwIfAborted();
      this.#since = Date.now();
      this.#before = await Promise.race([this.#lookAround(), stopped]);
      this.#dataBefore = await this.#dataFiles();
      return this.#before;
    } finally {
      signal.removeEventListener('abort', stop);
      clearTimeout(timer);
      if (notice) writer.remove(notice);
    }
  }

  noteEdits(files: readonly string[]): void {
    for (const file of files) this.#snapshots.noteEdit(file, this.#sessionID);
  }

  /**
   * What changed since the state before, if there is one: both states, and the full paths of the files. The `named` ones
   * were edited by a tool; all others by a command, or by somebody beside it. Of the `uncopied` ones, which are too large,
   * there is no earlier state. The `closed` ones lost rights.
   */
  async changes(): Promise<Changes | undefined> {
    const [repository, { snapshot: hash, place } = {}] = [await this.#repository, this.#before];
    this.#before = undefined;
    const after = hash && (await this.#take());
    if (!repository || !hash || !after) return undefined;
    const [changed, placeAfter] = await Promise.all([
      this.#snapshots.changes(repository, hash, after),
      gitPlaceOf(repository),
    ]);
    // Taken back, these would be deleted: there is no copy of what they were.
    const unveiled = await this.#snapshots.unveiled(repository, hash, after, this.#since);
    const files = changed.filter((file) => !unveiled.has(file) && !this.#isOthers(file));
    const data = [...(await this.#dataFiles())];
    const uncopied = data.flatMap(([file, state]) =>
      state === (this.#dataBefore.get(file) ?? 'gone') || this.#isOthers(file) ? [] : [file],
    );
    if (changed.length + uncopied.length === 0) return undefined;
    const named = files.filter((file) => this.#snapshots.editorsSince(this.#since, file).length > 0);
    const closed = await this.#snapshots.lostRights(repository, hash, files);
    return {
      hash,
      after,
      files,
      ...(closed.length > 0 && { closed }),
      ...(named.length > 0 && { named }),
      ...(uncopied.length > 0 && { uncopied }),
      ...placesOf(place, placeAfter),
    };
  }

  /** What changed since the state before a step that the agent's sudden end broke off, but for what was written later. */
  async changesOfBrokenStep(
    { snapshot: hash, place }: StepStart,
    { created, completed = created }: MessageTime,
  ): Promise<Changes | undefined> {
    const repository = await this.#repository;
    // It may lie on a disk that is not there right now.
    if (!repository) throw new Error('There is no repository to look at.');
    const after = await this.#snapshots.take(repository);
    const changed = await this.#snapshots.changes(repository, hash, after);
    const unveiled = await this.#snapshots.unveiled(repository, hash, after, created);
    const times = await Promise.all(changed.map(timeChanged));
    const files = changed.filter((file, index) => !unveiled.has(file) && times[index]! <= completed + LAST_CHANGES_MS);
    return files.length > 0 ? { hash, after, files, ...placesOf(place, await gitPlaceOf(repository)) } : undefined;
  }

  /** What the steps of a turn did to the files, from the first to the last. */
  async lineChanges(steps: readonly AgentPart[]): Promise<FileChange[]> {
    const repository = await this.#repository;
    const patches = steps.filter((part) => part.type === 'patch');
    const [from, to] = [patches[0]?.hash, patches.at(-1)?.after];
    const files = [...new Set(patches.flatMap((patch) => patch.files))];
    if (!repository || !from || !to || files.length === 0) return [];
    return this.#snapshots.lineChanges(repository, from, to, files);
  }

  #isOthers(file: string): boolean {
    return this.#snapshots.editorsSince(this.#since, file).some((editor) => editor !== this.#sessionID);
  }

  async #dataFiles(): Promise<Map<string, string>> {
    const repository = await this.#repository;
    return repository ? this.#snapshots.dataFiles(repository) : new Map();
  }

  async #lookAround(): Promise<StepStart | undefined> {
    const repository = await this.#repository;
    if (!repository) return undefined;
    const [place, snapshot] = await Promise.all([gitPlaceOf(repository), this.#take()]);
    return snapshot ? { snapshot, place } : undefined;
  }

  async #take(): Promise<string | undefined> {
    const repository = await this.#repository;
    if (!repository) return undefined;
    return this.#snapshots.take(repository).catch((error: unknown) => {
      // A turn is worth more than the way back.
      if (!this.#snapshots.isClosed) console.error(`No snapshot of ${repository}:`, error);
      return undefined;
    });
  }
}
