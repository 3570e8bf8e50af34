import { isRecord } from '@vorn/kernel';
import { diffLines, parsePatch } from 'diff';
import { summarizeApplyPatch } from '../tools/applyPatch';
import { argumentsOf, isToolCall, type Part } from './messageParts';
import { asText } from './text';
import { editNewText, editOldText, hasEditText, writeContent } from './toolArguments';

export interface DiffStats {
  added: number;
  removed: number;
}

const sum = (all: readonly DiffStats[]): DiffStats | undefined =>
  all.length === 0
    ? undefined
    : {
        added: all.reduce((total, { added }) => total + added, 0),
        removed: all.reduce((total, { removed }) => total + removed, 0),
      };

export function diffTextStats(diff: string): DiffStats | undefined {
  try {
    const lines = parsePatch(diff).flatMap(({ hunks }) => hunks.flatMap((hunk) => hunk.lines));
    const count = (mark: string) => lines.filter((line) => line.startsWith(mark)).length;
    return { added: count('+'), removed: count('-') };
  } catch {
    return undefined;
  }
}

function statsOfChange(before: string, after: string): DiffStats {
  const changes = diffLines(before, after);
  const count = (isCounted: (change: (typeof changes)[number]) => boolean | undefined) =>
    changes.filter(isCounted).reduce((total, change) => total + (change.count ?? 0), 0);
  return { added: count(({ added }) => added), removed: count(({ removed }) => removed) };
}

/** The server's own record of one tool call, which holds more than the message shows. */
function serverCallState(serverParts: unknown, callId: string): Record<string, unknown> | undefined {
  if (!Array.isArray(serverParts)) return undefined;
  const call: unknown = serverParts.find(
    (part) => isRecord(part) && part.type === 'tool' && (part.callID ?? part.id) === callId && isRecord(part.state),
  );
  return isRecord(call) && isRecord(call.state) ? call.state : undefined;
}

const serverMetadataText = (serverParts: unknown, callId: string, field: string): string => {
  const metadata = serverCallState(serverParts, callId)?.metadata;
  return isRecord(metadata) ? asText(metadata[field]) : '';
};

/** What a command has printed so far. */
export const toolCallMetadataOutput = (serverParts: unknown, callId: string): string =>
  serverMetadataText(serverParts, callId, 'output');

/** How many lines a finished call changed; undefined for a call that changes none. */
export function callDiffStats(part: Part | undefined, serverParts: unknown): DiffStats | undefined {
  if (!isToolCall(part) || part.status?.type === 'running') return undefined;
  const args = argumentsOf(part);
  const tool = part.toolName.toLowerCase();
  if (tool === 'apply_patch') {
    const { added, removed } = summarizeApplyPatch(asText(args?.patchText));
    return added + removed > 0 ? { added, removed } : undefined;
  }
  if (!['edit', 'notebook_edit', 'write'].includes(tool)) return undefined;
  const diff = part.toolCallId ? serverMetadataText(serverParts, part.toolCallId, 'diff') : '';
  const stats = diff === '' ? undefined : diffTextStats(diff);
  if (stats) return stats;
  if (tool === 'write') return writeContent(args) === '' ? undefined : statsOfChange('', writeContent(args));
  return hasEditText(args) ? statsOfChange(editOldText(args), editNewText(args)) : undefined;
}

export const segmentDiffStats = (
  parts: readonly Part[],
  indices: readonly number[],
  serverParts: unknown,
): DiffStats | undefined => sum(indices.flatMap((index) => callDiffStats(parts[index], serverParts) ?? []));
