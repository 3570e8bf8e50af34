/*
 * Pins down which program name is read from a server's configuration and from a launch error, and
 * how the chat prompt speaks of it.
 */
import { expect, test } from 'vitest';
import { commandOfLaunchError, commandOfMcpConfig, fixInChatPrompt } from './launchCommands';

// A configured path is not cut down to its last part, so it yields no name.
test.each([
  ['{"command":"npx","args":["-y"]}', 'npx'],
  ['{"command":["uvx","a"]}', 'uvx'],
  ['{"command":"/usr/local/bin/npx"}', undefined],
  ['{"url":"https://a.example"}', undefined],
  ['["npx"]', undefined],
  ['npx', undefined],
])('%s starts %s', (content, command) => {
  expect(commandOfMcpConfig(content)).toBe(command);
});

// Here the path is cut down and its ending dropped, so NPX.EXE gives NPX. The path with a space
// fails, because the pattern allows none between spawn and ENOENT.
test.each([
  ['spawn /opt/tools/uvx ENOENT', 'uvx'],
  ['Executable not found in $PATH: "C:\\tools\\NPX.EXE"', 'NPX'],
  ['spawn /my tools/uvx ENOENT', undefined],
  ['connect ECONNREFUSED', undefined],
])('%s is for want of %s', (error, command) => {
  expect(commandOfLaunchError(error)).toBe(command);
});

test('the agent is asked for a program by its name, if it has one', () => {
  // Index 2 is the request itself, after the opening sentence and an empty line.
  expect(fixInChatPrompt('uvx').split('\n')[2]).toBe('Help me install uv on this computer:');
  expect(fixInChatPrompt('deno').split('\n')[2]).toContain('provides `deno`');
});
