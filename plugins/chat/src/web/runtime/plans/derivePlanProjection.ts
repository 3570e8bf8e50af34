/*
 * Turns the write, edit and plan_exit calls of one turn into a single plan with its path, text,
 * status and covered calls. The latest path that a plan_exit names decides which writes count;
 * without one, the file's place or treatWritesAsPlan does. The counted writes are replayed over
 * priorMarkdown to give the text, and the last of them anchors the plan, or else a plan_exit.
 * Nothing is kept between calls, so earlier text has to be passed in.
 */
import type { AgentPart, ToolPart } from '@vorn/agent-client';
import { isRecord } from '@vorn/kernel';
import { isPlanFilePath, normalizePlanPath, samePlanPath } from './planPaths';

/** The plan that one turn of the agent made. */
export interface PlanProjection {
  status: 'writing' | 'ready' | 'error';
  /** Empty while unknown. */
  path: string;
  /** As far as the calls show it. */
  markdown: string;
  /** The call in whose place the plan's card stands. */
  anchorCallId: string;
  /** The calls that the card stands for. */
  hiddenCallIds: ReadonlySet<string>;
  /**
   * Set exactly when status is 'error'.
   */
  error?: string;
  /** The person had it carried out. */
  isApproved?: boolean;
}

interface TurnOptions {
  /** The agent only plans, so every file that it writes is the plan. */
  treatWritesAsPlan: boolean;
  /** The turn is over. */
  settled: boolean;
  /**
   * The text that edits start from; a full write in the turn replaces it.
   */
  priorMarkdown?: string;
}

const PATH_KEYS = ['filePath', 'filepath', 'path', 'file_path', 'file'];
const TEXT_KEYS = ['content', 'contents', 'text', 'markdown'];
const OLD_KEYS = ['oldString', 'old_string', 'oldText', 'old_text'];
const NEW_KEYS = ['newString', 'new_string', 'newText', 'new_text'];

/**
 * Takes the first key, in the order given, that holds a non-empty string. The result is ''
 * otherwise, so callers can chain sources with ||.
 */
const textOf = (record: unknown, keys: readonly string[]): string => {
  if (!isRecord(record)) return '';
  const value = keys.map((key) => record[key]).find((found) => typeof found === 'string' && found !== '');
  return typeof value === 'string' ? value : '';
};

function planPathOf({ state }: ToolPart): string {
  const input: unknown = state.input;
  const ownMetadata = isRecord(input) ? input.metadata : undefined;
  const reported = 'metadata' in state ? state.metadata : undefined;
  const keys = ['plan', 'path'];
  return normalizePlanPath(textOf(input, PATH_KEYS) || textOf(ownMetadata, keys) || textOf(reported, keys));
}

/**
 * Replays the calls in order: a full text replaces what was there, an edit changes it. With prior
 * 'a b', an edit of 'b' to 'c' gives 'a c'.
 */
function rebuildMarkdown(writes: readonly ToolPart[], prior: string): string {
  return writes.reduce((markdown, { tool, state: { input } }) => {
    const written = textOf(input, TEXT_KEYS);
    if (written !== '') return written;
    const replaced = textOf(input, OLD_KEYS);
    // Looked up without textOf, because an empty replacement is valid: it deletes the old text.
    const replacement = isRecord(input)
      ? NEW_KEYS.map((key) => input[key]).find((value) => typeof value === 'string')
      : undefined;
    if (tool !== 'edit' || replaced === '' || typeof replacement !== 'string') return markdown;
    // The callback keeps signs such as $& in the replacement literal. The first occurrence alone
    // changes, and text that is not found leaves the markdown as it was.
    return markdown.replace(replaced, () => replacement);
  }, prior);
}

const errorOf = (part: ToolPart | undefined): string | undefined => {
  if (part?.state.status !== 'error') return undefined;
  return ('error' in part.state && part.state.error) || 'Vorn could not complete the plan.';
};

export const isPlanPart = (part: AgentPart): part is ToolPart =>
  part.type === 'tool' && ['write', 'edit', 'plan_exit'].includes(part.tool);

/** Reads the plan from the parts of one turn; undefined when there is none. */
export function derivePlanProjection(
  parts: readonly AgentPart[],
  { treatWritesAsPlan, settled, priorMarkdown = '' }: TurnOptions,
): PlanProjection | undefined {
  const calls = parts.filter(isPlanPart);
  const exits = calls.filter(({ tool }) => tool === 'plan_exit');
  const exitPath = exits.map(planPathOf).findLast((path) => path !== '');
  const belongsToPlan = (part: ToolPart) => {
    const path = planPathOf(part);
    // A write without a path fails this test, as samePlanPath matches no empty path.
    if (exitPath !== undefined) return samePlanPath(path, exitPath);
    return isPlanFilePath(path) || (treatWritesAsPlan && (path === '' || /\.md$/i.test(path)));
  };
  // A failed write adds no text, cannot be the anchor and stays out of hiddenCallIds.
  const writes = calls.filter(
    (part) => part.tool !== 'plan_exit' && part.state.status !== 'error' && belongsToPlan(part),
  );
  const lastWrite = writes.at(-1);
  const writePath = lastWrite ? planPathOf(lastWrite) : '';
  // An exit that names another file than the last write does not count as this plan's handoff. If
  // either path is unknown, they are taken to belong together.
  const exit = exits.findLast((part) => {
    const path = planPathOf(part);
    return path === '' || writePath === '' || samePlanPath(path, writePath);
  });
  const anchor = lastWrite ?? exit;
  if (!anchor) return undefined;

  const path = writePath || (exit ? planPathOf(exit) : '');
  const markdown = rebuildMarkdown(writes, priorMarkdown);
  const isHandedOver = exit?.state.status === 'completed';
  const error =
    errorOf(lastWrite) ??
    errorOf(exit) ??
    (isHandedOver && path === '' && markdown === ''
      ? 'Vorn completed the plan handoff without a plan path or markdown.'
      : undefined);
  // A completed plan_exit makes the plan ready while the turn still runs. Without one, the turn
  // must be over and its last write completed.
  const isReady = isHandedOver || (settled && lastWrite?.state.status === 'completed');
  return {
    status: error !== undefined ? 'error' : isReady ? 'ready' : 'writing',
    path,
    markdown,
    anchorCallId: anchor.callID,
    hiddenCallIds: new Set([...writes, ...exits].map(({ callID }) => callID)),
    ...(error !== undefined && { error }),
  };
}
