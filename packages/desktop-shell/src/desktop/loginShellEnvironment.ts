import { spawn } from 'node:child_process';
import { once } from 'node:events';
import { text } from 'node:stream/consumers';

/** In words that every shell knows, and without quotes. */
const PRINT = 'head -c1 /dev/zero; /usr/bin/env -0 -u TMUX; exit';

/** Asks the shell that reads this to start once more, with what it does for a person. */
const START_AGAIN = `sh -c 'exec "$(readlink /proc/$PPID/exe)" -ic "${PRINT}"'`;

/**
 * The variables of the person's login shell. A program started from a menu has only a few of them. The signal ends the
 * shell: start-up files that ask until they are answered would keep the computer busy.
 */
export async function loginShellEnvironment(signal: AbortSignal): Promise<Readonly<Record<string, string>>> {
  const { default: loginShell } = await import('default-shell');
  return environmentOf(signal, loginShell).catch((error: unknown) =>
    // Start-up files that hand over to tmux do so only outside of it.
    environmentOf(signal, loginShell, '-ilc', { TMUX: '/dev/null,0,0' })
      // tcsh takes no other option beside "-l".
      .catch(() => environmentOf(signal, loginShell, '-ic'))
      .catch(() => environmentOf(signal, '/bin/zsh'))
      .catch(() => environmentOf(signal, '/bin/bash'))
      .catch(() => Promise.reject(error)),
  );
}

async function environmentOf(
  signal: AbortSignal,
  shell: string,
  options = '-ilc',
  surroundings: Record<string, string> = {},
): Promise<Record<string, string>> {
  // Who may not choose their login shell has its start-up files hand over to another, which waits for what to do.
  const script = 'exec "$0" "$1" "$2" <<END\n$3\nEND';
  const started = spawn('/bin/sh', ['-c', script, shell, options, PRINT, START_AGAIN], {
    // Oh My Zsh would ask whether to update itself, or start tmux.
    env: {
      ...process.env,
      ...surroundings,
      DISABLE_AUTO_UPDATE: 'true',
      ZSH_TMUX_AUTOSTARTED: 'true',
      ZSH_TMUX_AUTOSTART: 'false',
    },
    stdio: ['ignore', 'pipe', 'ignore'],
    // A shell that wants the terminal would stop the whole program where that was started with "&".
    detached: true,
    signal,
    // A shell for a person ignores a milder one.
    killSignal: 'SIGKILL',
  });
  const [stdout, [code]] = await Promise.all([text(started.stdout), once(started, 'close')]);
  if (code !== 0) throw new Error(`${shell} ${options} ended with ${code}.`);
  // What start-up files print stands before the first NUL, or after the last.
  const variables = stdout.split('\0').slice(1, -1);
  return Object.fromEntries(
    variables.map((variable) => {
      const [name = '', ...value] = variable.split('=');
      return [name, value.join('=')];
    }),
  );
}
