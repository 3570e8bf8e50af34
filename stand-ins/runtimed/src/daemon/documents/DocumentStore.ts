import { mkdir, readdir, readFile, rm } from 'node:fs/promises';
import { join } from 'node:path';
import { replaceFile } from '@vorn/kernel/files';
import { decodeFrame, encodeFrame } from '@vorn/notebook-client/protocol';

/** What is kept of an open notebook beside its content. */
export interface DocumentRecord {
  /** Copies of one lineage can be merged; another one has a past of its own. */
  lineage: string;
  path: string | null;
  workingDir: string | null;
  unsaved: boolean;
  /** Of the file's text as it was last read or written. */
  fileDigest: string | null;
}

/** How many notebooks are remembered after they were closed. */
const REMEMBERED = 1_000;

/** The open notebooks with their unsaved changes, as files that are replaced whole. */
export class DocumentStore {
  readonly #folder: string;
  readonly #filesList: string;
  /** The notebooks of files by path, the latest last. A notebook that was new first keeps its id. */
  #files?: Promise<Map<string, string>>;
  readonly #pythonsList: string;
  /** The notebooks that had a Python, the latest last. */
  #pythons?: Promise<string[]>;

  constructor(dataFolder: string) {
    this.#folder = join(dataFolder, 'documents');
    this.#filesList = join(dataFolder, 'files.json');
    this.#pythonsList = join(dataFolder, 'pythons.json');
  }

  /** The content is what all of these updates make together. */
  async read(id: string): Promise<{ record: DocumentRecord; updates: Uint8Array[] } | undefined> {
    const bytes = await readFile(this.#fileOf(id)).catch(ignoreMissing);
    if (!bytes) {
      // A base that a removal left over would mix with the next notebook of this id.
      await rm(this.#baseOf(id), { force: true });
      return undefined;
    }
    const { head: record, body: latest } = decodeFrame<DocumentRecord>(bytes);
    const base = await readFile(this.#baseOf(id)).catch(ignoreMissing);
    const updates = base ? [base, latest] : [latest];
    const unsentBytes = await readFile(this.unsentFileOf(id)).catch(ignoreMissing);
    const unsent = unsentBytes && decodeFrame<{ lineage: string }>(unsentBytes);
    if (unsent?.head.lineage !== record.lineage) return { record, updates };
    return { record: { ...record, unsaved: true }, updates: [...updates, unsent.body] };
  }

  /** `latest` is all that came since the base, or everything where there is none. */
  async write(id: string, record: DocumentRecord, latest: Uint8Array) {
    await this.#replace(this.#fileOf(id), encodeFrame(record, latest));
    await rm(this.unsentFileOf(id), { force: true });
  }

  /** Keeps most of a large notebook apart, so that a letter in it writes no megabytes. */
  async writeBase(id: string, content: Uint8Array) {
    await this.#replace(this.#baseOf(id), content);
  }

  /** With what a sudden end left half written. */
  async remove(id: string) {
    const names = (await this.#names()).filter((name) => name.startsWith(id.toLowerCase()));
    // The record is the first of them. Without its base it would stand for an empty notebook.
    for (const name of names.sort()) await rm(join(this.#folder, name), { force: true });
  }

  async #replace(file: string, bytes: Uint8Array) {
    await mkdir(this.#folder, { recursive: true, mode: 0o700 });
    await replaceFile(file, Buffer.from(bytes), { mode: 0o600 });
  }

  async has(id: string): Promise<boolean> {
    return (await this.ids()).includes(id);
  }

  async ids(): Promise<string[]> {
    return (await this.#names()).filter((name) => /^[\da-f-]{36}$/i.test(name));
  }

  async #names(): Promise<string[]> {
    return (await readdir(this.#folder).catch(ignoreMissing)) ?? [];
  }

  async idOfFile(path: string): Promise<string | undefined> {
    return (await this.#readFiles()).get(path);
  }

  async fileOfId(id: string): Promise<string | undefined> {
    for (const [path, known] of await this.#readFiles()) if (known === id) return path;
    return undefined;
  }

  async rememberFile(path: string, id: string) {
    const files = await this.#readFiles();
    if (files.get(path) === id) return;
    files.delete(path);
    // A notebook has one file. It may have had another name before.
    for (const [other, known] of files) if (known === id) files.delete(other);
    files.set(path, id);
    await mkdir(this.#folder, { recursive: true, mode: 0o700 });
    await replaceFile(this.#filesList, JSON.stringify([...files].slice(-REMEMBERED)));
  }

  /** Whether code of the notebook ever ran: its results then speak of variables that ended with their Python. */
  async hadPython(id: string): Promise<boolean> {
    return (await this.#readPythons()).includes(id);
  }

  async rememberPython(id: string) {
    const pythons = await this.#readPythons();
    if (pythons.includes(id)) return;
    pythons.push(id);
    await mkdir(this.#folder, { recursive: true, mode: 0o700 });
    await replaceFile(this.#pythonsList, JSON.stringify(pythons.slice(-REMEMBERED)));
  }

  #readPythons(): Promise<string[]> {
    this.#pythons ??= readFile(this.#pythonsList, 'utf8')
      .then((text) => JSON.parse(text) as string[])
      .catch(() => []);
    return this.#pythons;
  }

  #readFiles(): Promise<Map<string, string>> {
    this.#files ??= readFile(this.#filesList, 'utf8')
      .then((text) => new Map(JSON.parse(text) as [string, string][]))
      .catch(() => new Map());
    return this.#files;
  }

  #fileOf(id: string): string {
    return join(this.#folder, id.toLowerCase());
  }

  /** Programs write it while no daemon runs. */
  unsentFileOf(id: string): string {
    return `${this.#fileOf(id)}.unsent`;
  }

  #baseOf(id: string): string {
    return `${this.#fileOf(id)}.base`;
  }
}

function ignoreMissing(error: NodeJS.ErrnoException): undefined {
  if (error.code !== 'ENOENT') throw error;
}
