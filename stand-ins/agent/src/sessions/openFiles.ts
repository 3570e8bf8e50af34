import { readdirSync, readFileSync, readlinkSync } from 'node:fs';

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
export function findOpenForWriting(files: readonly string[]): Set<string> {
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
