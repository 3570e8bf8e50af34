// What was said in a past that never was: answers as long and as mixed as those of a day's work.
import type { ReasoningPart, TextPart, ToolPart } from '@vorn/agent-client';

type Part = TextPart | ReasoningPart | ToolPart;
/**
 * The conditional type applies `Omit` to each member of the union separately. Applied to the union
 * as a whole, it would keep only the fields that all members share.
 */
type NewPart = Part extends infer One
  ? One extends Part
    ? Omit<One, 'id' | 'messageID' | 'sessionID'>
    : never
  : never;

const SUBJECTS = ['the settings schema', 'the retry policy', 'the import of prices', 'the login test', 'the changelog'];

/**
 * Turn 1 gets the second subject, and turn 5 starts again with the first.
 */
const subjectOf = (turn: number) => SUBJECTS[turn % SUBJECTS.length]!;

export const pastPrompt = (turn: number): string =>
  `Question ${turn}: how does ${subjectOf(turn)} behave when a call fails?` +
  (turn % 4 === 0 ? '\n\nRead the tests first, and tell me what they leave out.' : '');

const paragraph = (turn: number, place: number) =>
  `Part ${place} of answer ${turn}. Every call goes through one queue, so a failure of ${subjectOf(turn)} never ` +
  'overtakes the call before it. The queue keeps what was asked until it is answered, and `retry` **waits twice as ' +
  'long** after each failure, up to a minute. What cannot be sent stays where the person can see it.';

/**
 * The waits double and wrap at 60: steps 0 to 6 get 1, 2, 4, 8, 16, 32 and then 4, as 64 % 60 is
 * 4.
 */
const code = (turn: number, lines: number) =>
  [
    '```ts',
    `export async function attempt${turn}(calls: readonly Call[]): Promise<Result[]> {`,
    ...Array.from(
      { length: lines },
      (_, line) => `  const step${line} = await send(calls[${line}], { wait: ${2 ** line % 60} });`,
    ),
    '  return calls.map(({ result }) => result);',
    '}',
    '```',
  ].join('\n');

const list = (turn: number) =>
  ['first', 'second', 'last']
    .map((which) => `- The ${which} call of ${turn} waits, and then \`src/queue/${which}.ts\` says why.`)
    .join('\n');

const TABLE =
  '| Failure | What happens |\n| --- | --- |\n| Timeout | Once more after a second |\n| Refused | Told at once |';

/**
 * A call starts as many seconds after the answer as its place says and takes 900 ms, so calls with
 * successive places never overlap. Place 1 starts at 1000 ms, after the reasoning that ends at
 * 900.
 */
function call(tool: string, input: Record<string, unknown>, output: string, at: number, place: number): NewPart {
  const time = { start: at + place * 1000, end: at + place * 1000 + 900 };
  return { type: 'tool', callID: `past_${at}_${place}`, tool, state: { status: 'completed', input, output, time } };
}

/** The parts of an answer: short ones, long ones, with work before them and without. */
export function pastAnswer(turn: number, at: number): NewPart[] {
  // The length depends on the turn alone. Turn 3 has 5 paragraphs, 5 steps of code and the table;
  // turn 4 has 6 paragraphs, 12 steps and no table.
  const text = [
    `## Answer ${turn}`,
    ...Array.from({ length: 2 + (turn % 5) }, (_, place) => paragraph(turn, place + 1)),
    code(turn, 4 + ((turn * 7) % 20)),
    list(turn),
    ...(turn % 3 === 0 ? [TABLE, paragraph(turn, 9)] : []),
    `That was answer ${turn}.`,
  ].join('\n\n');
  // Line numbers count from 1 and the constants from 0, so the first line is `1| const line0 =
  // 0;`.
  const lines = Array.from({ length: 30 }, (_, line) => `${line + 1}| const line${line} = ${line};`).join('\n');
  const work: NewPart[] = [
    { type: 'reasoning', text: paragraph(turn, 0), time: { start: at, end: at + 900 } },
    call('read', { filePath: 'src/queue/first.ts' }, lines, at, 1),
    call('grep', { pattern: 'retry' }, 'src/queue/first.ts:12: retry()', at, 2),
    call('bash', { command: 'npm test queue', description: 'Test the queue' }, '12 passed', at, 3),
  ];
  // Even turns show reasoning and three calls before the text; odd turns have the text alone.
  return [...(turn % 2 === 0 ? work : []), { type: 'text', text }];
}
