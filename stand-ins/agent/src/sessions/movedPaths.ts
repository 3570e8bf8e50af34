import { pathToFileURL } from 'node:url';

export interface FolderMove {
  from: string;
  to: string;
}

/** The same record, with each path in it that led to the folder or below it. What only mentions one stays as it is. */
export function withMovedPaths<Value>(value: Value, { from, to }: FolderMove): Value {
  const moves = [[from, to] as const, [pathToFileURL(from).href, pathToFileURL(to).href] as const];
  const follow = (text: string) => {
    const move = text.includes('\n') ? undefined : moves.find(([old]) => text === old || text.startsWith(`${old}/`));
    return move ? move[1] + text.slice(move[0].length) : text;
  };
  return JSON.parse(JSON.stringify(value), (_key, entry: unknown) =>
    typeof entry === 'string' ? follow(entry) : entry,
  ) as Value;
}
