import { expect, it } from 'vitest';
import { type AgentSessionState, createEmptySessionState } from '../../runtime/state/AgentSessionState';
import { type DelegationRow, hiddenDelegationRows } from './delegationRows';
import { subagentActivities, type SubagentStatus, subagentStatus } from './subagentActivity';
import { subagentConversationState } from './subagentConversationState';

const reply = (error?: string) => ({
  messageOrder: ['m'],
  messagesById: new Map([
    ['m', { id: 'm', parts: [], info: { role: 'assistant', ...(error && { error: { name: error } }) } }],
  ]),
});
const asking = (permissions: string[]) => ({
  interactions: {
    permissions: { pending: Object.fromEntries(permissions.map((id) => [id, { id }])), resolved: {} },
    questions: { pending: {} },
  },
});
const busy = { sessionStatus: { type: 'busy' } };

function parentOf(child: object): AgentSessionState {
  const parts = [
    {
      id: 'p',
      type: 'tool',
      tool: 'task',
      callID: 'call',
      state: {
        input: { description: 'Look  around', subagent_type: 'code_reviewer' },
        metadata: { sessionId: 'child' },
      },
    },
  ];
  return {
    ...createEmptySessionState('root'),
    loadState: { type: 'ready' },
    messageOrder: ['m'],
    messagesById: new Map([['m', { id: 'm', info: { role: 'assistant' }, parts }]]),
    childSessionsById: { child: { ...createEmptySessionState('child'), ...child } },
  } as unknown as AgentSessionState;
}

it.each<[string, object, SubagentStatus]>([
  ['works', busy, 'working'],
  ['waits for the person', { ...busy, ...asking(['shown']) }, 'waiting'],
  ['works on while its request is answered automatically', { ...busy, ...asking(['held']) }, 'working'],
  ['is done', reply(), 'done'],
  ['was stopped', reply('MessageAbortedError'), 'cancelled'],
  ['failed', reply('APIError'), 'failed'],
])('a subagent %s', (_name, child, status) => {
  expect(subagentActivities(parentOf(child), (id) => id === 'shown')).toEqual([
    { childSessionId: 'child', toolCallId: 'call', title: 'Look around', typeLabel: 'Code Reviewer', status },
  ]);
});

it('an answer that reports an error is no success', () => {
  const complete = { type: 'complete' } as const;
  expect(subagentStatus(undefined, complete, true)).toBe('failed');
  expect(subagentStatus('cancelled', complete, true)).toBe('cancelled');
  expect(subagentStatus('working', { type: 'incomplete', reason: 'error' })).toBe('working');
  expect(subagentStatus('done', { type: 'running' })).toBe('done');
});

const rows = (...statuses: SubagentStatus[]): DelegationRow[] =>
  statuses.map((status, index) => ({ toolCallId: String(index + 1), status }));
const many = (count: number, status: SubagentStatus) => Array<SubagentStatus>(count).fill(status);

it.each([
  ['six', rows(...many(6, 'done')), []],
  ['seven that are done', rows(...many(7, 'done')), ['6', '7']],
  ['seven of which the last works', rows(...many(6, 'done'), 'working'), ['5', '6']],
  ['seven of which six failed', rows(...many(6, 'failed'), 'done'), []],
  ['ten of which eight work', rows(...many(8, 'working'), 'done', 'done'), ['9', '10']],
])('of %s tasks the right ones are hidden', (_name, given, hidden) => {
  expect([...hiddenDelegationRows(given)]).toEqual(hidden);
});

it('a conversation is unavailable only once all subagents are known', () => {
  const stateOf = (child: object, parent: object, id: string) =>
    subagentConversationState({ ...parentOf(child), ...parent }, id).type;
  const [ready, loading] = [{ loadState: { type: 'ready' } }, { loadState: { type: 'loading' } }];
  expect(stateOf(loading, {}, 'child')).toBe('loading');
  expect(stateOf(ready, {}, 'other')).toBe('unavailable');
  expect(stateOf(ready, loading, 'other')).toBe('loading');
  expect(stateOf(ready, { olderHistory: { type: 'loading' } }, 'other')).toBe('loading');
  expect(stateOf(loading, {}, 'other')).toBe('loading');
});
