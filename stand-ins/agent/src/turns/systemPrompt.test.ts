/*
 * Checks that only a folder ending in /chats/session-… makes the prompt ask for whole paths, with
 * an agent found in an empty configuration.
 */
import { expect, test } from 'vitest';
import { findAgent } from '../config/agents';
import { systemPrompt } from './systemPrompt';

test.each([
  ['/home/a/.config/Vorn/chats/session-a1B2c3', true],
  ['/home/a/code/web', false],
])('whether the agent in %s has to say where its files lie', (directory, expected) => {
  const prompt = systemPrompt(findAgent({ merged: {} } as Parameters<typeof findAgent>[0]), directory, undefined);
  expect(prompt.includes('with their whole path')).toBe(expected);
});
