import { closeSync, existsSync, fsyncSync, openSync, readdirSync, readFileSync, renameSync, writeSync } from 'node:fs';
import { readdir, rm, unlink } from 'node:fs/promises';
import { join } from 'node:path';

/**
 * - `current`: the version that the starter runs.
 * - `next`: one that waits to be tried.
 * - `failed`: the last one that could not start.
 */
type Mark = 'current' | 'next' | 'failed';

/** The folder of a packaged program: whole versions beside each other, and small files that name one of them. */
export class ProgramFolder {
  readonly versions: string;

  constructor(readonly path: string) {
    this.versions = join(path, 'versions');
  }

  read(mark: Mark): string | undefined {
    try {
      return readFileSync(join(this.path, mark), 'utf8').trim() || undefined;
    } catch (error) {
      if ((error as NodeJS.ErrnoException).code === 'ENOENT') return undefined;
      throw error;
    }
  }

  /** Whoever reads it, also after a power cut, finds the old version or the new one. */
  write(mark: Mark, version: string): void {
    const unfinished = join(this.path, `${mark}.${process.pid}`);
    const file = openSync(unfinished, 'w');
    try {
      writeSync(file, `${version}\n`);
      fsyncSync(file);
    } finally {
      closeSync(file);
    }
    renameSync(unfinished, join(this.path, mark));
  }

  /** The version that waits to be tried. Of several programs that start at once, one gets it. */
  async takeNext(): Promise<string | undefined> {
    const next = this.read('next');
    if (next === undefined) return undefined;
    const isTaken = await unlink(join(this.path, 'next')).then(
      () => false,
      () => true,
    );
    return isTaken || !this.holds(next) ? undefined : next;
  }

  /** Versions come here under their names only once they are whole. */
  holds(version: string): boolean {
    return existsSync(this.folderOf(version));
  }

  folderOf(version: string): string {
    return join(this.versions, version);
  }

  scriptOf(version: string): string {
    return join(this.folderOf(version), 'main', 'main.js');
  }

  /** Removes all versions but those named and those that somebody still runs: they load parts of themselves late. */
  async removeOthers(kept: readonly (string | undefined)[]): Promise<void> {
    const others = (await readdir(this.versions)).filter((name) => !name.startsWith('.') && !kept.includes(name));
    if (others.length === 0) return;
    const running = runningCommands();
    const unused = others.map((name) => this.folderOf(name)).filter((folder) => !running.includes(`${folder}/`));
    await Promise.all(unused.map((folder) => rm(folder, { recursive: true, force: true })));
  }
}

/** What all processes were started with, also the ones that a running program keeps beside itself. */
function runningCommands(): string {
  const read = (id: string) => {
    try {
      return readFileSync(`/proc/${id}/cmdline`, 'utf8');
    } catch {
      return '';
    }
  };
  const ids = existsSync('/proc') ? readdirSync('/proc').filter((name) => /^\d+$/.test(name)) : [];
  return ids.map(read).join('\n');
}
