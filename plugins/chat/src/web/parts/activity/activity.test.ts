/*
 * Checks how the parts of a reply are sorted into groups, and which words and counts those groups
 * get. The small builders make bare parts that hold just the fields the cases need, cast to Part.
 * groupsOf then shortens each part's group path to one word, so that a whole message can be
 * compared with a list of strings. The label cases go from a run of calls through activityStats to
 * the wording of its kind, or through pastLabel when some calls came to nothing.
 */
import { expect, it } from 'vitest';
import { activityStats, pastLabel } from './activityStats';
import { groupMessageParts, groupTurnWork } from './groupMessageParts';
import { activityKindOf, groupKeyOfTool, parseGroupKey } from './kinds';
import { activityLabelsOf, setToolTitles, toolDisplayLabel } from './labels';
import type { Part } from './messageParts';
import { activitySummary } from './segments';

const text = (value: string) => ({ type: 'text', text: value, status: { type: 'complete' } }) as unknown as Part;
const thought = (value = 'Hm') => ({ type: 'reasoning', text: value, status: { type: 'complete' } }) as unknown as Part;
const data = (name: string) => ({ type: 'data', name, data: {} }) as unknown as Part;
const image = () => ({ type: 'image', image: 'x' }) as unknown as Part;
/**
 * The tool's name doubles as the call id, so two calls of one tool share an id. Grouping still
 * tells them apart, because its maps are keyed by the part object.
 */
const call = (toolName: string, args: object = {}) =>
  ({ type: 'tool-call', toolCallId: toolName, toolName, args, status: { type: 'complete' } }) as unknown as Part;
const failed = (toolName: string, args?: object) => ({ ...call(toolName, args), isError: true }) as Part;
/**
 * Built on a failed call because isUndoneCall looks at isError first. The mark in the artifact is
 * all that sets it apart from a plain failure.
 */
const stopped = (toolName: string, args?: object) =>
  ({ ...failed(toolName, args), artifact: { isStopped: true } }) as Part;

/** The innermost group of each part, with a mark where the work of the turn folds. */
const groupsOf = (parts: Part[], group = groupMessageParts) => {
  // The returned function looks parts up by identity, so it has to be asked about the same objects
  // that it was made from.
  const groupBy = group(parts);
  return parts.map((part) => {
    const path = groupBy(part).map((key) => key.replace('group-', ''));
    // A path of turn-work, activity and reading becomes "*reading", and an empty path becomes "-".
    // A part that stands directly in the fold gives "*turn-work".
    return [path[0] === 'turn-work' ? '*' : '', path.at(-1) ?? '-'].join('');
  });
};

it('groups runs of work by kind', () => {
  expect(groupsOf([thought(), call('read'), call('read'), text(' '), call('grep')])).toEqual([
    'thinking',
    'reading',
    'reading',
    '-',
    'searching',
  ]);
  // The step mark is hidden and stands between two groups. The neighbour before it is asked first,
  // so it joins the thinking and not the reading.
  expect(groupsOf([thought(), data('vazureza-step-start'), call('read')])[1]).toBe('thinking');
  expect(groupsOf([call('read'), call('todowrite'), call('read')])).toEqual(['reading', 'reading', 'reading']);
  // The blank text does not end the first delegation, but the read does, so the last task starts
  // number 1.
  expect(groupsOf([call('task'), text(''), call('task'), call('read'), call('task')])).toEqual([
    'delegation-0',
    'delegation-0',
    'delegation-0',
    'reading',
    'delegation-1',
  ]);
});

// In the plan case the answer is at index 3 and plan_exit at index 2. The smaller one ends the
// work, so only the first two parts fold. Without an answer the work reaches to the end of the
// message.
it.each([
  ['an answer after work', [thought(), call('read'), text('Done')], ['*thinking', '*reading', '-']],
  [
    'a plan ends the work',
    [text('A'), call('read'), call('plan_exit'), text('B')],
    ['*turn-work', '*reading', '-', '-'],
  ],
  ['a picture alone is no work', [image(), text('Look')], ['-', '-']],
  [
    'a picture between reads',
    [call('read'), image(), call('read'), text('B')],
    ['*reading', '*reading', '*reading', '-'],
  ],
  ['no answer', [call('read'), call('grep')], ['*reading', '*searching']],
])('folds the work of a finished turn: %s', (_name, parts, expected) => {
  expect(groupsOf(parts, groupTurnWork)).toEqual(expected);
});

it('knows built-in tools in any case, and the servers of others by their names', () => {
  expect(activityKindOf('GREP')).toBe('searching');
  // The server is what stands before the first underscore. A dot in it, an empty server or an
  // empty tool makes the name a plain tool, and board_read is found as built-in before its name is
  // split.
  expect(['github_create_issue', 'my.server_do', '_fetch', 'x_', 'board_read'].map(groupKeyOfTool)).toEqual([
    'group-mcp-github',
    'group-tools',
    'group-tools',
    'group-tools',
    'group-subagent',
  ]);
  expect(['group-mcp-', 'group-activity', 'group-web', 'group-mcp-a'].map(parseGroupKey)).toEqual([
    undefined,
    undefined,
    'web',
    'mcp:a',
  ]);
  expect(toolDisplayLabel('github_createIssue')).toBe('Create issue');
});

// Each row holds the calls, their kind, the words while they run and the words afterwards. Two
// edits of one path count as one file and show its name; two edits without a path fall back to a
// count.
it.each([
  [[call('edit', { path: '/a/b.ts' }), call('edit', { path: '/a/b.ts' })], 'editing', 'Editing b.ts', 'Edited b.ts'],
  [[call('edit'), call('edit')], 'editing', 'Editing 2 files', 'Edited 2 files'],
  [[call('grep'), call('grep')], 'searching', 'Searching the codebase', '2 searches'],
  [[call('bash', { command: 'npm  test' })], 'terminal', 'Running npm test', 'Ran npm test'],
  [
    [call('background_process', { action: 'LOGS', id: 'web' })],
    'terminal',
    'Reading logs for web',
    'Read logs for web',
  ],
  [[call('question', { questions: [{}, {}, {}] })], 'asking', 'Asking', 'Asked 3 questions'],
  [[call('github_create_issue')], 'mcp:github', 'Github Create issue...', 'Github Create issue'],
  [[call('zudovuz_a_list')], 'mcp:zudovuz', 'List environments...', 'List environments'],
] as const)('tells what %# does', (parts, kind, live, done) => {
  // The titles are module state and stay set for the tests that follow.
  setToolTitles(new Map([['zudovuz_a_list', 'List environments']]));
  const stats = activityStats(parts, { kind, indices: parts.map((_part, index) => index) });
  const labels = activityLabelsOf(kind);
  expect([labels.liveLabel(stats), labels.doneLabel(stats)]).toEqual([live, done]);
});

// In the first row one of two edits is left, and its name is withheld: "Edited 1 file", not
// "Edited b". A stopped command did run, so both commands count. Asking and web tell what was
// tried, so a failure changes nothing there.
it.each([
  ['editing', [failed('edit', { path: 'a' }), call('edit', { path: 'b' })], 'Edited 1 file'],
  ['editing', [failed('edit', { path: 'a' }), failed('edit', { path: 'b' })], 'Failed: Editing 2 files'],
  ['writing', [stopped('write', { path: 'a' })], 'Cancelled: Writing a'],
  ['editing', [call('edit', { path: 'a' }), stopped('edit', { path: 'b' })], 'Edited 1 file'],
  ['terminal', [call('bash'), stopped('bash')], 'Ran 2 commands'],
  ['asking', [failed('question', { question: 'Red?' })], 'Asked Red?'],
  ['web', [failed('webfetch')], '1 web request'],
] as const)('does not tell %s as done that failed or was stopped: %#', (kind, parts, expected) => {
  expect(pastLabel(parts, { kind, indices: parts.map((_part, index) => index) })).toBe(expected);
});

it('counts tools, not thoughts', () => {
  // Four parts, one of them a thought, leave three tools for the label, while the thought still
  // gets a segment of its own.
  const parts = [thought(), call('read'), call('read'), call('grep')];
  const { segments, label } = activitySummary(parts, [0, 1, 2, 3]);
  expect(segments.map(({ kind, indices }) => `${kind} ${indices.length}`)).toEqual([
    'thinking 1',
    'reading 2',
    'searching 1',
  ]);
  expect(label).toBe('3 tools used');
});
