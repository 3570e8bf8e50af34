import { join } from 'node:path';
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

  /** The files that changed since the state before, with full paths. */
  async changes(): Promise<string[]> {
    const [repository, before] = await Promise.all([this.#repository, this.#current]);
    this.#current = this.#take();
    const after = await this.#current;
    if (!repository || !before || !after) return [];
    const changes = await this.#snapshots.changes(repository, before, after);
    return changes.map((file) => join(repository, file));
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
