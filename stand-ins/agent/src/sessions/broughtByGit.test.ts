/*
 * Checks against real git repositories which changed files count as the work of others, and that a
 * revert of the agent's turn leaves those in place. A table of shell commands feeds `gitPlaceOf`,
 * `localCommits` and `filesBroughtByGit` directly. The later tests let an agent run such commands
 * as tool calls, then revert from the first message and compare the folder. Both start from one
 * small history, whose branches differ in the first or last line of `shared.txt`, so that merges
 * either fit or clash as a test needs.
 */
import { execFileSync } from 'node:child_process';
import { existsSync, readdirSync, readFileSync } from 'node:fs';
import { basename, join } from 'node:path';
import { expect, test } from 'vitest';
import { createFolder, messagesOf, startTestAgent } from '../testing/testAgent';
import { filesBroughtByGit, gitPlaceOf, localCommits } from './broughtByGit';

/**
 * The seven lines between keep changes of the first and the last line in separate hunks, so git
 * can merge them without a conflict. The empty string at the end gives the text its final newline.
 */
const lines = (first: string, last: string) => [first, 2, 3, 4, 5, 6, 7, 8, last, ''].join('\n');
const FILES = { 'shared.txt': lines('1', '9') };

/**
 * On "main" stands what the person has committed, on "theirs" what others have. On "clash" they have changed the same line
 * as the person.
 */
const HISTORY = `
  git config user.name Me; git config user.email me@localhost; git checkout -q -b main
  export GIT_AUTHOR_DATE='2020-01-01 00:00 +0000' GIT_COMMITTER_DATE='2020-01-01 00:00 +0000'
  git add .; git commit -q -m start
  git checkout -q -b theirs; echo theirs > theirs.txt; sed -i '1s/.*/theirs/' shared.txt; git add .; git commit -q -m theirs
  git checkout -q -b clash main; echo clash > clash.txt; sed -i '9s/.*/clash/' shared.txt; git add .; git commit -q -m clash
  git checkout -q main; echo mine > mine.txt; sed -i '9s/.*/mine/' shared.txt; git add .
  GIT_AUTHOR_DATE='2020-01-02 00:00 +0000' git commit -q -m mine
`;

/**
 * No row of the table expects `own.txt`, since a commit made here is not the work of others.
 */
const COMMIT = 'echo own > own.txt; git add own.txt; git commit -q -m own';
/**
 * Drops the conflict markers and the line `clash`, and turns `mine` into `both`, so the ninth line
 * ends as `both`. Staging then marks the conflict as resolved.
 */
const RESOLVE = `sed -i -e '/^<<<<<<<\\|^=======\\|^>>>>>>>\\|^clash$/d' -e 's/^mine$/both/' shared.txt; git add .`;

// Each row has a title, the commands before the first place is taken, the command between both
// places, and the sorted names expected. From the same start, a checkout of `theirs` also lists
// `mine.txt`, which goes away with the branch, while a reset to `theirs` does not, because on the
// same branch only what comes is counted.
test.each([
  ['a merge brings', 'true', `${COMMIT}; git merge -q --no-edit theirs`, 'shared.txt theirs.txt'],
  ['a merge with a conflict brings', 'true', 'git merge clash', 'clash.txt shared.txt'],
  ['the end of a merge brings', 'git merge clash', `${RESOLVE}; git commit -qm merged`, ''],
  ['a merge that is given up takes away', 'git merge clash', 'git merge --abort', 'clash.txt shared.txt'],
  [
    'a merge of a branch of its own brings',
    `git checkout -qb own; ${COMMIT}; git checkout -q main`,
    'git merge -q own',
    '',
  ],
  ['a pull brings', COMMIT, 'git pull -q --rebase . theirs', 'mine.txt shared.txt theirs.txt'],
  ['a rebase with a conflict brings', 'true', 'git rebase clash', 'clash.txt mine.txt shared.txt'],
  [
    'the end of a rebase brings',
    'git rebase clash',
    `${RESOLVE}; GIT_EDITOR=true git rebase --continue`,
    'mine.txt shared.txt',
  ],
  ['another branch brings and takes away', COMMIT, 'git checkout -q theirs', 'mine.txt shared.txt theirs.txt'],
  [
    'the first branch without a past brings',
    'git checkout -q --orphan new',
    'git reset -q --hard theirs',
    'shared.txt theirs.txt',
  ],
  ['a reset brings', COMMIT, 'git reset -q --hard theirs', 'shared.txt theirs.txt'],
  ['a commit that is thrown away takes away', 'true', 'git reset -q --hard HEAD~1', ''],
  ['a commit of the person that is amended brings', 'true', 'echo own >> mine.txt; git commit -qam own --amend', ''],
  ['a picked commit brings', 'true', `${COMMIT}; git cherry-pick theirs`, 'shared.txt theirs.txt'],
  ['a picked commit with a conflict brings', 'true', 'git cherry-pick clash', 'clash.txt shared.txt'],
  [
    'a merge where git keeps no log of what was committed here brings',
    'git config core.logAllRefUpdates false; rm -r .git/logs',
    `${COMMIT}; git merge -q --no-edit theirs`,
    'shared.txt theirs.txt',
  ],
  ['a stash brings', 'echo own >> mine.txt; git stash -q', 'git stash pop', ''],
])('of the work of others %s what it should', async (_what, before, command, expected) => {
  const { path } = createFolder(FILES, { git: true });
  // The closing `true` makes the shell succeed even after a conflict, where `execFileSync` would
  // otherwise throw.
  const run = (commands: string) => execFileSync('bash', ['-c', `${commands}\ntrue`], { cwd: path, stdio: 'ignore' });
  // Git's clock may be some milliseconds behind.
  const since = Date.now();
  // The dates of 2020 end with this shell. The commits of the history therefore lie before `since`
  // and do not count as local, not even `mine`, while those of the later commands do.
  run(HISTORY);
  run(before);
  const places = { before: await gitPlaceOf(path), after: {} };
  run(command);
  places.after = await gitPlaceOf(path);
  // The log is read after the command, so it covers both the commits made before the first place
  // and those made after it.
  const files = await filesBroughtByGit(path, places, await localCommits(path, since));
  expect(
    [...files]
      .map((file) => basename(file))
      .toSorted()
      .join(' '),
  ).toBe(expected);
});

function contentsOf(folder: string): Record<string, string> {
  const names = readdirSync(folder).filter((name) => name !== '.git');
  return Object.fromEntries(names.map((name) => [name, readFileSync(join(folder, name), 'utf8')]));
}

/**
 * JSON keeps the quotes and backslashes of a command intact and its text on one line.
 */
const toolCalls = (commands: string[]) =>
  commands.map((command) => `!tool bash ${JSON.stringify({ command })}`).join('\n\n');

test.each([
  [
    'merges, and resolves a conflict',
    [COMMIT, 'git merge clash', RESOLVE, 'git commit -qm merged', 'echo more >> clash.txt'],
    { 'clash.txt': 'clash\n', 'mine.txt': 'mine\n', 'shared.txt': lines('1', 'both') },
  ],
  [
    'pulls around words that the person had not committed',
    ['git stash -q', 'git pull -q --no-rebase . theirs', 'git stash pop', 'echo more | tee -a theirs.txt > own.txt'],
    { 'mine.txt': 'mine\n', 'shared.txt': lines('theirs', 'mine').replace('5', 'words'), 'theirs.txt': 'theirs\n' },
  ],
])('where the agent %s, a revert takes back its own work alone', async (what, steps, expected) => {
  const agent = await startTestAgent({ git: true, files: FILES });
  const { path } = agent.folder;
  execFileSync('bash', ['-c', HISTORY], { cwd: path });
  // The title decides this, so a row renamed without `words` would lose its uncommitted change,
  // and `git stash` would have nothing to put away.
  if (what.includes('words')) execFileSync('sed', ['-i', '5s/.*/words/', 'shared.txt'], { cwd: path });
  const sessionID = await agent.say(toolCalls(steps));
  const done = contentsOf(path);
  const messageID = (await messagesOf(agent, sessionID))[0]!.info.id;
  await agent.api.session.revert({ sessionID, messageID });
  // The whole folder is compared, so a leftover `own.txt` fails as well.
  expect(contentsOf(path)).toEqual(expected);
  await agent.api.session.unrevert({ sessionID });
  expect(contentsOf(path)).toEqual(done);
});

test('what the person pulls while a command of the agent runs stays', async () => {
  const agent = await startTestAgent({ git: true, files: FILES });
  const { path } = agent.folder;
  execFileSync('bash', ['-c', HISTORY], { cwd: path });
  const command = 'touch .git/begun; until [ -e .git/go ]; do sleep 0.05; done; echo own > own.txt';
  const { data: session } = await agent.api.session.create({});
  // Not awaited yet, because the command waits for `.git/go`, which appears only after the pull
  // below. Both signal files lie in `.git`, where git does not track them and `contentsOf` does
  // not look.
  const turn = agent.say(toolCalls([command, RESOLVE]), session.id);
  await expect.poll(() => existsSync(join(path, '.git/begun'))).toBe(true);
  // The pull ends in a conflict on the ninth line. The semicolon lets `touch` run all the same,
  // and its success becomes that of the shell.
  execFileSync('bash', ['-c', 'git pull -q --no-rebase . clash; touch .git/go'], { cwd: path, stdio: 'ignore' });
  await turn;
  const messageID = (await messagesOf(agent, session.id))[0]!.info.id;
  await agent.api.session.revert({ sessionID: session.id, messageID });
  const expected = { 'clash.txt': 'clash\n', 'mine.txt': 'mine\n', 'shared.txt': lines('1', 'both') };
  expect(contentsOf(path)).toEqual(expected);
});

test('a file that the same command has merged and changed stays, and is named', async () => {
  const agent = await startTestAgent({ git: true, files: FILES });
  const { path } = agent.folder;
  execFileSync('bash', ['-c', HISTORY], { cwd: path });
  // Merge and change share one call, so no state of `theirs.txt` is taken between them that a
  // revert could go back to.
  const sessionID = await agent.say(toolCalls(['git merge -q --no-edit theirs; echo own >> theirs.txt']));
  // This is the person's alone.
  execFileSync('sed', ['-i', '5s/.*/words/', 'shared.txt'], { cwd: path });
  const messageID = (await messagesOf(agent, sessionID))[0]!.info.id;
  const { data } = await agent.api.session.revert({ sessionID, messageID });
  // The list must hold this file alone, although the merge changed `shared.txt` too.
  expect(data.revert?.kept).toEqual([join(path, 'theirs.txt')]);
  expect(contentsOf(path)['theirs.txt']).toBe('theirs\nown\n');
});
