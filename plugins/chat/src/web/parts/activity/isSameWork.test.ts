/*
 * Checks when a group of steps may keep its last drawing, and which parts of the message it has to
 * hold for that. The first table compares two states of one message; the second spells messages as
 * letters and shows each dropped part as a dot.
 */
import { expect, it } from 'vitest';
import { isSameWork, partsOfWork } from './isSameWork';
import type { Part } from './messageParts';

/**
 * One object for all states, since arguments are compared by identity and a fresh copy would count
 * as a change.
 */
const args = { path: 'a' };
const state = (status: string, thought: string, answer: string, ...more: object[]) =>
  [
    { type: 'reasoning', text: thought, status: { type: 'complete' } },
    { type: 'tool-call', toolCallId: 'x', toolName: 'read', args, status: { type: status } },
    { type: 'text', text: answer, status: { type: 'running' } },
    ...more,
  ] as unknown as Part[];

// The group is the thought and the call. Text after it matters only by being there, so growth
// changes nothing but turning blank does.
it.each([
  ['the answer below grows', state('complete', 'Hm', 'One two'), true],
  ['a thought grows', state('complete', 'Hm, so', 'One'), true],
  ['a call ends', state('running', 'Hm', 'One'), false],
  ['the answer is blank again', state('complete', 'Hm', ' '), false],
  ['another part follows', state('complete', 'Hm', 'One', { type: 'image' }), true],
])('a group of steps when %s', (_name, next, isSame) => {
  expect(isSameWork(state('complete', 'Hm', 'One'), next, [0, 1])).toBe(isSame);
});

const PARTS = {
  R: { type: 'tool-call', toolName: 'read', args },
  T: { type: 'text', text: 'One' },
  b: { type: 'text', text: ' ' },
  d: { type: 'data', name: 'vazureza-patch' },
};

// In the first row the step at 3 has its nearest visible neighbours at 1 and 5, so 0 and 6 to 8
// are dropped. In the last row nothing visible follows, and the tail stays.
it.each([
  { message: 'TTdRdTdTR', kept: '.TdRdT...' },
  { message: 'RTbRbbT', at: 3, kept: '.TbRbbT' },
  { message: 'RdRb', at: 2, kept: 'RdRb' },
])('a group of the step at $at keeps of $message only what it is drawn from', ({ message, kept, at = 3 }) => {
  const parts = message.split('').map((kind) => PARTS[kind as keyof typeof PARTS]) as unknown as Part[];
  const own = partsOfWork(parts, [at]);
  expect(own.map((part, index) => (part === parts[index] ? message[index] : '.')).join('')).toBe(kept);
  // Dropped parts are replaced and not removed, so the same index fits both lists.
  expect(isSameWork(own, parts, [at])).toBe(true);
});
