import { type ChildProcess, execFile } from 'node:child_process';
import { stat } from 'node:fs/promises';
import { homedir } from 'node:os';
import { join, resolve } from 'node:path';
import { unicodeNames } from '../desktop/unicodeNames';
import type { FileFilter, OpenDialogOptions, SaveDialogOptions } from '../DesktopShell';

/** A sign that no path can hold: Linux allows everything else in a name. */
const SEPARATOR = '/\n/';

/** Answers undefined where the dialog program is missing; no paths when the person cancels. */
export async function openWithSystem(options: OpenDialogOptions): Promise<string[] | undefined> {
  return runDialog([
    ...(await sharedArguments(options, options.directory ? 'Choose folder' : 'Open file')),
    ...(options.directory ? ['--directory'] : []),
    ...(options.multiple ? ['--multiple', `--separator=${SEPARATOR}`] : []),
  ]);
}

export async function saveWithSystem(options: SaveDialogOptions): Promise<string[] | undefined> {
  // Version 4 asks by itself before it replaces a file, and still takes the option of version 3.
  return runDialog([...(await sharedArguments(options, 'Save as')), '--save', '--confirm-overwrite']);
}

async function sharedArguments(
  { title, defaultPath, filters = [] }: OpenDialogOptions,
  fallbackTitle: string,
): Promise<string[]> {
  // Without a start the dialog shows recent files: no folder to choose, and a typed path is not taken.
  const start = await startOf(resolve(homedir(), defaultPath ?? ''));
  return [
    '--file-selection',
    `--title=${title ?? fallbackTitle}`,
    `--filename=${start}`,
    ...filters.map((filter) => `--file-filter=${filter.name} | ${patternsOf(filter)}`),
  ];
}

/** A folder is shown from inside only when its path ends with a slash. */
async function startOf(path: string): Promise<string> {
  const found = await stat(path).catch(() => undefined);
  return found?.isDirectory() ? join(path, '/') : path;
}

const patternsOf = ({ extensions }: FileFilter) =>
  extensions.map((extension) => (extension === '*' ? '*' : `*.${extension}`)).join(' ');

let latest: { question: string; dialog: ChildProcess } | undefined;

async function runDialog(args: string[]): Promise<string[] | undefined> {
  const env = { ...process.env, ...(await unicodeNames()) };
  const question = args.join('\n');
  // A double click asks twice: the new dialog takes the first one's place.
  if (latest?.question === question) latest.dialog.kill();
  return new Promise((resolve, reject) => {
    const dialog = execFile('zenity', args, { env }, (error, output, complaint) => {
      const code = (error as NodeJS.ErrnoException | null)?.code as string | number | undefined;
      if (code === 'ENOENT') resolve(undefined);
      else if (code === 1 || dialog.killed) resolve([]);
      else if (error) reject(new Error(complaint.trim() || error.message));
      else resolve(output.replace(/\n$/, '').split(SEPARATOR).filter(Boolean));
    });
    latest = { question, dialog };
  });
}
