import type { AgentPart } from '@vorn/agent-client';
import { isRecord } from '@vorn/kernel';
import { type AgentSessionState, isSessionBusy } from '../../runtime/state/AgentSessionState';

export type TaskStatus = 'pending' | 'active' | 'done' | 'cancelled';

export interface TaskItem {
  id: string;
  text: string;
  status: TaskStatus;
}

const STATUSES = new Map<unknown, TaskStatus>([
  ['pending', 'pending'],
  ['in_progress', 'active'],
  ['completed', 'done'],
  ['cancelled', 'cancelled'],
]);

/** A list that cannot be read whole counts as none: the one before it stays. */
function readTasks(part: AgentPart): readonly TaskItem[] | undefined {
  if (part.type !== 'tool' || part.tool.toLowerCase() !== 'todowrite') return undefined;
  const input: unknown = part.state?.input;
  if (!isRecord(input) || !Array.isArray(input.todos)) return undefined;
  const tasks = input.todos.flatMap((todo: unknown, index): TaskItem | [] => {
    const status = isRecord(todo) ? STATUSES.get(todo.status) : undefined;
    const text = isRecord(todo) ? todo.content : undefined;
    return status && typeof text === 'string' && text !== '' ? { id: `task-${index}`, text, status } : [];
  });
  return tasks.length === input.todos.length ? tasks : undefined;
}

/** A part keeps its identity until the agent changes it, and so does what was read from it. */
const known = new WeakMap<AgentPart, readonly TaskItem[] | undefined>();

function tasksOf(part: AgentPart): readonly TaskItem[] | undefined {
  if (!known.has(part)) known.set(part, readTasks(part));
  return known.get(part);
}

/** What the agent has set itself to do for the present prompt, as long as it works. */
export function latestTaskList(state: AgentSessionState): readonly TaskItem[] | undefined {
  if (!isSessionBusy(state)) return undefined;
  let tasks: readonly TaskItem[] | undefined;
  // It is asked with each word that streams in, so a long chat's order is not copied.
  state.messageOrder.findLast((id) => {
    const message = state.messagesById.get(id);
    if (message?.info.role !== 'assistant') return true;
    const list = message.parts.findLast(tasksOf);
    tasks = list && tasksOf(list);
    return tasks !== undefined;
  });
  return tasks;
}
