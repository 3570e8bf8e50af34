import { diffLines, formatPatch, parsePatch } from 'diff';
import { argumentsOf, callStatusOf, type ToolCallPart } from '../activity/messageParts';
import { asText, pathBasename } from '../../../shared/text';
import { editNewText, editOldText, hasEditText, toolFilePath, writeContent } from '../activity/toolArguments';
import { toUnifiedPatch } from './applyPatch';
import { serverMetadataText } from './serverParts';

export interface DiffStats {
  added: number;
  removed: number;
}

/** What a call changed in one file. */
export interface FileChange extends DiffStats {
  name: string;
  path: string;
  /** The change as a patch, or the texts before and after it. There was no file when `before` is missing. */
  content: { patch: string } | { before?: string; after: string };
}

const pathOf = (path: string | undefined) => (!path || path === '/dev/null' ? '' : path.replace(/^[ab]\//, ''));

const MARKED = { added: '+', removed: '-' } as const;

function changesOfPatch(patch: string): FileChange[] {
  try {
    return parsePatch(patch)
      .filter(({ hunks }) => hunks.length > 0)
      .map((file) => {
        const lines = file.hunks.flatMap((hunk) => hunk.lines);
        const count = (mark: string) => lines.filter((line) => line.startsWith(mark)).length;
        const path = pathOf(file.newFileName) || pathOf(file.oldFileName);
        return {
          name: pathBasename(path),
          path,
          added: count(MARKED.added),
          removed: count(MARKED.removed),
          content: { patch: formatPatch(file) },
        };
      });
  } catch {
    return [];
  }
}

function changeOfTexts(path: string, before: string | undefined, after: string): FileChange {
  const changes = diffLines(before ?? '', after);
  const count = (kind: 'added' | 'removed') =>
    changes.reduce((total, change) => total + (change[kind] ? (change.count ?? 0) : 0), 0);
  const content = before === undefined ? { after } : { before, after };
  return { name: pathBasename(path), path, added: count('added'), removed: count('removed'), content };
}

function changesOfArguments(tool: string, call: ToolCallPart): FileChange[] {
  const args = argumentsOf(call);
  if (tool === 'apply_patch') return changesOfPatch(toUnifiedPatch(asText(args?.patchText)));
  const path = toolFilePath(args);
  if (path === '') return [];
  if (tool === 'write') return writeContent(args) === '' ? [] : [changeOfTexts(path, undefined, writeContent(args))];
  return hasEditText(args) ? [changeOfTexts(path, editOldText(args), editNewText(args))] : [];
}

const CHANGING_TOOLS = new Set(['edit', 'notebook_edit', 'write', 'apply_patch']);

const known = new WeakMap<object, { diff: string; changes: readonly FileChange[] }>();

/** What a call has changed, or will once it may, by file; nothing when it failed. */
export const fileChangesOf = (call: ToolCallPart, serverParts: unknown): readonly FileChange[] =>
  callStatusOf(call).type === 'incomplete' ? [] : wantedChangesOf(call, serverParts);

/** The same, also of a call that failed or was refused. The server knows the lines around a change. */
export function wantedChangesOf(call: ToolCallPart, serverParts: unknown): readonly FileChange[] {
  const tool = call.toolName.toLowerCase();
  const { type } = callStatusOf(call);
  const diff = serverMetadataText(serverParts, call.toolCallId, 'diff');
  // Until the server tells of a change, the arguments may still be on their way.
  if (!CHANGING_TOOLS.has(tool) || (type === 'running' && diff === '')) return [];
  const args = argumentsOf(call) ?? call;
  const before = known.get(args);
  if (before?.diff === diff) return before.changes;
  const reported = diff === '' ? [] : changesOfPatch(diff);
  const changes = reported.length > 0 ? reported : changesOfArguments(tool, call);
  known.set(args, { diff, changes });
  return changes;
}

export const sumDiffStats = (all: readonly DiffStats[]): DiffStats => ({
  added: all.reduce((total, { added }) => total + added, 0),
  removed: all.reduce((total, { removed }) => total + removed, 0),
});
