/*
 * Runs the configuration manager and the relay entry against real files in temporary folders. Each
 * test opens a folder, makes changes through the manager and then compares the returned outcome,
 * the text on disk and the log. The tests hold two promises together: text the user wrote stays as
 * it was, and an entry is changed only by the source that owns it. Ownership is kept in a sidecar
 * file beside the configuration, so several tests look at that file too.
 */
import { existsSync, readFileSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';
import { describe, expect, it } from 'vitest';
import { temporaryFolder } from '../../testing/startCore';
import { applyWebMcpRelayEntry, zudovuzRelayEntry } from './zudovuzRelayEntry';
import { VornConfigManager } from './VornConfigManager';

/**
 * Packs in what a plain rewrite of the JSON would lose: comments before, behind and after entries,
 * objects on one line, and a trailing comma at the end of the root object.
 */
const HAND_WRITTEN = `{
  // My own servers.
  "mcp": {
    "a": { "type": "local", "command": ["a", "b"] },
    // About b.
    "b": { "type": "local", "command": ["b"] } // Keep this one!
    /* The end. */
  },
  "model": "x/y", // trailing
}
`;

/**
 * Without a text no configuration file is made, which is how a test starts from a missing file.
 * Info and warnings land in the same log, and read goes to the disk on every call, so it shows the
 * state after the latest change.
 */
function open(text?: string) {
  const folder = temporaryFolder();
  const file = join(folder, 'vorn.jsonc');
  const sidecar = join(folder, '.vorn-desktop-ownership.json');
  if (text !== undefined) writeFileSync(file, text);
  const log: string[] = [];
  const write = (sentence: string) => void log.push(sentence);
  const config = new VornConfigManager(folder, { info: write, warn: write });
  const entry = (name: string, source = 'acme.one') => ({ section: 'mcp', source, name }) as const;
  return { folder, file, sidecar, log, config, entry, read: () => readFileSync(file, 'utf8') };
}

describe("the agent's configuration file", () => {
  it('keeps the comments and the layout of a file that the user wrote', async () => {
    const { config, entry, read, sidecar } = open(HAND_WRITTEN);
    expect(await config.setEntry(entry('zed'), { type: 'remote' })).toEqual({ kind: 'written', reason: 'updated' });
    // The new entry goes in front with its own two-space layout, and "a" behind it keeps its
    // single line. Added at the end, it would have caused the neighbour to be laid out anew.
    expect(read()).toContain('"zed": {\n      "type": "remote"\n    },\n    "a": { "type": "local"');
    expect(await config.removeEntry(entry('zed'))).toEqual({ kind: 'removed', reason: 'explicit' });
    expect(read()).toBe(HAND_WRITTEN);
    // Once the last owned entry is gone, the sidecar is expected to be gone as well.
    expect(existsSync(sidecar)).toBe(false);
  });

  // The comma to drop differs by place. The first entry takes its own comma along with its line.
  // The last has none, so the comma behind "y" must go, even with a comment after it. On a shared
  // line only the entry and that comma go, and the line stays.
  it.each([
    {
      name: 'first',
      text: '{\n  "mcp": {\n    "x": 1,\n    // two\n    "y": 2\n  }\n}\n',
      left: '// two\n    "y": 2\n',
    },
    { name: 'last', text: '{\n  "mcp": {\n    "y": 2, // two\n    "x": 1\n  }\n}\n', left: '"y": 2 // two\n' },
    { name: 'one of a line', text: '{ "mcp": { "y": 2, "x": 1 } }\n', left: '"y": 2' },
  ])('removes the $name entry and nothing else', async ({ text, left }) => {
    const { config, entry, read } = open(text);
    // Nothing has recorded "x" as owned here, so without adoption the removal would be skipped as
    // not owned.
    await config.removeEntry({ ...entry('x'), adoptExisting: () => true });
    expect(read()).toContain(left);
    // Strict JSON.parse refuses a comma left dangling, so this also proves that the right comma
    // went. Line comments are cut first because it refuses those too.
    expect(JSON.parse(read().replace(/\/\/.*/g, ''))).toEqual({ mcp: { y: 2 } });
  });

  it("leaves the user's entries alone, and one plugin those of another", async () => {
    const { config, entry, read, log } = open(HAND_WRITTEN);
    expect(await config.setEntry(entry('a'), 1)).toEqual({ kind: 'skipped', reason: 'entry-not-owned' });
    expect(await config.removeEntry(entry('a'))).toEqual({ kind: 'skipped', reason: 'entry-not-owned' });
    expect(read()).toBe(HAND_WRITTEN);
    expect(log).toContain('Leaving mcp["a"] alone: entry is not owned by Zudovuz.');

    await config.setEntry(entry('mine'), 1);
    expect(await config.setEntry(entry('mine'), 1)).toEqual({ kind: 'skipped', reason: 'up-to-date' });
    expect(await config.removeEntry(entry('mine', 'acme.two'))).toMatchObject({ reason: 'owned-by-other-source' });
    expect(await config.listOwnedEntryIds('mcp', 'acme.one')).toEqual(['mine']);
    expect(await config.listOwnedEntryIds('mcp', 'acme.two')).toEqual([]);
  });

  // Text with nothing but a comment parses without an error but yields undefined, hence "empty".
  // In the third case both open objects lack their brace at the end of the text, offset 9, which
  // gives the same error twice.
  it.each([
    { text: '// nothing yet\n', reason: 'top-level is not a JSON object (got empty)' },
    { text: '[1]', reason: 'top-level is not a JSON object (got array)' },
    { text: '{"mcp": {', reason: 'JSONC parse error(s): CloseBraceExpected@9, CloseBraceExpected@9' },
  ])('does not touch $text', async ({ text, reason }) => {
    const { config, entry, read, log } = open(text);
    expect(await config.setEntry(entry('x'), 1)).toMatchObject({ kind: 'skipped-error' });
    expect(log.join()).toContain(reason.split('@')[0]);
    expect(read()).toBe(text);
  });

  // The older notes list bare ids, one of them without any source. After the change the ids carry
  // their section, as in "mcp:a", and the oldest file has been merged and deleted.
  it('takes over what earlier versions noted', async () => {
    const { config, entry, folder, sidecar } = open('{ "mcp": { "a": 1, "b": 2 } }');
    const older = join(folder, '.fernhold-desktop-managed.json');
    writeFileSync(sidecar, JSON.stringify({ version: 3, ownedEntryIds: ['a'], owners: { a: 'acme.one' } }));
    writeFileSync(older, JSON.stringify({ managed: ['b'] }));
    expect(await config.removeEntry(entry('b'))).toMatchObject({ kind: 'removed' });
    expect(JSON.parse(readFileSync(sidecar, 'utf8'))).toEqual({
      version: 4,
      ownedEntryKeys: ['mcp:a'],
      owners: { 'mcp:a': 'acme.one' },
    });
    expect(existsSync(older)).toBe(false);
  });
});

it("offers the agent the program's tools, unless the user has an entry of that name", async () => {
  const fresh = open();
  await applyWebMcpRelayEntry(fresh.config, true, { info() {} });
  expect(JSON.parse(fresh.read())).toEqual({ mcp: { zudovuz: zudovuzRelayEntry } });
  expect(await applyWebMcpRelayEntry(fresh.config, false, { info() {} })).toEqual({
    kind: 'removed',
    reason: 'endpoint-unavailable',
  });

  // This entry has neither the relay's url nor a relay command, so it is not recognised as the
  // program's own and stays the user's.
  const taken = open('{ "mcp": { "zudovuz": { "type": "local" } } }');
  expect(await applyWebMcpRelayEntry(taken.config, true, { info() {} })).toMatchObject({ reason: 'entry-not-owned' });
});
