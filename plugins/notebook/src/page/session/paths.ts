export const fileNameOf = (path: string): string => path.slice(path.search(/[^/\\]*$/));

export const withNotebookEnding = (path: string): string => (/\.ipynb$/i.test(path) ? path : `${path}.ipynb`);

/** The steps that lead from a folder to a file below it; for any other file only its name. */
export function pathBelow(folder: string | undefined, path: string): string[] {
  const isBelow = folder !== undefined && path.startsWith(folder) && /^[/\\]/.test(path.slice(folder.length));
  return isBelow ? path.slice(folder.length + 1).split(/[/\\]/) : [fileNameOf(path)];
}
