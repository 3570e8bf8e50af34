import { isRecord } from '@vorn/kernel';
import { CommandName, runtimeInstallHint } from '../../contracts';

/** How the agent tells that a program was not there. */
const LAUNCH_ERRORS = [/Executable not found in \$PATH: "([^"]+)"/, /spawn (\S+) ENOENT/];

const asCommandName = (value: unknown): string | undefined => CommandName.safeParse(value).data;

/** The program that an MCP server's configuration starts. */
export function commandOfMcpConfig(content: string): string | undefined {
  try {
    const config: unknown = JSON.parse(content);
    const command = isRecord(config) ? config.command : undefined;
    return asCommandName(Array.isArray(command) ? command[0] : command);
  } catch {
    return undefined;
  }
}

/** The program that a server needed to start, when that is why it failed. */
export function commandOfLaunchError(error: string): string | undefined {
  const paths = LAUNCH_ERRORS.flatMap((pattern) => pattern.exec(error)?.[1] ?? []);
  return paths.map((path) => asCommandName(baseName(path))).find((command) => command !== undefined);
}

const baseName = (path: string) =>
  path
    .split(/[/\\]/)
    .at(-1)!
    .replace(/\.(exe|cmd|bat)$/i, '');

export const installAdvice = (command: string): string =>
  `Install ${runtimeInstallHint(command)?.name ?? 'it'}, then restart Vorn Zudovuz.`;

/** What the agent is asked to help with. */
export function fixInChatPrompt(command: string): string {
  const name = runtimeInstallHint(command)?.name;
  const packageManager = 'a package manager (such as Homebrew or winget) is already installed.';
  return [
    `Vorn Zudovuz can't find the \`${command}\` command, so MCP servers that need ${name ?? 'it'} can't start.`,
    '',
    name
      ? `Help me install ${name} on this computer:`
      : `Help me find and install the program that provides \`${command}\` on this computer:`,
    `1. Check my operating system and whether ${name ? `${name} or ` : ''}${packageManager}`,
    '2. Recommend the official way to install it here, and explain each command before running it.',
    `3. Confirm \`${command}\` works in a new terminal, then remind me to restart Vorn Zudovuz so it picks up the new PATH.`,
  ].join('\n');
}
