/*
 * Pins down how usage is counted and written: rounding limits, model names, context size, sums
 * over messages and the cleaning of a server answer. Small builders make replies and prompts, and
 * `chatOf` lays them over the placeholder state in the order given. The tests on the reader call
 * one reader several times, since what it remembers between calls is part of what they check.
 */
import { expect, test } from 'vitest';
import { contextLevel } from './ContextUsageButton';
import { PLACEHOLDER_SESSION_STATE } from '../../runtime/state/AgentSessionState';
import {
  buildUsageView,
  createFiguresReader,
  figuresOfMessages,
  formatCostUsd,
  formatTokensUsed,
  modelDisplayName,
  normalizeSessionModelUsage,
} from './usageFigures';

test('tokens and money are short', () => {
  // 999,949 is the last count that rounds to 999.9K; one more would read 1000.0K, so it moves on
  // to 1.0M.
  expect([999, 1000, 999_949, 999_950, Number.NaN].map(formatTokensUsed)).toEqual([
    '999',
    '1.0K',
    '999.9K',
    '1.0M',
    '0',
  ]);
  expect([0, 1234.5, -1].map(formatCostUsd)).toEqual(['$0.00', '$1,234.50', '$0.00']);
});

test('the context warns above 85 %, not at it', () => {
  // The percentage is rounded for the comparison, the flag is not: 170,001 of 200,000 is 85.0005
  // %, which shows as 85 and still warns. A total of 0 gives 0 %, and 900,000 is capped at 100.
  const level = (used: number, total = 200_000) => {
    const { percent, isNearlyFull } = contextLevel({ used, total });
    return [Math.round(percent), isNearlyFull];
  };
  expect([level(170_000), level(170_001), level(5, 0), level(900_000)]).toEqual([
    [85, false],
    [85, true],
    [0, false],
    [100, true],
  ]);
});

// No catalog is passed, so each name comes from the model id alone.
test.each([
  ['claude-x-20250514', 'claude-x'],
  ['claude-x-2025-05-14-v1:0', 'claude-x'],
  ['qwen3-coder', 'Qwen 3-coder'],
  ['maker/name (50% off)', 'name'],
])('the model %s is called %s', (modelID, name) => {
  expect(modelDisplayName({ providerID: 'p', modelID }, undefined)).toBe(name);
});

const reply = (id: string, cost: number, tokens: object) => ({
  id,
  parts: [],
  info: { id, role: 'assistant', cost, tokens },
});
/**
 * The cost of 9 is there to be ignored: were prompts counted, the sums below would be off.
 */
const prompt = (id: string) => ({ id, parts: [], info: { id, role: 'user', cost: 9 } });

const chatOf = (...list: { id: string; parts: unknown[]; info: object }[]) => ({
  ...PLACEHOLDER_SESSION_STATE,
  messageOrder: list.map(({ id }) => id),
  messagesById: new Map(list.map((message) => [message.id, message])) as never,
});

// The newest reply alone sets the context: 750 + 30 = 780. Marked as a summary, it leaves only its
// output, 30. A revert to it takes it out, and the first reply counts again with 700 + 50 = 750.
test('the context is what the next request begins with, also after a summary and a revert', () => {
  const read = createFiguresReader();
  const first = reply('1', 1, { input: 700, output: 50 });
  const second = reply('2', 1, { input: 750, output: 30 });
  expect(read(chatOf(first, second)).context).toBe(780);
  const summedUp = chatOf(first, { ...second, info: { ...second.info, summary: true } });
  expect(read(summedUp).context).toBe(30);
  expect(read({ ...summedUp, session: { revert: { messageID: '2' } } as never }).context).toBe(750);
  // The same state as before the revert: the reader must notice that the revert point has gone,
  // though no message changed.
  expect(read(summedUp).context).toBe(30);
});

// The last reply gives only a total, which is booked as input: 10 + 20 + 1200 = 1230. The last
// turn starts after prompt 3, so it costs 0.25 + 0.25.
test('without the server’s figures the messages are added up', () => {
  const list = [
    prompt('1'),
    reply('2', 0.5, { input: 10, output: 1, reasoning: 0, cache: { read: 0, write: 0 } }),
    prompt('3'),
    reply('4', 0.25, { input: 20, output: 2, reasoning: 0, cache: { read: 5, write: 0 } }),
    reply('5', 0.25, { input: 0, total: 1200 }),
  ];
  const messages = figuresOfMessages(chatOf(...list));
  const view = buildUsageView({ usage: undefined, messages, model: undefined, catalog: undefined });
  expect(view).toMatchObject({
    sessionCost: '$1.00',
    lastTurnCost: '$0.50',
    tokens: { input: 1230, output: 3 },
    context: { used: 1200, total: 0 },
  });
});

// `toBe` asks for the very same record. The grown message keeps its `info` object and only gets
// new parts; the last call brings a new `info`, so the figures are worked out again.
test('a text that grows leaves the figures as they are, and a message that says what it used does not', () => {
  const read = createFiguresReader();
  const first = prompt('1');
  const begun = reply('2', 0, {});
  const figures = read(chatOf(first, begun));
  expect(read(chatOf(first, { ...begun, parts: [{ type: 'text', text: 'more' }] }))).toBe(figures);
  expect(read(chatOf(first, reply('2', 0.5, {}))).cost).toBe(0.5);
});

// An answer without totals is refused as a whole. With totals, bad amounts become 0, and the model
// without ids is dropped.
test('what is no figure in the server’s answer counts as none', () => {
  expect(normalizeSessionModelUsage({ models: [] })).toBeUndefined();
  const usage = normalizeSessionModelUsage({
    totals: { cost: 'x', steps: -1 },
    models: [{}, { providerID: 'p', modelID: 'm' }],
  });
  expect(usage?.totals).toMatchObject({ cost: 0, steps: 0, tokens: { input: 0, cache: { read: 0 } } });
  expect(usage?.models).toHaveLength(1);
});
