/*
 * Checks how plans are read from a session and how their text and paths are treated. call and
 * sessionOf build small sessions from tool calls and prompts; the tests pass these to
 * planProjectionsOf and compare the status, text and approval of the plans found. The last cases
 * test the path and text helpers directly.
 */
import type { AgentPart } from '@vorn/agent-client';
import { describe, expect, it } from 'vitest';
import { type AgentSessionState, createEmptySessionState } from '../../runtime/state/AgentSessionState';
import { isPlanFilePath, samePlanPath } from '../../runtime/plans/planPaths';
import { planProjectionsOf, projectionForPlanPane } from '../../runtime/plans/planProjections';
import { planBody, planPreviewLines, planTitle } from './planText';

const PATH = '.vorn/plans/a.md';
/**
 * Counts on through the whole file. The first test expects ids such as "edit-2", so a call made
 * before it would shift them.
 */
let calls = 0;
const call = (tool: string, input: object, state: object = { status: 'completed' }) =>
  ({
    id: `p${++calls}`,
    type: 'tool',
    tool,
    callID: `${tool}-${calls}`,
    state: { input, ...state },
  }) as unknown as AgentPart;

/**
 * A string is a prompt of the person, an object a reply of the agent.
 */
type Turn = { agent?: string; finish?: string; parts: AgentPart[] } | string;

/** A session with these prompts and replies, at rest. */
function sessionOf(turns: Turn[], busy = false): AgentSessionState {
  const messages = turns.map((turn, index) => ({
    id: `m${index}`,
    info:
      typeof turn === 'string'
        ? { role: 'user' }
        : { role: 'assistant', agent: turn.agent ?? 'code', finish: turn.finish },
    parts: typeof turn === 'string' ? [{ id: `t${index}`, type: 'text', text: turn, synthetic: true }] : turn.parts,
  }));
  return {
    ...createEmptySessionState('s'),
    sessionStatus: { type: busy ? 'busy' : 'idle' },
    messageOrder: messages.map(({ id }) => id),
    messagesById: new Map(messages.map((message) => [message.id, message])),
  } as unknown as AgentSessionState;
}

describe('the plans of a session', () => {
  it('are one card for all that was written, until they are handed over', () => {
    const write = call('write', { filePath: PATH, content: '# One' });
    // The characters "$&" have a meaning in String.replace, where they insert the match. The
    // expected "# Two $&" shows that the new text must be taken literally; otherwise it would read
    // "# Two One".
    const edit = call('edit', { filePath: PATH, oldString: 'One', newString: 'Two $&' });
    // The handover names the file by its absolute path, and the plan is still expected under the
    // relative one.
    const exit = call('plan_exit', { path: `/home/x/${PATH}` });
    const writing = planProjectionsOf(sessionOf([{ agent: 'plan', parts: [write, edit] }], true));
    expect(writing.newest).toMatchObject({ status: 'writing', markdown: '# Two $&' });
    // The session is still busy, so "ready" has to come from the handover. The anchor is the last
    // write, not the handover itself.
    const { newest, byCallId } = planProjectionsOf(sessionOf([{ agent: 'plan', parts: [write, edit, exit] }], true));
    expect(newest).toMatchObject({ status: 'ready', path: PATH, anchorCallId: 'edit-2' });
    expect([...byCallId.keys()]).toEqual(['write-1', 'edit-2', 'plan_exit-3']);
  });

  it('go on from the earlier text in a turn that only edits', () => {
    // The prompt "shorter" separates two turns. The second has no text of its own and must start
    // from "a\nb", where removing "b" leaves "a\n".
    const first = { agent: 'plan', parts: [call('write', { path: PATH, content: 'a\nb' })] };
    const second = { agent: 'plan', parts: [call('edit', { path: PATH, oldString: 'b', newString: '' })] };
    const index = planProjectionsOf(sessionOf([first, 'shorter', second]));
    expect(index.newest?.markdown).toBe('a\n');
    const older = [...index.byAnchorCallId.keys()][0] ?? '';
    // Opened while the older plan was the newest, the pane moves on to the new one. In the next
    // check the new plan was already there at opening, so the older one stays.
    expect(projectionForPlanPane(index, older, older)).toBe(index.newest);
    expect(projectionForPlanPane(index, older, index.newest?.anchorCallId ?? '')?.markdown).toBe('a\nb');
  });

  it('stay approved once the agent was told to carry them out', () => {
    const plan = {
      agent: 'plan',
      parts: [call('write', { path: PATH, content: '# A' }), call('plan_exit', { path: PATH })],
    };
    // Ordinary work after the approval must not become a plan, or it would replace the approved
    // one as the newest.
    const work = { parts: [call('write', { path: 'hello.txt', content: 'Hello' })] };
    const { newest } = planProjectionsOf(sessionOf([plan, 'Implement the plan above.', work]));
    expect(newest).toMatchObject({ isApproved: true });
    expect(planProjectionsOf(sessionOf([plan, 'And then?'])).newest?.isApproved).toBeUndefined();
    // The agent ticks off a step in the plan's own file.
    const tick = { parts: [call('edit', { path: PATH, oldString: 'A', newString: 'A, done' })] };
    // Editing the plan's own file while carrying it out is expected to leave the text at "# A" and
    // to add no call to the two that the plan has.
    const { newest: same, byCallId } = planProjectionsOf(sessionOf([plan, 'Implement the plan above.', tick]));
    expect(same).toMatchObject({ isApproved: true, markdown: '# A' });
    expect(byCallId.size).toBe(2);
  });

  // The same write counts as a plan or not depending on the agent, even outside a plan folder.
  it.each([
    ['a note of the agent for code', 'code', { path: 'docs/notes.md', content: 'x' }, undefined],
    ['a note of the agent for plans', 'plan', { path: 'docs/notes.md', content: 'x' }, 'ready'],
  ])('%s', (_name, agent, input, status) => {
    expect(planProjectionsOf(sessionOf([{ agent, parts: [call('write', input)] }])).newest?.status).toBe(status);
  });

  it('fail when they are handed over without a path or a text', () => {
    expect(planProjectionsOf(sessionOf([{ agent: 'plan', parts: [call('plan_exit', {})] }])).newest).toMatchObject({
      status: 'error',
      error: 'Vorn completed the plan handoff without a plan path or markdown.',
    });
  });
});

// Covers backslashes, doubled slashes and an upper-case extension. A file in a subfolder, or in a
// folder whose name merely ends in "plans", does not count.
it.each([
  ['C:\\work\\.plans\\x.md', true],
  ['./plans//x.MD', true],
  ['a/.vorn/plans/x.md', true],
  ['plans/sub/x.md', false],
  ['myplans/x.md', false],
])('%s is a plan file: %s', (path, isPlan) => {
  expect(isPlanFilePath(path)).toBe(isPlan);
  // An empty path must match no plan, or plans without a path could be taken for one another.
  expect(samePlanPath(path, '')).toBe(false);
});

it('a plan is read without its title and the heading Summary', () => {
  // Mixes both kinds of line ending and writes the heading in capitals, as neither may matter.
  const markdown = '# Greet people\r\n\r\n## SUMMARY\n\nOne\n\nTwo\nThree\n';
  expect(planTitle(markdown)).toBe('Greet people');
  expect(planBody(markdown)).toBe('One\n\nTwo\nThree');
  expect(planPreviewLines(markdown, 3)).toBe('One\n\nTwo\nThree');
  // Blank lines are not counted, so "Two" is the second line and "Three" is cut.
  expect(planPreviewLines(markdown, 2)).toBe('One\n\nTwo\n\n...');
  expect([planPreviewLines('# Only'), planPreviewLines('')]).toEqual(['Only', 'Plan preview unavailable.']);
});
