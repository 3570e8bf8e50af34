import { existsSync } from 'node:fs';
import { mkdir, rm, stat, writeFile } from 'node:fs/promises';
import { dirname, resolve } from 'node:path';
import type { AgentMessage, ToolPart } from '@vorn/agent-client';
import { flushSoon, replaceFile } from '@vorn/kernel/files';
import { applyPatch, parsePatch, reversePatch } from 'diff';
import type { StructuredPatch } from 'diff';
import { editedFiles, readIfThere } from '../tools/changeFile';
import { digestOf } from '../tools/knownFiles';
import type { KnownFiles } from '../tools/knownFiles';
import { realPath } from '../tools/paths';
import type { SessionRecord, Sessions } from './Sessions';

/** With the digests of the files that it left. */
type Edit = { patch: StructuredPatch; left: readonly string[] };

/** What tools did to each file while no state of it was kept, the oldest change first. */
export type Edits = ReadonlyMap<string, readonly Edit[]>;

/** Nobody knows who could read a file that a tool has deleted. */
const CLOSED = 0o600;

/** The calls of tools in messages, and those of the subagents that worked for them. */
function callsIn(messages: readonly AgentMessage[], sessions: Sessions): ToolPart[] {
  return messages.flatMap(({ parts }) =>
    parts.flatMap((part) => {
      if (part.type !== 'tool') return [];
      const { sessionId: subagent } = part.state.metadata ?? {};
      const isThere = typeof subagent === 'string' && sessions.find(subagent);
      return [part, ...(isThere ? callsIn(sessions.messages(subagent).all(), sessions) : [])];
    }),
  );
}

/** Whether the agent had made a file, and it is gone again. */
export const isGoneAgain = (file: string, edits: Edits): boolean =>
  edits.get(file)?.[0]?.patch.oldFileName === '/dev/null' && !existsSync(file);

function patchesOf(diff: unknown): StructuredPatch[] {
  try {
    return parsePatch(String(diff));
  } catch {
    // The name of a file may be one that no patch can hold.
    return [];
  }
}

/** When the first step with a state of each file began. */
function statesSince(messages: readonly AgentMessage[]): Map<string, number> {
  const since = new Map<string, number>();
  for (const { info, parts } of messages.toReversed()) {
    for (const part of parts) {
      if (part.type === 'patch') for (const file of part.files) since.set(file, info.time.created);
    }
  }
  return since;
}

export function editsIn(messages: readonly AgentMessage[], { directory }: SessionRecord, sessions: Sessions): Edits {
  const edits = new Map<string, Edit[]>();
  const done = callsIn(messages, sessions).flatMap(({ state }) => (state.status === 'completed' ? [state] : []));
  const states = statesSince(messages);
  for (const { metadata, time } of done.toSorted((one, other) => one.time.end - other.time.end)) {
    const files = editedFiles(metadata);
    const isKept = (file: string) => time.end >= (states.get(realPath(file)) ?? Infinity);
    const left = [...Object.values((metadata?.known ?? {}) as KnownFiles), ...((metadata?.left ?? []) as string[])];
    for (const file of files) if (!isKept(file)) edits.set(file, edits.get(file) ?? []);
    for (const patch of files.length > 0 ? patchesOf(metadata?.diff) : []) {
      const name = patch.newFileName === '/dev/null' ? patch.oldFileName : patch.newFileName;
      // A difference names a file as it was called then. Its folder may have been moved since.
      const file = files.length === 1 ? files[0]! : resolve(directory, name!.slice('a/'.length));
      if (!isKept(file)) edits.get(file)?.push({ patch, left });
    }
  }
  return edits;
}

/** The text after a change, undefined where there is no file then. False where the change does not fit. */
function change(text: string | undefined, patch: StructuredPatch): string | undefined | false {
  if ((text === undefined) !== (patch.oldFileName === '/dev/null')) return false;
  const changed = applyPatch(text ?? '', patch, { autoConvertLineEndings: false });
  if (patch.newFileName !== '/dev/null') return changed;
  // Somebody has gone on with a file that was to go.
  return changed === '' ? undefined : false;
}

/** In how many places the same lines stand in a text. */
function countPlaces(text: string, lines: readonly string[]): number {
  const all = text.split('\n');
  const starts = all.slice(0, all.length - lines.length + 1);
  return starts.filter((_, start) => lines.every((line, index) => all[start + index] === line)).length;
}

/**
 * Where the same lines stand in several places, nobody can tell which of them the change is about. And somebody may have
 * brought back already what it is to bring back.
 */
const isUnmistakable = ({ hunks }: StructuredPatch, before = '', after = ''): boolean =>
  hunks.every(({ lines }) => {
    const without = (mark: string) =>
      lines.filter((line) => !line.startsWith(mark) && !line.startsWith('\\')).map((line) => line.slice(1));
    const [old, changed] = [without('+'), without('-')];
    const isThere = changed.length > old.length && countPlaces(before, changed) > 0;
    return !isThere && countPlaces(before, old) === 1 && countPlaces(after, changed) === 1;
  });

/**
 * Carries out edits of a file again, or takes them back. What others have written around them stays; where one of them does
 * not fit, the file stays as it is. Told right before the file changes: that it does, and the mode of one that goes.
 */
export async function repeatEdits(
  file: string,
  edits: readonly Edit[] = [],
  {
    backwards = false,
    mode = CLOSED,
    onChange = () => {},
  }: { backwards?: boolean; mode?: number | undefined; onChange?: (goneMode?: number) => void } = {},
): Promise<void> {
  // What can't be read as a text is none of a tool's any more.
  const read = () => readIfThere(file).catch(() => false as const);
  const before = await read();
  if (before === false || edits.length === 0) return;
  let text = before;
  for (const { patch, left } of backwards ? edits.toReversed() : edits) {
    const step = backwards ? reversePatch(patch) : patch;
    const changed = change(text, step);
    if (changed === false) return;
    const isAsLeft = left.includes(digestOf((backwards ? text : changed) ?? ''));
    if (!isAsLeft && !isUnmistakable(step, text, changed)) return;
    text = changed;
  }
  if ((await read()) !== before) return;
  if (text === undefined && before !== undefined) {
    const { mode: goneMode } = await stat(file);
    onChange(goneMode & 0o777);
    return rm(file);
  }
  onChange();
  if (text === undefined || text === before) return;
  if (before === undefined) {
    await mkdir(dirname(file), { recursive: true });
    await writeFile(file, text, { flag: 'wx', mode });
  } else {
    await replaceFile(file, text, { fsync: false });
    void flushSoon(file);
  }
}
