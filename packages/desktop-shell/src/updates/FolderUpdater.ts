import { createReadStream } from 'node:fs';
import { mkdir, readdir, readFile, rename, rm } from 'node:fs/promises';
import { basename, join } from 'node:path';
import { pipeline } from 'node:stream/promises';
import { spawn } from 'node:child_process';
import type { Dispose } from '../DesktopShell';
import { runTool } from '../desktop/runTool';
import { Emitter } from '../Emitter';
import type { ProgramFolder } from './ProgramFolder';
import { isGenuine, SIGNATURE_LENGTH } from './signedPackages';

interface UpdaterEvents {
  'checking-for-update': [];
  'update-available': [];
  'update-not-available': [];
  /** It runs from the next start on. */
  'update-downloaded': [releaseName: string];
  error: [error: unknown];
}

/** What a desktop system's own updater would offer. */
export interface PlatformUpdater {
  on<Name extends keyof UpdaterEvents>(name: Name, listener: (...values: UpdaterEvents[Name]) => void): Dispose;
  /** A folder with a file `RELEASES`, which names one package, and the package. */
  setFeed(folder: string): void;
  /** Its outcome comes as events. */
  checkForUpdates(): Promise<void>;
  /** Whether a start would still find the version. */
  isReady(version: string): boolean;
}

/** Puts new versions into the program's folder, beside those that are there. */
export class FolderUpdater extends Emitter<UpdaterEvents> implements PlatformUpdater {
  #feed = '';

  constructor(
    private readonly program: ProgramFolder,
    private readonly publicKey: string,
  ) {
    super();
  }

  setFeed(folder: string): void {
    this.#feed = folder;
  }

  isReady(version: string): boolean {
    const { program } = this;
    return program.holds(version) && [program.read('next'), program.read('current')].includes(version);
  }

  async checkForUpdates(): Promise<void> {
    this.emit('checking-for-update');
    try {
      const found = await this.#findPackage();
      if (!found) return this.emit('update-not-available');
      this.emit('update-available');
      await this.#putInPlace(found.file, found.version);
      this.emit('update-downloaded', found.version);
    } catch (error) {
      this.emit('error', error);
    }
  }

  async #findPackage() {
    const [, fileName] = (await readFile(join(this.#feed, 'RELEASES'), 'utf8')).split(' ');
    const version = /-(\d+\.\d+\.\d+(?:-[\w.-]+?)?)-full\.nupkg$/.exec(fileName ?? '')?.[1];
    return fileName && version ? { file: join(this.#feed, fileName), version } : undefined;
  }

  async #putInPlace(file: string, version: string): Promise<void> {
    if (!(await isGenuine(file, this.publicKey))) {
      throw new Error(`The package ${basename(file)} was refused: its signature is not the maker's.`);
    }
    await this.#removeUnfinished();
    if (!this.program.holds(version)) {
      const unfinished = join(this.program.versions, `.${version}.${process.pid}`);
      try {
        await unpack(file, unfinished);
        // Else a power cut could leave the name without what belongs under it.
        await runTool('sync', ['-f', unfinished]);
        await rename(unfinished, this.program.folderOf(version));
      } finally {
        await rm(unfinished, { recursive: true, force: true });
      }
    }
    // Another program may have been quicker, from the same folder but with data of its own.
    if (this.program.read('current') !== version) this.program.write('next', version);
  }

  /** What a program left that was killed while it unpacked. */
  async #removeUnfinished(): Promise<void> {
    const names = (await readdir(this.program.versions)).filter((name) => name.startsWith('.'));
    const abandoned = names.filter((name) => !isRunning(Number(name.slice(name.lastIndexOf('.') + 1))));
    await Promise.all(abandoned.map((name) => rm(join(this.program.versions, name), { recursive: true, force: true })));
  }
}

async function unpack(file: string, folder: string): Promise<void> {
  await mkdir(folder, { recursive: true });
  const tar = spawn('tar', ['-xz', '--no-same-owner', '-C', folder], { stdio: ['pipe', 'ignore', 'pipe'] });
  let complaint = '';
  tar.stderr.setEncoding('utf8').on('data', (text: string) => (complaint += text));
  const ended = new Promise<number | null>((resolve, reject) => tar.once('error', reject).once('close', resolve));
  // When it ends early, its own words say more than the broken pipe.
  const [code] = await Promise.all([
    ended,
    pipeline(createReadStream(file, { start: SIGNATURE_LENGTH }), tar.stdin).catch(() => {}),
  ]);
  if (code !== 0) throw new Error(`The package ${basename(file)} could not be unpacked. ${complaint.trim()}`);
}

function isRunning(processId: number): boolean {
  try {
    process.kill(processId, 0);
    return true;
  } catch (error) {
    return (error as NodeJS.ErrnoException).code === 'EPERM';
  }
}
