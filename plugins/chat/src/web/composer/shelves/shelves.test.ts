/*
 * Checks latestTaskList and revertedMessageRows on small chats built in memory. The helpers say
 * and plan write a prompt and an answer with a task list, and chat puts them into a session state.
 */
import { expect, test } from 'vitest';
import { type AgentSessionState, createEmptySessionState } from '../../runtime/state/AgentSessionState';
import { latestTaskList } from './latestTaskList';
import { revertedMessageRows } from './revertedMessages';

/**
 * Ids follow the position, m0, m1 and so on, and what is not parts lands in info. The status is
 * busy because latestTaskList returns undefined for a session that is not.
 */
function chat(messages: readonly { role: string; parts: readonly object[]; summary?: object }[]): AgentSessionState {
  const entries = messages.map(({ parts, ...info }, index) => [`m${index}`, { id: `m${index}`, info, parts }] as const);
  return {
    ...createEmptySessionState('s'),
    sessionStatus: { type: 'busy' },
    messageOrder: entries.map(([id]) => id),
    messagesById: new Map(entries),
  } as unknown as AgentSessionState;
}

const say = (text: string, summary?: object) => ({
  role: 'user',
  parts: [{ type: 'text', text }],
  ...(summary && { summary }),
});
/**
 * The tool name has capitals on purpose or not, it must be found: the reader compares it in lower
 * case.
 */
const plan = (...todos: readonly (readonly [content: string, status: string])[]) => ({
  role: 'assistant',
  parts: [
    {
      type: 'tool',
      tool: 'TodoWrite',
      state: { input: { todos: todos.map(([content, status]) => ({ content, status })) } },
    },
  ],
});

/**
 * Is read as done, active and pending. One entry with a status such as blocked makes a whole list
 * unreadable, so the search goes on to the list before it.
 */
const FIRST = plan(['Look', 'completed'], ['Change', 'in_progress'], ['Check', 'pending']);

test.each([
  { when: 'the agent writes one', messages: [say('Go'), FIRST], tasks: ['done', 'active', 'pending'] },
  {
    when: 'a later one cannot be read',
    messages: [say('Go'), FIRST, plan(['Look', 'blocked'])],
    tasks: ['done', 'active', 'pending'],
  },
  {
    when: 'a later one takes its place',
    messages: [say('Go'), FIRST, plan(['Look', 'cancelled'])],
    tasks: ['cancelled'],
  },
  { when: 'a new prompt ends it', messages: [say('Go'), FIRST, say('Stop')], tasks: undefined },
])('the list of tasks when $when', ({ messages, tasks }) => {
  expect(latestTaskList(chat(messages))?.map(({ status }) => status)).toEqual(tasks);
});

test('a list of tasks ends with the turn, and stays the same while other words stream in', () => {
  const state = chat([say('Go'), FIRST]);
  expect(latestTaskList({ ...state, sessionStatus: { type: 'idle' } })).toBeUndefined();
  // The copied state holds the same part objects, and what was read is kept for each part. toBe
  // therefore demands the very same array, not an equal one.
  expect(latestTaskList({ ...state })).toBe(latestTaskList(state));
});

test('what was taken back are the own prompts of the person, each with what its answer changed', () => {
  const diffs = [
    { file: 'a.ts', additions: 3, deletions: 1 },
    { file: 'b.ts', additions: 2, deletions: 0 },
  ];
  // Has the role of the person but synthetic text, so it must not appear among the rows.
  const hidden = { role: 'user', parts: [{ type: 'text', text: 'Go on', synthetic: true }] };
  // The ids are m0 for One, m1 for Two, m2 for the plan, m3 for the hidden prompt and m4 for the
  // empty one. From m1 on that leaves m1, with 3 + 2 added and 1 + 0 removed, and m4.
  const state = chat([say('One'), say('Two', { diffs }), FIRST, hidden, say('', { diffs: [] })]);
  expect(revertedMessageRows(state, 'm1')).toEqual([
    { id: 'm1', text: 'Two', changes: { added: 5, removed: 1 } },
    { id: 'm4', text: '', changes: undefined },
  ]);
  expect(revertedMessageRows(state, 'unknown')).toEqual([]);
});
