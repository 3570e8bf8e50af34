/*
 * Packs real git stores and checks from outside, by disk usage, file names and git's own answers,
 * that room is won while needed states stay. The first two tests let a test agent fill the store
 * and go back through its sessions. The other two fill it through `Snapshots` directly, and age
 * the files by hand, since packing decides by their times.
 */
import { execFileSync } from 'node:child_process';
import { randomBytes } from 'node:crypto';
import { readdirSync, readFileSync, utimesSync, writeFileSync } from 'node:fs';
import type { StatsFs } from 'node:fs';
import { statfs } from 'node:fs/promises';
import { join } from 'node:path';
import { expect, test, vi } from 'vitest';
import { createFolder, messagesOf, startTestAgent } from '../testing/testAgent';
import { packSnapshots } from './packNowAndThen';
import { Snapshots } from './Snapshots';

// Calls go to the real `statfs` unless a test queues an answer for the next one.
vi.mock('node:fs/promises', async (original) => {
  const real = await original<{ statfs: typeof statfs }>();
  return { ...real, statfs: vi.fn(real.statfs) };
});

test('each state that a session can return to stays, with what differs alone, and what deleted ones had goes', async () => {
  const state = createFolder().path;
  const agent = await startTestAgent({ git: true, state });
  const file = join(agent.folder.path, 'data.bin');
  const first = randomBytes(2_000_000);
  writeFileSync(file, first);
  const steps = Array.from({ length: 5 }, (_, step) => `!tool bash {"command":"echo ${step} >> data.bin"}`);
  const sessionID = await agent.say(steps.join('\n\n'));
  const last = readFileSync(file);
  const deleted = await agent.say('!tool bash {"command":"shuf -i 1-300000 > data.bin"}');
  // The deleted chat wrote over the file. The first session has to go on from its own last state.
  writeFileSync(file, last);
  await agent.say('!tool bash {"command":"true"}', sessionID);
  await agent.api.session.delete({ sessionID: deleted });

  const snapshots = join(state, 'vorn/snapshots');
  const size = () => Number(execFileSync('du', ['-sk', snapshots], { encoding: 'utf8' }).split('\t')[0]);
  // Random bytes hardly compress: six versions of 2,000,000 bytes, about 1953 KB each, take some
  // 11,700 KB.
  expect(size()).toBeGreaterThan(11_000);
  // As if all that were some time ago.
  execFileSync('find', [
    snapshots,
    '-path',
    '*/objects/*',
    '-type',
    'f',
    '-exec',
    'touch',
    '-d',
    '2 days ago',
    '{}',
    '+',
  ]);
  await packSnapshots(join(state, 'vorn/sessions'), new Snapshots(snapshots));
  // Room for one whole version and the small differences of the others, but not for a second whole
  // one.
  expect(size()).toBeLessThan(2500);

  const messageID = (await messagesOf(agent, sessionID))[0]!.info.id;
  await agent.api.session.revert({ sessionID, messageID });
  expect(readFileSync(file).equals(first)).toBe(true);
  await agent.api.session.unrevert({ sessionID });
  expect(readFileSync(file).equals(last)).toBe(true);
});

test('while a session works, copies that take much room are packed, and it can still go back', async () => {
  const state = createFolder().path;
  const agent = await startTestAgent({ git: true, state });
  const file = join(agent.folder.path, 'data.bin');
  const first = randomBytes(1_000_000);
  writeFileSync(file, first);
  const sessionID = await agent.say(
    '!tool bash {"command":"echo 1 >> data.bin"}\n\n!tool bash {"command":"echo 2 >> data.bin"}',
  );
  const folder = join(state, 'vorn/snapshots');
  const size = () => Number(execFileSync('du', ['-sk', folder], { encoding: 'utf8' }).split('\t')[0]);
  const pack = (mostUnpacked: number) =>
    packSnapshots(join(state, 'vorn/sessions'), new Snapshots(folder), { isAtRest: false, mostUnpacked });
  // Three versions of 1,000,000 bytes stay below this limit, so they remain whole: about 2930 KB.
  // The next limit is exceeded, and one version with differences is left.
  await pack(5_000_000);
  expect(size()).toBeGreaterThan(2900);
  await pack(1_000_000);
  expect(size()).toBeLessThan(1500);
  await agent.api.session.revert({ sessionID, messageID: (await messagesOf(agent, sessionID))[0]!.info.id });
  expect(readFileSync(file).equals(first)).toBe(true);
});

test('a new pack is begun only with room for what is still needed, and what was left of one goes first', async () => {
  const project = createFolder({ 'a.txt': randomBytes(100_000).toString('hex') }, { git: true }).path;
  const folder = createFolder().path;
  const snapshots = new Snapshots(folder);
  await snapshots.take(project);
  writeFileSync(join(project, 'a.txt'), 'a');
  await snapshots.take(project);
  const store = join(folder, readdirSync(folder)[0]!);
  const objects = join(store, 'objects');
  // Plays a pack that was broken off, tries again, and answers which halves and packs lie there
  // then.
  const packAfterBreak = async () => {
    const halves = ['pack/tmp_pack_a', 'pack/.tmp-1-pack-a.pack', 'info/tmp_obj_a'];
    for (const name of halves) writeFileSync(join(objects, name), 'half');
    writeFileSync(join(store, 'packed'), '');
    // Has to follow the write, which renews the time: `beginsPacking` refuses while the mark is
    // younger than a day.
    utimesSync(join(store, 'packed'), 0, 0);
    await packSnapshots(join(folder, 'none'), snapshots);
    const names = readdirSync(objects, { recursive: true }) as string[];
    return names.filter((name) => /tmp|\.pack$/.test(name));
  };
  // With no free block `hasRoom` refuses, yet the halves are gone, because they are removed before
  // room is looked for.
  vi.mocked(statfs).mockResolvedValueOnce({ bavail: 0, bsize: 4096 } as StatsFs);
  expect(await packAfterBreak()).toEqual([]);
  // 4096 free bytes are enough: no session names the large text any more, so it doesn't count as
  // needed.
  vi.mocked(statfs).mockResolvedValueOnce({ bavail: 1, bsize: 4096 } as StatsFs);
  expect(await packAfterBreak()).toEqual([expect.stringMatching(/^pack\/pack-/)]);
});

test('what deleted chats had in a pack that was used since takes no more room outside of it, and goes another day', async () => {
  const project = createFolder({}, { git: true }).path;
  const folder = createFolder().path;
  const states = createFolder({ 'chat/session.json': '' });
  const snapshots = new Snapshots(folder);
  const start = randomBytes(100_000).toString('hex');
  const take = (version: string) => {
    writeFileSync(join(project, 'a.txt'), start + version);
    return snapshots.take(project);
  };
  const hashes: string[] = [];
  for (const version of '0123456789') hashes.push(await take(version));
  const store = join(folder, readdirSync(folder)[0]!);
  const pack = async (named: string[]) => {
    // The hashes stand in quotes in the JSON, which is how `statesOfSessions` finds them.
    states.write({ 'chat/session.json': JSON.stringify(named) });
    writeFileSync(join(store, 'packed'), '');
    utimesSync(join(store, 'packed'), 0, 0);
    await packSnapshots(states.path, snapshots);
    return execFileSync('git', ['count-objects'], { cwd: store, encoding: 'utf8' });
  };
  expect(await pack(hashes)).toMatch(/^0 objects/);
  await take('0');
  // No session names a state now, but the pack is recent and is kept as it is. Otherwise its
  // versions would lie outside of it, each whole, and be counted here.
  expect(await pack([])).toMatch(/^0 objects/);
  const kept = () =>
    execFileSync('git', ['cat-file', '--batch-check'], { cwd: store, encoding: 'utf8', input: hashes[5] });
  expect(kept()).toContain(' tree ');
  const packs = join(store, 'objects/pack');
  // Now the pack is older than any use that could spare it, so the next run drops what no session
  // names.
  for (const name of readdirSync(packs)) utimesSync(join(packs, name), 0, 0);
  await pack([]);
  expect(kept()).toContain(' missing');
});
