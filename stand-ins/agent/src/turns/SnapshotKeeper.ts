import type { AgentPart } from '@vorn/agent-client';
import { repositoryOf } from '../sessions/Snapshots';
import type { Snapshots } from '../sessions/Snapshots';
import type { ReplyWriter } from './ReplyWriter';

const PATIENCE_MS = 200;

/** Keeps the state of the files before and after each step of a turn. Does nothing outside git repositories. */
export class SnapshotKeeper {
  readonly #snapshots: Snapshots;
  readonly #repository: Promise<string | undefined>;
  #current: Promise<string | undefined>;

  constructor(snapshots: Snapshots, directory: string, isEnabled: boolean) {
    this.#snapshots = snapshots;
    this.#repository = isEnabled ? repositoryOf(directory) : Promise.resolve(undefined);
    this.#current = this.#take();
  }

  /** The state before the next change. A first snapshot of a large project takes a while, so the message says so. */
  async before(writer: ReplyWriter): Promise<string | undefined> {
    let notice: AgentPart | undefined;
    const timer = setTimeout(() => {
      const metadata = { 'vorncode.lifecycle': 'transient', vorncode: { lifecycle: 'transient' } };
      notice = writer.add({ type: 'text', text: 'Initializing snapshot…', synthetic: true, metadata });
    }, PATIENCE_MS);
    try {
      return await this.#current;
    } finally {
      clearTimeout(timer);
      if (notice) writer.remove(notice);
    }
  }

  /** What changed since the state before: both states, and the full paths of the files. */
  async changes(): Promise<{ hash: string; after: string; files: string[] } | undefined> {
    const [repository, hash] = await Promise.all([this.#repository, this.#current]);
    this.#current = this.#take();
    const after = await this.#current;
    if (!repository || !hash || !after) return undefined;
    const files = await this.#snapshots.changes(repository, hash, after);
    return files.length > 0 ? { hash, after, files } : undefined;
  }

  async #take(): Promise<string | undefined> {
    const repository = await this.#repository;
    if (!repository) return undefined;
    return this.#snapshots.take(repository).catch((error: unknown) => {
      // A turn is worth more than the way back.
      console.error(`No snapshot of ${repository}:`, error);
      return undefined;
    });
  }
}
