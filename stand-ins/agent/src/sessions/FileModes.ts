import { lstatSync } from 'node:fs';
import type { Stats } from 'node:fs';
import { appendFile, readFile } from 'node:fs/promises';
import { dirname, join } from 'node:path';
import { setImmediate } from 'node:timers/promises';

/** There may be a hundred thousand files, and others wait. */
const AT_ONCE = 1000;
/** Git compares whole seconds, and the clock of a file system is a little behind. */
const UNNOTICED_MS = 2000;

const pathOf = (entry: string): string => entry.slice(entry.indexOf('\t') + 1);

/** What is gone by now has none. */
function look(path: string): Stats | undefined {
  try {
    return lstatSync(path, { throwIfNoEntry: false });
  } catch {
    return undefined;
  }
}

/** Who may do what with the files of a repository: git only knows whether their owner can run them. */
export class FileModes {
  readonly #list: string;
  /**
   * For versions of files, as the index names them, the modes of the folders above and their own, such as `700/644`. Those
   * that new ones get are left out, as in `700/`.
   */
  readonly #known: Map<string, string>;
  /** The same for the folders, which git does not look at. */
  #folders = new Map<string, string>();
  /** Files that may have changed so shortly before that git would not notice it again. */
  #fresh = new Set<string>();

  private constructor(list: string, known: Map<string, string>) {
    this.#list = list;
    this.#known = known;
  }

  static async read(store: string): Promise<FileModes> {
    const list = join(store, 'info/modes');
    const read = async (file: string) => (await readFile(file, 'utf8').catch(() => '')).split('\0');
    // An earlier version listed no more than the paths of what was closed to others at first.
    const closed = await read(join(store, 'info/private-files'));
    const known = new Map(closed.map((path) => [path, `${path.replace(/[^/]+/g, '')}600`]));
    for (const line of await read(list)) known.set(line.replace(/^\S* /, ''), line.split(' ', 1)[0]!);
    return new FileModes(list, known);
  }

  #find = (version: string) => this.#known.get(version) ?? this.#known.get(pathOf(version));

  /** What is known for an entry of a state. */
  of(entry: string): (number | undefined)[] {
    const modes = this.#find(entry.replace(/ blob (\w+)/, ' $1 0')) ?? '';
    return modes.split('/').map((mode) => (mode ? parseInt(mode, 8) : undefined));
  }

  /** Notes the modes of the given files, which have changed, and of whatever else may have others than before. */
  async note(repository: string, changed: string[], list: (paths: string[]) => Promise<string>): Promise<void> {
    const mask = ~process.umask();
    const tell = (mode: number, ofNew: number) => (mode === (ofNew & mask) ? '' : mode.toString(8));
    const above = new Map([['.', '']]);
    const modesAbove = (folder: string): string => {
      const known = above.get(folder);
      if (known !== undefined) return known;
      const { mode = 0 } = look(`${repository}/${folder}`) ?? {};
      const modes = `${modesAbove(dirname(folder))}${tell(mode & 0o7777, 0o777)}/`;
      above.set(folder, modes);
      return modes;
    };
    const modesAt = (path: string): string | undefined => {
      const found = look(`${repository}/${path}`);
      if (!found?.isFile()) return undefined;
      if (found.ctimeMs > Date.now() - UNNOTICED_MS) this.#fresh.add(path);
      return modesAbove(dirname(path)) + tell(found.mode & 0o777, found.mode & 0o100 ? 0o777 : 0o666);
    };
    const folders = [...this.#folders].flatMap(([folder, modes]) => (modesAbove(folder) === modes ? [] : [folder]));
    const files = [...changed, ...this.#fresh];
    this.#fresh.clear();
    const isAll = this.#folders.size === 0 || files.length + folders.length > AT_ONCE;
    const noted = new Set(Array.from(this.#known.keys(), pathOf));
    // Most often nothing is worth a note, and git need not be asked.
    const isUsual = (path: string) => !noted.has(path) && !/\d/.test(modesAt(path) ?? '');
    const paths = isAll ? [] : [...folders, ...files.filter((path) => !isUsual(path))];
    const versions = isAll || paths.length > 0 ? (await list(paths)).split('\0') : [];
    let changes = '';
    for (const [index, version] of versions.entries()) {
      if (index % AT_ONCE === 0) await setImmediate();
      const modes = modesAt(pathOf(version));
      const known = this.#find(version);
      if (modes === undefined || modes === known || (known === undefined && !/\d/.test(modes))) continue;
      this.#known.set(version, modes);
      changes += `\0${modes} ${version}`;
    }
    this.#folders = above;
    if (changes !== '') await appendFile(this.#list, changes);
  }
}
