import { spawn, spawnSync } from 'node:child_process';
import type { Dispose } from '../DesktopShell';
import type { ColorSchemes } from '../windows/ColorSchemes';
import { runTool } from './runTool';

const DARK = 1;

const PORTAL = '--session --dest org.freedesktop.portal.Desktop --object-path /org/freedesktop/portal/desktop'.split(
  ' ',
);

const READ = ['--method', 'org.freedesktop.portal.Settings.Read', 'org.freedesktop.appearance', 'color-scheme'];
const QUESTION = ['call', ...PORTAL, '--timeout', '2', ...READ];

/** The answer looks like `(<<uint32 1>>,)`. */
const isDarkAnswer = (answer: string) => Number(/uint32 (\d)/.exec(answer)?.[1]) === DARK;

/** What the person chose for the whole desktop; light where the desktop does not say. */
const isSystemDark = (): Promise<boolean> => runTool('gdbus', QUESTION).then(isDarkAnswer, () => false);

/** The same, for a program that has nothing else to do before it knows. A desktop that is slow to say counts as light. */
export const isSystemDarkNow = (): boolean =>
  isDarkAnswer(spawnSync('gdbus', QUESTION, { encoding: 'utf8', timeout: 200 }).stdout ?? '');

/** Calls back when the desktop's settings may have changed. */
function watchSettings(onChange: () => void): Dispose {
  // The input of a process ends with whoever holds its other end, also when that one is killed.
  const script = 'gdbus monitor "$@" & read -r _; kill $!';
  const watcher = spawn('sh', ['-c', script, 'sh', ...PORTAL], { stdio: ['pipe', 'pipe', 'ignore'] });
  watcher.on('error', () => {});
  watcher.stdout.on('data', onChange);
  return () => void watcher.stdin.destroy();
}

/**
 * Tells the schemes of the system's own where no page can: those of a browser that was started in other colours see
 * these. While the windows show the system's, they change with it; else it is enough to `ask` when one gets the focus.
 */
export class SystemColorScheme {
  #stopWatching: Dispose | undefined;
  #asking: Promise<void> = Promise.resolve();

  constructor(private readonly schemes: ColorSchemes) {
    const follow = () => {
      if (schemes.source !== 'system') return this.stop();
      this.#stopWatching ??= watchSettings(() => this.ask());
      this.ask();
    };
    schemes.on('changed', follow);
    follow();
  }

  /** One question after the other, so that the last answer is the newest. */
  ask(): void {
    this.#asking = this.#asking.then(async () => this.schemes.learnSystemScheme(await isSystemDark()));
  }

  stop(): void {
    this.#stopWatching?.();
    this.#stopWatching = undefined;
  }
}
