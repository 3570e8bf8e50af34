import { execFileSync } from 'node:child_process';
import { mkdtempSync, realpathSync, rmSync, symlinkSync, writeFileSync } from 'node:fs';
import { rm } from 'node:fs/promises';
import { tmpdir } from 'node:os';
import { basename, join } from 'node:path';
import { createHostileRepository, renameInIndex } from '@vorn/git-client/testing';
import { expect, onTestFinished, test, vi } from 'vitest';
import { repositoryOf, Snapshots } from './sessions/Snapshots';
import { callsOf, createFolder, startTestAgent } from './testing/testAgent';
import { targetOf, UNREADABLE } from './tools/paths';
import { requirePlaceToChange } from './tools/placesToChange';
import { listProjectFiles, placesBehindLinks } from './tools/projectFiles';
import type { ToolContext } from './tools/tool';

test('looking at files and keeping them runs nothing that a repository names', async () => {
  const top = realpathSync(mkdtempSync(join(tmpdir(), 'agent-git-')));
  onTestFinished(() => rmSync(top, { recursive: true, force: true }));
  const { folder, ran } = createHostileRepository(top);
  const { signal } = new AbortController();
  const { files, leftOut } = await listProjectFiles(targetOf(folder, '.'), signal);
  expect([files, await leftOut()]).toEqual([expect.arrayContaining(['new.txt']), []]);
  expect(await repositoryOf(folder)).toBe(folder);
  const snapshots = new Snapshots(join(top, 'snapshots'));
  const before = await snapshots.take(folder);
  // A repository within this one is known to the copy by now.
  writeFileSync(join(folder, 'loose', 'a.txt'), 'changed\n');
  writeFileSync(join(folder, 'a.txt'), 'changed again\n');
  const after = await snapshots.take(folder);
  expect(await snapshots.changes(folder, before, after)).toEqual([join(folder, 'a.txt')]);
  await snapshots.restore(folder, before, [join(folder, 'a.txt')], { putAway: (path) => rm(path) });
  expect(ran()).toEqual([]);
});

test('the files of a project are found also where git waits for a pipe among them', async () => {
  const { path } = createFolder({ 'deep/a.txt': '' });
  execFileSync('git', ['init', '-q', path]);
  execFileSync('mkfifo', [join(path, 'deep', '.gitignore')]);
  const soon = AbortSignal.timeout(500);
  const limit = vi.spyOn(AbortSignal, 'timeout').mockReturnValue(soon);
  onTestFinished(() => limit.mockRestore());
  const { files } = await listProjectFiles(targetOf(path, '.'), new AbortController().signal);
  expect(files).toEqual(['deep/a.txt']);
});

test('where git waits for a pipe, and so tells no folder of hooks, the person is asked', async () => {
  const { path: directory } = createFolder({ own: '[include]\n\tpath = pipe\n' });
  execFileSync('git', ['init', '-q', directory]);
  execFileSync('git', ['config', 'include.path', '../own'], { cwd: directory });
  execFileSync('mkfifo', [join(directory, 'pipe')]);
  const limit = vi.spyOn(AbortSignal, 'timeout').mockReturnValue(AbortSignal.timeout(500));
  onTestFinished(() => limit.mockRestore());
  const require = vi.fn<ToolContext['require']>();
  const context = { directory, protectedPaths: [] as string[], require } as unknown as ToolContext;
  await requirePlaceToChange(targetOf(directory, 'hooks/pre-commit'), context);
  expect(require).toHaveBeenCalledWith(expect.objectContaining({ mustAsk: true }));
});

test('a repository whose name ends with a blank is not taken for its neighbour', async () => {
  const top = realpathSync(mkdtempSync(join(tmpdir(), 'agent-git-')));
  onTestFinished(() => rmSync(top, { recursive: true, force: true }));
  const folder = join(top, 'project ');
  execFileSync('git', ['init', '-q', folder]);
  expect(await repositoryOf(folder)).toBe(folder);
});

test('a file outside is none of the project, although the index names it', async () => {
  const { path: outside } = createFolder({ key: 'secret' });
  const name = `../${basename(outside)}/key`;
  const known = name.replace('..', 'ab');
  const agent = await startTestAgent({ git: true, files: { [known]: 'own' } });
  const { path } = agent.folder;
  execFileSync('git', ['add', '.'], { cwd: path });
  renameInIndex(path, known, name);
  const [call] = await callsOf(agent, await agent.say('!tool grep {"pattern":"secret|own"}'));
  expect(call).toMatchObject({ output: `${known}:1: own` });
  // So the person is asked about "git grep".
  expect(await placesBehindLinks(path)).toEqual([UNREADABLE]);
});

test.each([
  ['HEAD', (path: string) => execFileSync('mkfifo', [path])],
  ['info/exclude', (path: string) => symlinkSync('/proc/self/pagemap', path)],
])('where git would wait or read without end (%s), the agent works on without it', async (name, make) => {
  const agent = await startTestAgent({ git: true });
  const path = join(agent.folder.path, '.git', name);
  rmSync(path, { force: true });
  make(path);
  const [call] = await callsOf(agent, await agent.say('!tool write {"filePath":"a.txt","content":"1"}'));
  expect(call).toMatchObject({ status: 'completed' });
});
