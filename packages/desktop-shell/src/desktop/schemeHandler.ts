import { mkdir, readFile, writeFile } from 'node:fs/promises';
import { homedir } from 'node:os';
import { join } from 'node:path';
import { replaceFile } from '@vorn/kernel/files';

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
  await mkdir(folder, { recursive: true });
  const command = await plainCommand(application.command, join(folder, `${application.id}.sh`));
  const entry = desktopEntry({ ...application, command }, scheme, host);
  // Nearly every start finds everything in place.
  if ((await readFile(file, 'utf8').catch(() => '')) === entry) return;
  await writeFile(file, entry);
  await makeDefault(fileName, `x-scheme-handler/${scheme}`);
}

/** Unless the person has chosen another program. `xdg-mime` would put a plain file in the place of a linked list. */
async function makeDefault(entryFile: string, type: string): Promise<void> {
  const folder = process.env.XDG_CONFIG_HOME || join(homedir(), '.config');
  await mkdir(folder, { recursive: true });
  const list = join(folder, 'mimeapps.list');
  // Makes the file where there is none, also at the end of a link.
  const text = await readFile(list, { encoding: 'utf8', flag: 'a+' });
  if (text.includes(`\n${type}=`)) return;
  const heading = /^\[Default Applications\]$/m;
  const sections = heading.test(text) ? text : `${text}\n[Default Applications]\n`;
  await replaceFile(list, sections.replace(heading, `$&\n${type}=${entryFile}`));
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

const isPlain = (word: string) => /^[\w./:=@+,-]+$/.test(word);

/**
 * Outside of the large desktops `xdg-open` reads the entry itself, and knows no quotes. So a script starts a program that
 * lies, for example, in a folder with a blank in its name.
 */
async function plainCommand(command: readonly string[], script: string): Promise<readonly string[]> {
  if (command.every(isPlain)) return command;
  const words = command.map((word) => `'${word.replaceAll("'", `'\\''`)}'`);
  await replaceFile(script, `exec ${words.join(' ')} "$@"\n`);
  return ['sh', script];
}

/** Quotes once for the program's arguments and once for the file, which has escapes of its own. */
function quoteForExec(word: string): string {
  if (isPlain(word)) return word;
  const quoted = `"${word.replace(/["`$\\]/g, '\\$&').replaceAll('%', '%%')}"`;
  return quoted.replaceAll('\\', '\\\\');
}
