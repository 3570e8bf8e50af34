import { cp, mkdtemp, rm } from 'node:fs/promises';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { openNotebook, openNotebookById, openNotebookFile, type NotebookSession } from '@vorn/notebook-client';
import { startDaemon, type RunningDaemon } from '../daemon';
import { NotebookClient } from '@vorn/notebook-client/protocol';

/** A daemon with a folder of its own, for one test. */
export class TestDaemon {
  readonly folder: string;
  readonly daemon: RunningDaemon;

  private constructor(folder: string, daemon: RunningDaemon) {
    this.folder = folder;
    this.daemon = daemon;
  }

  /** With `crashed` it finds what that daemon left on the disk, as if it had been killed now. */
  static async start(crashed?: TestDaemon): Promise<TestDaemon> {
    const folder = await mkdtemp(join(tmpdir(), 'nb-'));
    const dataFolder = join(folder, 'data');
    // Files that are still being written have a number behind their name, and may be gone before they are copied.
    const filter = (path: string) => !/\.\d+$/.test(path);
    if (crashed) await cp(join(crashed.folder, 'data'), dataFolder, { recursive: true, filter });
    return new TestDaemon(folder, (await startDaemon({ socketPath: join(folder, 's'), dataFolder }))!);
  }

  get peer() {
    return { socketPath: this.daemon.socketPath, peerLabel: 'test' };
  }

  /** Makes the notebook when it is new. */
  async open(id: string): Promise<NotebookSession> {
    const relay = await openNotebookById({ ...this.peer, notebookId: id, ephemeral: false, packageManager: 'conda' });
    const session = await openNotebook(id, this.peer);
    relay.close();
    return session;
  }

  async openFile(path: string): Promise<NotebookClient> {
    const client = new NotebookClient(await openNotebookFile(path, this.peer));
    await client.synced;
    return client;
  }

  async stop() {
    await this.daemon.stop();
    await rm(this.folder, { recursive: true, force: true });
  }
}
