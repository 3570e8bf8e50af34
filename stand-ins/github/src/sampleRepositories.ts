/*
 * Sets up a folder to try things in: bare git repositories and the github.json that describes
 * them. Both come from the one SAMPLE constant, so a pull request listed there also gets a branch
 * to point to. createSample builds the repositories first and writes the JSON last.
 */
import { execFileSync } from 'node:child_process';
import { existsSync, mkdirSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';
import type { GitHubState, SamplePullRequest } from './SampleGitHub';

/**
 * Fields in more come last and so override the defaults, as { state: 'MERGED' } does.
 */
const pullRequest = (
  number: number,
  head: string,
  title: string,
  more: Partial<SamplePullRequest> = {},
): SamplePullRequest => ({
  repository: 'acme/demo',
  number,
  title,
  body: '',
  base: 'main',
  head,
  headRepository: 'acme/demo',
  state: 'OPEN',
  isDraft: false,
  createdAt: '2026-01-05T10:00:00Z',
  ...more,
});

const SAMPLE: GitHubState = {
  viewer: 'mara',
  mode: 'ready',
  repositories: [
    {
      name: 'acme/demo',
      description: 'A small program to try things with.',
      isPrivate: false,
      isArchived: false,
      parent: null,
    },
    { name: 'acme/secrets', description: null, isPrivate: true, isArchived: false, parent: null },
    { name: 'acme/old-site', description: 'Replaced long ago.', isPrivate: false, isArchived: true, parent: null },
    { name: 'mara/demo', description: 'A fork.', isPrivate: false, isArchived: false, parent: 'acme/demo' },
  ],
  pullRequests: [
    pullRequest(1, 'faster-start', 'Start faster'),
    pullRequest(2, 'new-colours', 'Try new colours', { isDraft: true }),
    pullRequest(3, 'typo', 'Mend a typo', { state: 'MERGED' }),
    pullRequest(4, 'rewrite', 'Rewrite everything', { state: 'CLOSED' }),
  ],
};

/** Fills an empty folder with a few repositories and pull requests in every state. */
export function createSample(folder: string): void {
  // The file is written at the very end, so its presence means a finished sample, and later edits
  // to it survive a restart.
  if (existsSync(join(folder, 'github.json'))) return;
  for (const { name } of SAMPLE.repositories) {
    const repository = join(folder, 'repositories', `${name}.git`);
    mkdirSync(repository, { recursive: true });
    // Names and addresses are set here so that commits work on a computer where git has no
    // identity configured.
    const git = (args: string[], input?: string) =>
      execFileSync('git', ['-C', repository, ...args], {
        encoding: 'utf8',
        input,
        env: {
          ...process.env,
          GIT_AUTHOR_NAME: 'Mara',
          GIT_AUTHOR_EMAIL: 'mara@example.org',
          GIT_COMMITTER_NAME: 'Mara',
          GIT_COMMITTER_EMAIL: 'mara@example.org',
        },
      }).trim();
    git(['init', '--quiet', '--bare', '--initial-branch=main']);
    // A bare repository has no working tree, so the commit is put together from a blob, a tree
    // with that one file, and an optional parent. It returns the hash; no branch moves until
    // update-ref.
    const commit = (text: string, subject: string, parent?: string) => {
      const blob = git(['hash-object', '-w', '--stdin'], text);
      const tree = git(['mktree'], `100644 blob ${blob}\tREADME.md\n`);
      return git(['commit-tree', tree, '-m', subject, ...(parent ? ['-p', parent] : [])]);
    };
    const first = commit(`# ${name}\n`, 'Begin');
    git(['update-ref', 'refs/heads/main', first]);
    for (const { headRepository, head, title } of SAMPLE.pullRequests) {
      // Each branch is one commit ahead of main.
      if (headRepository === name) git(['update-ref', `refs/heads/${head}`, commit(`# ${title}\n`, title, first)]);
    }
  }
  writeFileSync(join(folder, 'github.json'), JSON.stringify(SAMPLE, null, 2));
}
