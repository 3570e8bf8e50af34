import { execFile } from 'node:child_process';
import { isAbsolute, join } from 'node:path';
import { homedir } from 'node:os';
import type { FileFilter, OpenDialogOptions, SaveDialogOptions } from '../DesktopShell';

/** A sign that no path can hold: Linux allows everything else in a name. */
const SEPARATOR = '/\n/';

/** Answers undefined where the dialog program is missing; no paths when the person cancels. */
export function openWithSystem(options: OpenDialogOptions): Promise<string[] | undefined> {
  return runDialog([
    ...sharedArguments(options, options.directory ? 'Choose folder' : 'Open file'),
    ...(options.directory ? ['--directory'] : []),
    ...(options.multiple ? ['--multiple', `--separator=${SEPARATOR}`] : []),
  ]);
}

export async function saveWithSystem(options: SaveDialogOptions): Promise<string[] | undefined> {
  // Version 4 asks by itself before it replaces a file, and still takes the option of version 3.
  return runDialog([...sharedArguments(options, 'Save as'), '--save', '--confirm-overwrite']);
}

function sharedArguments({ title, defaultPath, filters = [] }: OpenDialogOptions, fallbackTitle: string): string[] {
  const start = defaultPath && (isAbsolute(defaultPath) ? defaultPath : join(homedir(), defaultPath));
  return [
    '--file-selection',
    `--title=${title ?? fallbackTitle}`,
    ...(start ? [`--filename=${start}`] : []),
    ...filters.map((filter) => `--file-filter=${filter.name} | ${patternsOf(filter)}`),
  ];
}

const patternsOf = ({ extensions }: FileFilter) =>
  extensions.map((extension) => (extension === '*' ? '*' : `*.${extension}`)).join(' ');

function runDialog(args: string[]): Promise<string[] | undefined> {
  return new Promise((resolve, reject) => {
    execFile('zenity', args, (error, output, complaint) => {
      const code = (error as NodeJS.ErrnoException | null)?.code as string | number | undefined;
      if (code === 'ENOENT') resolve(undefined);
      else if (code === 1) resolve([]);
      else if (error) reject(new Error(complaint.trim() || error.message));
      else resolve(output.replace(/\n$/, '').split(SEPARATOR).filter(Boolean));
    });
  });
}
