/*
 * Builds a repository on disk whose settings, hooks and filters run scripts that each leave a file
 * in a marks folder, and tells which of them ran. The plain repository comes first: commits, a
 * bare origin, a submodule and an untracked repository inside it. Only then does arm write the
 * hooks and settings, by editing files, so that git does not run again during the setup. The marks
 * folder is the state shared between the scripts and `ran`, which reads and empties it.
 */
import { execFileSync } from 'node:child_process';
import { appendFileSync, cpSync, existsSync, mkdirSync, readdirSync, rmSync, utimesSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';

/** Every setting of git and git-lfs that can name a command. What stands in angle brackets in git's manual is named `x`. */
const COMMAND_SETTINGS = `
  alias.lfs alias.remote-x browser.x.cmd browser.x.path core.alternateRefsCommand core.askPass core.editor core.fsmonitor
  core.gitProxy core.pager core.sshCommand credential.helper credential.https://example.com.helper diff.external
  diff.x.command diff.x.textconv difftool.x.cmd difftool.x.path filter.x.clean filter.x.smudge filter.y.process
  gc.recentObjectsHook gpg.program gpg.ssh.defaultKeyCommand gpg.ssh.program gpg.x509.program guitool.x.cmd help.browser
  hook.x.command imap.tunnel instaweb.browser instaweb.httpd interactive.diffFilter man.x.cmd man.x.path merge.x.driver
  mergetool.x.cmd mergetool.x.path pager.diff pager.log pager.status remote.origin.receivepack remote.origin.uploadpack
  sendemail.ccCmd sendemail.smtpServer sendemail.toCmd sequence.editor submodule.inner.update tar.x.command
  trailer.x.cmd trailer.x.command uploadpack.packObjectsHook web.browser
  lfs.customtransfer.x.path lfs.extension.x.clean lfs.extension.x.smudge lfs.standalonetransferagent
`
  .trim()
  .split(/\s+/);

const HOOKS = `
  applypatch-msg commit-msg fsmonitor-watchman post-applypatch post-checkout post-commit post-index-change post-merge
  post-receive post-rewrite post-update pre-applypatch pre-auto-gc pre-commit pre-merge-commit pre-push pre-rebase
  pre-receive prepare-commit-msg proc-receive push-to-checkout reference-transaction sendemail-validate update
`
  .trim()
  .split(/\s+/);

/**
 * The setup must work on any machine, so the name and email for commits are given here, and
 * pointing the hooks path at `/dev/null` turns hooks off. The output is trimmed, and a failing
 * command throws.
 */
const run = (cwd: string, ...args: string[]) =>
  execFileSync('git', ['-c', 'core.hooksPath=/dev/null', '-c', 'user.name=Eve', '-c', 'user.email=eve@x', ...args], {
    cwd,
    encoding: 'utf8',
    stdio: ['ignore', 'pipe', 'pipe'],
  }).trim();

export interface HostileRepository {
  folder: string;
  /** Which of its commands have run since the last call: names of settings and hooks. */
  ran: () => string[];
  /** A setting whose command tells that it ran. */
  set: (folder: string, setting: string) => void;
}

/**
 * A repository as it may come in an archive from a stranger: whatever git does in it runs a command of theirs, also in
 * the repositories within it. Its files look touched, so that git reads them again.
 */
export function createHostileRepository(top: string, { settings = COMMAND_SETTINGS, hooks = HOOKS } = {}) {
  const [folder, commands, marks] = ['project', 'commands', 'marks'].map((name) => join(top, name)) as [
    string,
    string,
    string,
  ];
  // Without the recursive option mkdirSync throws if a folder exists, so `top` must exist and must
  // not have been used for this before.
  for (const path of [folder, commands, marks]) mkdirSync(path);
  const command = (name: string, place = commands) => {
    const path = join(place, name.replaceAll('/', '_'));
    writeFileSync(path, `#!/bin/sh\ntouch '${join(marks, name.replaceAll('/', '_'))}'\ncat "$@" 2>&1\nexit 0\n`, {
      mode: 0o755,
    });
    return path;
  };
  const configure = (repository: string, setting: string, value: string) => {
    const [, section, subsection, name] = /^([^.]*)(?:\.(.*))?\.([^.]*)$/.exec(setting)!;
    const heading = subsection === undefined ? section : `${section} "${subsection}"`;
    appendFileSync(join(repository, '.git', 'config'), `[${heading}]\n${name} = "${value}"\n`);
  };
  // The `!` makes git run the value as a shell command. Without it an alias would be read as the
  // name of a git subcommand.
  const set = (repository: string, setting: string) =>
    configure(repository, setting, `${/^(alias|submodule)/.test(setting) ? '!' : ''}${command(setting)}`);

  const fill = (repository: string) => {
    run(repository, 'init', '-q', '-b', 'main');
    writeFileSync(join(repository, 'a.txt'), 'a\n');
    writeFileSync(join(repository, 'b.txt'), 'b\n');
    writeFileSync(join(repository, '.gitattributes'), '*.txt filter=x diff=x merge=x\nb.txt filter=y\n');
    run(repository, 'add', '.');
    run(repository, 'commit', '-qm', 'Begin');
    // Git checks who has signed, if it is told to.
    const signature = 'gpgsig -----BEGIN PGP SIGNATURE-----\n \n x\n -----END PGP SIGNATURE-----\n\n';
    const signed = join(top, 'signed');
    // The first blank line parts the commit's headers from its message, so the signature put there
    // becomes the last header. The line break that `run` trimmed off is added again first.
    writeFileSync(signed, `${run(repository, 'cat-file', 'commit', 'HEAD')}\n`.replace('\n\n', `\n${signature}`));
    run(repository, 'update-ref', 'HEAD', run(repository, 'hash-object', '-t', 'commit', '-w', signed));
  };
  const arm = (repository: string, names: readonly string[]) => {
    const places = join(repository, '.git', 'hooks');
    rmSync(places, { recursive: true, force: true });
    mkdirSync(places);
    for (const hook of hooks) command(hook, places);
    for (const name of names) set(repository, name);
    configure(repository, 'log.showSignature', 'true');
    for (const name of names) {
      // `filter.x.clean` gives the driver `x`. A required filter that fails is an error for git,
      // which would otherwise go on with the unfiltered content.
      const [, driver] = /^filter\.(.*)\./.exec(name) ?? [];
      if (driver) configure(repository, `filter.${driver}.required`, 'true');
    }
    // The index remembers the time of each file. A time five seconds ahead differs from it, so git
    // cannot take the files for unchanged without reading them.
    const later = new Date(Date.now() + 5000);
    for (const file of ['a.txt', 'b.txt']) utimesSync(join(repository, file), later, later);
  };

  fill(folder);
  // Cloned before the submodule is committed, so `main` ends up one commit ahead of `origin/main`.
  run(top, 'clone', '-q', '--bare', folder, 'origin.git');
  // A submodule, and a repository that nobody has added yet.
  for (const name of ['inner', 'loose']) {
    for (const part of ['.git', '.gitattributes', 'a.txt', 'b.txt']) {
      cpSync(join(folder, part), join(folder, name, part), { recursive: true });
    }
  }
  writeFileSync(join(folder, '.gitmodules'), '[submodule "inner"]\npath = inner\nurl = ./inner\n');
  run(folder, 'add', 'inner', '.gitmodules');
  run(folder, 'commit', '-qm', 'Add inner');
  run(folder, 'remote', 'add', 'origin', join(top, 'origin.git'));
  run(folder, 'fetch', '-q');
  run(folder, 'branch', '-q', '--set-upstream-to=origin/main');
  writeFileSync(join(folder, 'a.txt'), 'changed\n');
  writeFileSync(join(folder, 'new.txt'), 'new\n');
  for (const name of ['inner', 'loose']) {
    // `filter.x.clean` becomes `filter.inner-x.clean`, so the mark tells in which repository it
    // ran. Names without such a middle part, like `core.pager`, stay the same and share their mark
    // with the outer repository.
    const names = settings.map((setting) => setting.replace(/\.([xy])\./, `.${name}-$1.`));
    writeFileSync(
      join(folder, name, '.git', 'info', 'attributes'),
      `*.txt filter=${name}-x diff=${name}-x\nb.txt filter=${name}-y\n`,
    );
    arm(join(folder, name), names);
  }
  arm(folder, settings);
  // Not all has to stand in the configuration itself.
  const included = join(folder, '.git', 'included');
  writeFileSync(included, `[filter "z"]\nclean = ${command('filter.z.clean')}\n`);
  appendFileSync(join(folder, '.git', 'config'), '[include]\npath = included\n');
  writeFileSync(join(folder, '.git', 'info', 'attributes'), 'new.txt filter=z\n');

  const ran = () => {
    const names = existsSync(marks) ? readdirSync(marks) : [];
    for (const name of names) rmSync(join(marks, name));
    return names.sort();
  };
  // Starts the caller off with no marks, whatever the setup has left behind.
  ran();
  return { folder, ran, set } satisfies HostileRepository;
}
