import { mkdtempSync, readFileSync, realpathSync, rmSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { expect, onTestFinished, test } from 'vitest';
import { createGitClient } from './index';
import { commit, git } from './testing';

/** Answers as git did in 2020, wherever that matters here. */
const OLDER_GIT = `#!/bin/sh
case " $* " in
  *' --version '*) echo 'git version 2.25.1'; exit ;;
  *' --show-scope '* | *' --no-relative '* | *' --no-write-fetch-head '*) exit 129 ;;
  *' config --worktree '*) git rev-parse --git-dir >/dev/null 2>&1 || kill -ABRT $$ ;;
  *' worktree list '*) git "$@" | grep -Ev '^(locked|prunable)'; exit ;;
esac
exec git "$@"
`;

test('an older git shows changes, knows where there is no repository, and which worktrees are locked', async () => {
  const top = realpathSync(mkdtempSync(join(tmpdir(), 'older-git-')));
  onTestFinished(() => rmSync(top, { recursive: true }));
  const gitPath = join(top, 'git');
  writeFileSync(gitPath, OLDER_GIT, { mode: 0o755 });
  const logged: string[] = [];
  const client = createGitClient({ path: top, gitPath, logger: { error: (text) => logged.push(text) } });
  expect(await client.repositoryType()).toEqual({ kind: 'missing' });

  const cwd = join(top, 'repository');
  git(top, 'init', '-q', cwd);
  commit(cwd, 'a.txt');
  writeFileSync(join(cwd, 'a.txt'), 'changed');
  const patch = await client.createWorkingDirectoryPatch({ cwd, tempDir: top });
  expect(readFileSync(patch!.patchPath, 'utf8')).toContain('\n+changed\n');

  const worktrees = ['free', 'gone', 'locked', 'locked-gone'].map((name) => join(top, name));
  for (const path of worktrees) git(cwd, 'worktree', 'add', '-q', path);
  for (const path of worktrees.slice(2)) git(cwd, 'worktree', 'lock', '--reason', 'initializing', path);
  for (const path of [worktrees[1]!, worktrees[3]!]) rmSync(path, { recursive: true });
  const listed = await client.worktrees({ cwd });
  expect(listed).toEqual(await createGitClient({ path: cwd }).worktrees());
  expect(listed.map(({ lockReason, isPrunable }) => lockReason || isPrunable)).toEqual([
    false,
    false,
    true,
    'initializing',
    'initializing',
  ]);
  expect(logged).toEqual([]);
});
