import { execFile } from 'node:child_process';
import { promisify } from 'node:util';

/** The variables of the person's login shell. A program started from a menu has only a few of them. */
export async function loginShellEnvironment(): Promise<Readonly<Record<string, string>>> {
  const { default: loginShell } = await import('default-shell');
  // Some, such as Nushell, don't understand the command.
  return environmentOf(loginShell).catch((error: unknown) =>
    environmentOf('/bin/zsh')
      .catch(() => environmentOf('/bin/bash'))
      .catch(() => Promise.reject(error)),
  );
}

async function environmentOf(shell: string): Promise<Record<string, string>> {
  const { stdout } = await promisify(execFile)(shell, ['-ilc', String.raw`printf '\0'; command env -0; exit`], {
    // Oh My Zsh would ask whether to update itself, or start tmux.
    env: { ...process.env, DISABLE_AUTO_UPDATE: 'true', ZSH_TMUX_AUTOSTARTED: 'true', ZSH_TMUX_AUTOSTART: 'false' },
  });
  // What start-up files print stands before the first NUL, or after the last.
  const variables = stdout.split('\0').slice(1, -1);
  return Object.fromEntries(
    variables.map((variable) => {
      const [name = '', ...value] = variable.split('=');
      return [name, value.join('=')];
    }),
  );
}
