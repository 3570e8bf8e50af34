/*
 * Runs the real service on a real repository in a temporary folder, to show that its patch folder
 * holds only what the running service made, and nothing once that is disposed.
 */
import { execFileSync } from 'node:child_process';
import { mkdirSync, mkdtempSync, readdirSync, rmSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { basename, join } from 'node:path';
import { createGitClient } from '@vorn/git-client';
import { expect, onTestFinished, test } from 'vitest';
import { GitHubCli } from '../github/GitHubCli';
import { GitService } from './GitService';

test('the source code that a killed program left in its patches is gone after the next start', async () => {
  const folder = mkdtempSync(join(tmpdir(), 'patches-'));
  onTestFinished(() => rmSync(folder, { recursive: true, force: true }));
  const repository = join(folder, 'repository');
  const patchFolder = join(folder, 'patches');
  // The leftover is laid down before the service exists, as a run that never reached `dispose`
  // would have left it.
  mkdirSync(join(patchFolder, 'git-client-index-1'), { recursive: true });
  writeFileSync(join(patchFolder, 'git-client-index-1', 'index'), 'secret');
  execFileSync('git', ['init', '-q', repository]);
  writeFileSync(join(repository, 'new.txt'), 'new');

  const logger = { error: () => {} };
  const service = new GitService({
    gh: new GitHubCli(),
    logger,
    patchFolder,
    createClient: () => createGitClient({ path: repository, logger }),
    workspaces: { authorize: async () => true, folderPaths: () => [repository] },
  });
  const patch = await service.createPatch({ cwd: repository, unlimited: false });
  // The leftover has to be gone by the time the first patch is there. Without a patch the expected
  // name is empty and the comparison fails.
  expect(readdirSync(patchFolder)).toEqual([basename(patch?.patchPath ?? '')]);
  await service.dispose();
  // The test never releases the patch, so `dispose` itself has to delete it.
  expect(readdirSync(patchFolder)).toEqual([]);
});
