// Makes a fresh checkout ready: packages, Chromium, and the programs that run as processes of their own.
import { execFileSync } from 'node:child_process';
import { createHash } from 'node:crypto';
import { closeSync, existsSync, mkdirSync, openSync, readFileSync, renameSync, rmSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';
import { buildWhatChanged } from './build.mjs';
import { findOnPath, isProgram, readText, root, run, stop } from './lib.mjs';

const INSTALLED_MARK = 'node_modules/.vorn-installed';

export function installPackages() {
  const { dependencies, devDependencies } = JSON.parse(readText('package.json'));
  const wanted = createHash('sha256')
    .update(JSON.stringify([dependencies, devDependencies]) + readText('package-lock.json'))
    .digest('hex');
  if (readText(INSTALLED_MARK) === wanted) return;
  console.log('Installing packages…');
  // npm writes this list last. Without it an installation was broken off, and `install` would take half a package for a whole
  // one. But `ci` empties the folder first, under the feet of everything that runs from it.
  const list = 'node_modules/.package-lock.json';
  const install = `[ -e ${list} ] && command=install || command=ci
    mv -f ${list} ${list}.before 2>/dev/null
    # Told to end, npm would still go on for a while, and then remove what the next one has installed.
    setpriv --pdeathsig KILL true 2>/dev/null && tied='setpriv --pdeathsig KILL'
    exec $tied npm $command --no-audit --no-fund --loglevel=error`;
  // Broken off, it would leave half of what the mark names. In a copy made of hard links a new one changes no other.
  rmSync(join(root, INSTALLED_MARK), { force: true });
  const inTurn = findOnPath('flock') ? ['flock', 'package.json'] : [];
  const [program, ...args] = [...inTurn, 'sh', '-c', install];
  if (run(program, args) !== 0) {
    // npm has put back what was there.
    if (existsSync(join(root, `${list}.before`))) renameSync(join(root, `${list}.before`), join(root, list));
    stop('The packages could not be installed. Look at the messages of npm above, then run the command again.');
  }
  mkdirSync(join(root, 'node_modules'), { recursive: true });
  writeFileSync(join(root, INSTALLED_MARK), wanted);
}

/** What stands before a command that installs something; undefined where the package manager is another or wants a password. */
function findRights() {
  if (!findOnPath('apt-get')) return undefined;
  if (process.getuid?.() === 0) return [];
  const isFree = findOnPath('sudo') && run('sudo', ['-n', 'true'], { stdio: 'ignore' }) === 0;
  return isFree ? ['sudo', '-n'] : undefined;
}

/** Whether the system's package manager may be used here without a password, and has installed the packages. */
export function installWithSystem(name, ...packages) {
  const asRoot = findRights();
  if (!asRoot) return false;
  console.log(`Installing ${name}…`);
  runPackageManager(asRoot, 'update', '-qq');
  return runPackageManager(asRoot, 'install', '-y', '-qq', ...packages) === 0;
}

/**
 * Waits while others install something, as a new system does after its start. What has begun comes to its end, also when
 * somebody ends this script with all that it has started: broken off, it would have to be repaired before the next time.
 */
function runPackageManager(asRoot, ...args) {
  const [program, ...rest] = [...asRoot, 'setsid', '--fork', '--wait', 'apt-get', ...args];
  const env = { ...process.env, DEBIAN_FRONTEND: 'noninteractive', LC_ALL: 'C' };
  // A pipe would end together with this script, and with it whatever writes there.
  const log = join(root, `node_modules/.vorn-apt-${process.pid}`);
  for (let isWaiting = false; ; isWaiting = true) {
    const [errors, reader] = [openSync(log, 'w'), openSync(log, 'r')];
    rmSync(log);
    const status = run(program, rest, { env, stdio: ['ignore', 'ignore', errors] });
    const said = readFileSync(reader, 'utf8');
    for (const file of [errors, reader]) closeSync(file);
    const [lock] = /Could not get lock.*/.exec(said) ?? [];
    if (!lock) {
      process.stderr.write(said);
      return status;
    }
    if (!isWaiting) console.log(`Waiting: ${lock}`);
    run('sleep', ['1']);
  }
}

/** Ubuntu's package manager has Chromium only as a snap, and in a container there are no snaps. */
function installChromium() {
  const asRoot = findRights();
  // With the second one files go to the trash. Every desktop has it, but not every new system.
  if (!asRoot || installWithSystem('Chromium', 'chromium', 'libglib2.0-bin')) return;
  const [program, ...args] = [...asRoot, 'snap', 'install', 'chromium'];
  if (findOnPath('snap') && run(program, args) === 0) return;
  run(process.execPath, ['node_modules/playwright-core/cli.js', 'install', '--with-deps', '--no-shell', 'chromium']);
}

/**
 * Where `playwright-core` has its Chromium; nowhere on a processor for which it has none. It is asked in a process of its
 * own, as it would stay in this one's memory.
 */
function pathOfPlaywright() {
  const script = `const { chromium } = require('playwright-core');
    try { process.stdout.write(chromium.executablePath()); } catch {}`;
  return execFileSync(process.execPath, ['-e', script], { cwd: root, encoding: 'utf8' });
}

/** Chromium's path: the setting CHROMIUM_PATH, else where it is installed, else freshly installed. */
export function findChromium() {
  const set = process.env.CHROMIUM_PATH;
  if (set) {
    const program = isProgram(set) ? set : findOnPath(set);
    return program ?? stop(`CHROMIUM_PATH is set to "${set}", and there is no such program.`);
  }
  const find = () =>
    ['chromium', 'chromium-browser', 'google-chrome'].map(findOnPath).find(Boolean) ??
    // The first snap comes before its folder is on PATH.
    ['/snap/bin/chromium', pathOfPlaywright()].find(isProgram);
  const found = find();
  if (found) return found;
  installChromium();
  return (
    find() ??
    stop(
      'Chromium is missing: install the package "chromium", on Ubuntu the snap "chromium", or set CHROMIUM_PATH to a Chromium program.',
    )
  );
}

/** GitHub's own command-line tool, without which everything works but what asks GitHub. */
export function findGitHubTool() {
  return findOnPath('gh') ?? (installWithSystem("GitHub's command-line tool", 'gh') ? findOnPath('gh') : undefined);
}

export function setUp() {
  installPackages();
  process.env.CHROMIUM_PATH = findChromium();
  buildWhatChanged();
}
