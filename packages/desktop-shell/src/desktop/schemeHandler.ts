import { mkdir, readFile, writeFile } from 'node:fs/promises';
import { homedir } from 'node:os';
import { join } from 'node:path';
import { runTool } from './runTool';

export interface ApplicationIdentity {
  /** Names the program's files and its windows to the system: small letters, points and dashes. */
  id: string;
  name: string;
  version: string;
  /** Starts the program; a link is added as the last argument. */
  command: readonly string[];
  /** The path of a picture, for menus and notifications. */
  icon?: string;
  /** Whether the system's menu lists the program; else it only opens links. */
  isInMenu?: boolean;
}

/** Writes the program's desktop entry and makes it the one that opens the scheme's links. */
export async function registerSchemeHandler(
  application: ApplicationIdentity,
  scheme: string,
  host: string,
): Promise<void> {
  const folder = join(process.env.XDG_DATA_HOME || join(homedir(), '.local/share'), 'applications');
  const fileName = `${application.id}.desktop`;
  const file = join(folder, fileName);
  const entry = desktopEntry(application, scheme, host);
  // Registering takes a second, and nearly every start finds everything in place.
  if ((await readFile(file, 'utf8').catch(() => '')) === entry) return;
  await mkdir(folder, { recursive: true });
  await writeFile(file, entry);
  await runTool('xdg-mime', ['default', fileName, `x-scheme-handler/${scheme}`]);
}

export function desktopEntry(
  { name, command, icon, isInMenu }: ApplicationIdentity,
  scheme: string,
  host: string,
): string {
  return [
    '[Desktop Entry]',
    'Type=Application',
    `Name=${name}`,
    `Exec=${command.map(quoteForExec).join(' ')} %u`,
    ...(icon ? [`Icon=${icon}`] : []),
    'Terminal=false',
    isInMenu ? 'Categories=Development;' : 'NoDisplay=true',
    `MimeType=x-scheme-handler/${scheme};`,
    // What the browser calls its windows on Wayland. Without it they have neither the program's name nor its icon there.
    `StartupWMClass=chrome-${host}__-Default`,
    '',
  ].join('\n');
}

/**
 * Quotes once for the program's arguments and once for the file, which has escapes of its own. Plain words stay as they
 * are: outside of the large desktops `xdg-open` reads the line itself, and knows no quotes.
 */
function quoteForExec(argument: string): string {
  if (/^[\w./:=@+,-]+$/.test(argument)) return argument;
  const quoted = `"${argument.replace(/["`$\\]/g, '\\$&').replaceAll('%', '%%')}"`;
  return quoted.replaceAll('\\', '\\\\');
}
