import type { AgentSession } from './records';

/** Names the files of which a session keeps copies, from all its reverts. */
export function copiesOf({ revert, copies }: AgentSession): AgentSession['copies'] {
  const all = [revert?.copies, copies].filter((some) => some !== undefined);
  const files = [...new Set(all.flatMap((some) => some.files))];
  const unnamed = all.reduce((sum, some) => sum + some.count - some.files.length, 0);
  return files.length > 0 ? { files, count: files.length + unnamed } : undefined;
}
