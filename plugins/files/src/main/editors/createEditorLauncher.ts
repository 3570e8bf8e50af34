/*
 * Looks for known editors on the search path and starts one with a file. Both methods search anew
 * on each call, so an editor that was removed after listing is noticed when it is opened.
 */
import { spawn } from 'node:child_process';
import { constants } from 'node:fs';
import { access } from 'node:fs/promises';
import { delimiter, join } from 'node:path';
import { KernelError } from '@vorn/kernel';
import { EXTERNAL_EDITORS, type ExternalEditorId } from '../../contracts';

export interface EditorLauncher {
  listAvailable(): Promise<Iterable<ExternalEditorId>>;
  /** Settles once the editor has started. */
  open(editor: ExternalEditorId, path: string): Promise<void>;
}

async function findOnPath(commands: readonly string[]): Promise<string | undefined> {
  // Windows tells programs by their suffix, so code is tried there as code.exe and then code.cmd.
  const suffixes = process.platform === 'win32' ? ['.exe', '.cmd'] : [''];
  for (const command of commands) {
    // Empty parts of PATH are dropped, or join would yield a bare name that is looked up in the
    // current folder.
    for (const folder of (process.env.PATH ?? '').split(delimiter).filter(Boolean)) {
      for (const suffix of suffixes) {
        const file = join(folder, command + suffix);
        const isThere = await access(file, constants.X_OK).then(
          () => true,
          () => false,
        );
        if (isThere) return file;
      }
    }
  }
  return undefined;
}

/** Finds the editors of this machine on the search path, and hands files to them. */
export function createEditorLauncher(): EditorLauncher {
  return {
    async listAvailable() {
      const found = await Promise.all(EXTERNAL_EDITORS.map(({ commands }) => findOnPath(commands)));
      return EXTERNAL_EDITORS.filter((_editor, index) => found[index]).map(({ id }) => id);
    },
    async open(editor, path) {
      const entry = EXTERNAL_EDITORS.find(({ id }) => id === editor);
      const program = entry && (await findOnPath(entry.commands));
      if (!program) throw new KernelError('BUSINESS', `${entry?.label ?? 'The editor'} is not installed any more.`);
      const child = spawn(program, [...entry.baseArgs, path], { detached: true, stdio: 'ignore' });
      // spawn reports a failed start by an event and not by throwing, so the first of the two
      // events decides.
      await new Promise<void>((resolve, reject) => {
        child.once('spawn', resolve);
        child.once('error', (error) =>
          reject(new KernelError('BUSINESS', `${entry.label} could not be started.`, { cause: error })),
        );
      });
      // Together with detached and the ignored streams this lets the program end while the editor
      // runs on.
      child.unref();
    },
  };
}
