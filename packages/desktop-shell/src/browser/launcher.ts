import { existsSync, readdirSync, readFileSync, statfsSync, statSync, writeFileSync } from 'node:fs';
import { delimiter, join } from 'node:path';

/** How a browser is started: what comes before its own flags, and beside the environment that it gets anyway. */
export interface Launch {
  program: string;
  flags: string[];
  environment: Record<string, string>;
}

/** A launch that was learned, and what it was learned from. */
interface KnownLaunch extends Launch {
  sources: string;
}

/** Where Debian's launcher reads the settings of the whole system, and what it finds there as it is delivered. */
const SETTINGS = '/etc/chromium.d';
const DELIVERED = ['README', 'apikeys', 'default-flags', 'dev-shm', 'extensions'];
const EXTENSIONS = '/usr/share/chromium/extensions';
/** With more shared memory than this nothing depends on how much there is. */
const ENOUGH_SHARED = 4 * 2 ** 30;

/** What a shell sets for itself. */
const OF_SHELL = ['PWD', 'OLDPWD', 'SHLVL', '_'];

/**
 * Debian's `chromium` is a script: a dozen processes gather settings, for 25 ms, before the browser begins. They come to the
 * same end each time, so it is kept in `file`, and the next start goes there directly. Answers undefined where anything
 * may have changed since, and for all other launchers.
 */
export function recallLaunch(file: string, launcher: string): Launch | undefined {
  try {
    const { sources, ...launch } = JSON.parse(readFileSync(file, 'utf8')) as KnownLaunch;
    const isUsable = launch.flags.every((flag) => typeof flag === 'string') && existsSync(launch.program);
    return isUsable && sources === sourcesOf(launcher) ? launch : undefined;
  } catch {
    return undefined;
  }
}

/** Keeps how `launcher` started the browser that runs as `pid`, from the flags and the environment that it was given. */
export function learnLaunch(
  file: string,
  launcher: string,
  { pid, flags, environment }: { pid: number; flags: readonly string[]; environment: NodeJS.ProcessEnv },
): void {
  try {
    const sources = sourcesOf(launcher);
    const [program = '', ...all] = partsOf(`/proc/${pid}/cmdline`);
    const added = all.slice(0, all.length - flags.length);
    // Whatever else it did with them is not known.
    if (!sources || [...added, ...flags].join('\0') !== all.join('\0')) return;
    const variables = partsOf(`/proc/${pid}/environ`).map((part) => /^([^=]*)=(.*)$/s.exec(part)?.slice(1) ?? []);
    const changed = variables.filter(([name = '', value]) => !OF_SHELL.includes(name) && environment[name] !== value);
    const known: KnownLaunch = { sources, program, flags: added, environment: Object.fromEntries(changed) };
    writeFileSync(file, JSON.stringify(known), { mode: 0o600 });
  } catch {
    // The next start takes as long as this one.
  }
}

const partsOf = (file: string) => readFileSync(file, 'utf8').split('\0').slice(0, -1);

/** The launcher's path, as the system finds it: a folder of that name is none. */
export function findLauncher(launcher: string): string | undefined {
  const folders = launcher.includes('/') ? [''] : (process.env.PATH ?? '').split(delimiter);
  return folders.map((folder) => join(folder, launcher)).find((path) => existsSync(path) && !existsSync(`${path}/`));
}

/** Changes with everything that the launcher's result depends on; undefined where that is not known. */
function sourcesOf(launcher: string): string | undefined {
  const names = readdirSync(SETTINGS);
  if (!names.every((name) => DELIVERED.includes(name))) return undefined;
  const script = findLauncher(launcher);
  // The browser itself is far larger.
  if (!script || statSync(script).size > 2 ** 16 || !readFileSync(script, 'utf8').includes(SETTINGS)) return undefined;
  const files = [script, SETTINGS, ...names.map((name) => join(SETTINGS, name)), EXTENSIONS];
  const times = files.map((path) => statSync(path, { throwIfNoEntry: false })?.ctimeMs);
  const { bavail, bsize } = statfsSync('/dev/shm');
  return JSON.stringify([script, times, Math.min(bavail * bsize, ENOUGH_SHARED)]);
}
