import type { ToolPart } from '@vorn/agent-client';
import { isRecord } from '@vorn/kernel';
import { childSessionOf } from '../../runtime/controller/childSessions';
import type { AgentSessionState } from '../../runtime/state/AgentSessionState';
import { isSessionBusy } from '../../runtime/state/AgentSessionState';
import { outlineOf } from '../../runtime/state/growth';
import { isPlanFollowupRequest } from '../../runtime/plans/planFollowup';
import { taskDescription, walkSessionTree } from '../../pending/sessionTree';
import { isCancelledStatus, isOpen, type PartStatus } from '../activity/messageParts';
import { asText } from '../../../shared/text';

export type SubagentStatus = 'working' | 'waiting' | 'done' | 'failed' | 'cancelled';

/** What one subagent of a chat does. */
export interface SubagentActivity {
  childSessionId: string;
  /** The call that gave it its task. */
  toolCallId: string;
  title: string;
  typeLabel: string;
  status: SubagentStatus;
  directory?: string;
}

type IsShown = (permissionId: string) => boolean;

export const isSubagentActive = (status: SubagentStatus): boolean => status === 'working' || status === 'waiting';

/** `code_reviewer` is Code Reviewer. */
export const subagentTypeLabel = (type: string): string =>
  type.trim() === '' ? 'Subagent' : type.replace(/[-_]+/g, ' ').replace(/(^|\s)\S/g, (letter) => letter.toUpperCase());

/** Whether the session or one below it waits for the person. A request that is answered automatically does not count. */
const waitsForPerson = (session: AgentSessionState, isShown: IsShown): boolean =>
  [...walkSessionTree(session)].some(
    ({ state: { interactions } }) =>
      Object.values(interactions.questions.pending).some((request) => !isPlanFollowupRequest(request)) ||
      Object.keys(interactions.permissions.pending).some(isShown),
  );

function childStatus(child: AgentSessionState, isShown: IsShown): SubagentStatus {
  if (waitsForPerson(child, isShown)) return 'waiting';
  if (isSessionBusy(child)) return 'working';
  if (child.runState.type === 'error') return 'failed';
  const last = child.messagesById.get(child.messageOrder.at(-1) ?? '')?.info;
  if (last?.role !== 'assistant' || !last.error) return 'done';
  return last.error.name === 'MessageAbortedError' ? 'cancelled' : 'failed';
}

const isTask = (part: { type: string; tool?: string }): part is ToolPart =>
  part.type === 'tool' && part.tool === 'task';

const knownTasks = new WeakMap<object, ReadonlyMap<string, ToolPart>>();

/** The newest task of each subagent. */
function tasksOf(session: AgentSessionState): ReadonlyMap<string, ToolPart> {
  const outline = outlineOf(session);
  const known = knownTasks.get(outline);
  if (known) return known;
  const tasks = new Map<string, ToolPart>();
  for (const id of session.messageOrder) {
    for (const part of session.messagesById.get(id)?.parts ?? []) {
      const childId = isTask(part) ? childSessionOf(part) : undefined;
      if (childId !== undefined && isTask(part)) tasks.set(childId, part);
    }
  }
  knownTasks.set(outline, tasks);
  return tasks;
}

/** The subagents of a session, in the order in which they got their first task. */
export function subagentActivities(session: AgentSessionState, isShown: IsShown): SubagentActivity[] {
  return [...tasksOf(session)].flatMap(([childSessionId, part]) => {
    const child = session.childSessionsById[childSessionId];
    if (!child) return [];
    const input: unknown = part.state.input;
    const directory = child.session?.directory;
    return {
      childSessionId,
      toolCallId: part.callID || part.id,
      title: taskDescription(part) ?? 'Delegated task',
      typeLabel: subagentTypeLabel(asText(isRecord(input) ? input.subagent_type : '')),
      status: childStatus(child, isShown),
      ...(directory !== undefined && { directory }),
    };
  });
}

/** How a task stands, by what its subagent does and by what the call says. */
export function subagentStatus(
  activity: SubagentStatus | undefined,
  call: PartStatus | undefined,
  isTaskError = false,
): SubagentStatus {
  if (activity && isSubagentActive(activity)) return activity;
  if (call?.type === 'incomplete') return isCancelledStatus(call) ? 'cancelled' : 'failed';
  // The subagent's own end says whether it was stopped; its answer only that it did not succeed.
  if (isTaskError) return activity === 'cancelled' ? 'cancelled' : 'failed';
  if (activity) return activity;
  return call && isOpen(call) ? 'working' : 'done';
}
