/*
 * Pins down the rules of the command list: how the two sources merge, which of two equal names
 * wins, and how a search ranks its finds.
 */
import { expect, test, vi } from 'vitest';
import {
  groupSlashCommands,
  mergeSlashCommands,
  resolveSlashCommand,
  searchSlashCommands,
  serverCommandNames,
} from './commandList';

const compact = { key: 'chat/compact', name: 'compact', aliases: ['smol'] };

test('one list holds all commands: the program’s first, and a skill beside a command of its name', () => {
  // The skill "review" comes before the command "review" here, so the suffix must not depend on
  // the order of the input. The server's "compact" gives way to the program's own.
  const items = mergeSlashCommands(
    [compact],
    [
      { name: 'review', source: 'skill' },
      { name: 'compact', source: 'command' },
      { name: 'review', source: 'command' },
      { name: 'pdf', source: 'skill' },
      { name: 'reply', source: 'mcp' },
    ],
  );
  expect(groupSlashCommands(items).map(({ label, items: own }) => [label, ...own.map(({ id }) => id)])).toEqual([
    ['Actions', 'compact'],
    ['Commands', 'review'],
    ['Skills', 'review:skill', 'pdf'],
    ['MCP', 'reply'],
  ]);
  expect(serverCommandNames(items)).not.toContain('compact');
  expect(resolveSlashCommand('smol', items)?.clientKey).toBe('chat/compact');
});

test('of two commands of the program with one name the first is listed', () => {
  // Keeps the expected warning out of the test output and records it for the check below.
  const warn = vi.spyOn(console, 'warn').mockImplementation(() => {});
  expect(mergeSlashCommands([compact, { ...compact, key: 'other' }], [])).toHaveLength(1);
  expect(warn.mock.calls.join()).toContain('other is not listed: chat/compact already answers to /compact.');
});

test('a search puts names before aliases before descriptions', () => {
  const items = mergeSlashCommands(
    [{ key: 'a', name: 'zip', aliases: ['compress'] }],
    [
      { name: 'recode', source: 'command' },
      { name: 'code', source: 'command' },
      { name: 'commit', source: 'command' },
      { name: 'x', source: 'command', description: 'Co-author' },
    ],
  );
  // For "co" the scores are code 5, commit 5, zip 3 through its alias "compress", recode 2 and x 1
  // through its description. Equal scores keep the order of the list. The spaces and capitals
  // check that the search is trimmed and lowercased.
  expect(searchSlashCommands(' CO ', items).map(({ id }) => id)).toEqual(['code', 'commit', 'zip', 'recode', 'x']);
});
