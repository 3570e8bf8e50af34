import { callStatusOf, isToolCall, type Part } from '../activity/messageParts';
import { isTaskCall } from '../activity/partClasses';
import { isTaskError, toolResultOutput } from '../tools/terminalResults';
import { type SubagentActivity, type SubagentStatus, subagentStatus } from './subagentActivity';

export interface DelegationRow {
  toolCallId: string;
  status: SubagentStatus;
}

/** The tasks among the parts of a group. */
export function delegationRows(
  parts: readonly Part[],
  indices: readonly number[],
  activities: ReadonlyMap<string, SubagentActivity>,
): { rows: DelegationRow[]; taskIndices: number[] } {
  const taskIndices = indices.filter((index) => parts[index] && isTaskCall(parts[index]));
  const rows = taskIndices.flatMap((index) => {
    const call = parts[index];
    if (!isToolCall(call)) return [];
    const { toolCallId, result } = call;
    const activity = activities.get(toolCallId)?.status;
    return { toolCallId, status: subagentStatus(activity, callStatusOf(call), isTaskError(toolResultOutput(result))) };
  });
  return { rows, taskIndices };
}

const ALWAYS_SHOWN = new Set<SubagentStatus>(['working', 'waiting', 'failed']);

/** Of many tasks those show that need attention, and the first ones up to the number. One alone is not hidden. */
export function hiddenDelegationRows(rows: readonly DelegationRow[], shown = 5): ReadonlySet<string> {
  if (rows.length <= shown + 1) return new Set();
  const kept = new Set(rows.filter(({ status }) => ALWAYS_SHOWN.has(status)).map(({ toolCallId }) => toolCallId));
  for (const { toolCallId } of rows) if (kept.size < shown) kept.add(toolCallId);
  const hidden = rows.flatMap(({ toolCallId }) => (kept.has(toolCallId) ? [] : toolCallId));
  return new Set(hidden.length > 1 ? hidden : []);
}
