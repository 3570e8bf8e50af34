/** Whether a path is the entry or lies in it. Folders of the tree end in "/". */
const isWithin = (entry: string, path: string) => path === entry || (entry.endsWith('/') && path.startsWith(entry));

export const pathsWithout = (paths: readonly string[], entry: string): string[] =>
  paths.filter((path) => !isWithin(entry, path));

export const pathsAfterMove = (paths: readonly string[], from: string, to: string): string[] =>
  paths.map((path) => (isWithin(from, path) ? to + path.slice(from.length) : path));

export const withoutSlash = (path: string) => path.replace(/\/+$/, '');
