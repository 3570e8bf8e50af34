import { readdirSync, readFileSync, readlinkSync, statSync } from 'node:fs';

/** The system names all there is to read of a program that has just ended, or belongs to somebody else, and then refuses. */
function tryTo<Result>(read: () => Result, otherwise: Result): Result {
  try {
    return read();
  } catch {
    return otherwise;
  }
}

const MAY_WRITE = /^flags:\s*\d*[12]$/m;

/**
 * Of these files, those that a program has open and may write into, as a server has its database. It would not notice that
 * another file takes the place, and all that it writes from then on would go when it ends. Only Linux tells.
 */
function findOpenForWriting(files: readonly string[]): Set<string> {
  const wanted = new Set(files);
  const found = new Set<string>();
  if (wanted.size === 0) return found;
  for (const id of tryTo(() => readdirSync('/proc'), []).filter((name) => /^\d+$/.test(name))) {
    for (const descriptor of tryTo(() => readdirSync(`/proc/${id}/fd`), [])) {
      const file = tryTo(() => readlinkSync(`/proc/${id}/fd/${descriptor}`), '');
      if (!wanted.has(file)) continue;
      if (MAY_WRITE.test(tryTo(() => readFileSync(`/proc/${id}/fdinfo/${descriptor}`, 'utf8'), ''))) found.add(file);
    }
  }
  return found;
}

export function isFilled(path: string): boolean {
  const found = tryTo(() => statSync(path), undefined);
  return found?.isFile() === true && found.size > 0;
}

/** SQLite keeps what is new in a database beside it until a program closes it. With another state of it, that damages it. */
export const databaseOf = (file: string): string => file.replace(/-(wal|journal|shm)$/, '');

/** Whether a file is among these, or another one of the same database. */
export function hasPartOf(files: Pick<ReadonlySet<string>, 'has'>, file: string): boolean {
  const database = databaseOf(file);
  return [file, database, `${database}-wal`, `${database}-journal`].some((part) => files.has(part));
}

/**
 * Of these files, the databases that an ended program has left half written. SQLite keeps the rest beside them: with an
 * earlier state it would make a damaged one. Where that is among these files, too, both go back together.
 */
function findHalfWritten(files: readonly string[]): string[] {
  const wanted = new Set(files);
  const restsOf = (file: string) => [`${file}-wal`, `${file}-journal`].filter((rest) => !wanted.has(rest));
  return files.filter((file) => restsOf(file).some(isFilled));
}

/** Of these files, those in whose place no other may be put now, and why. */
export function findInUse(files: readonly string[]): Map<string, Error> {
  const reasons = new Map<string, Error>();
  for (const file of findHalfWritten(files)) {
    reasons.set(file, new Error(`A program has left "${file}" half written. Open it there again, and close it.`));
  }
  for (const file of findOpenForWriting(files)) {
    reasons.set(file, new Error(`"${file}" is open in a running program.`));
  }
  return reasons;
}
