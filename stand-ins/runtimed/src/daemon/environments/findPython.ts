import { execFile } from 'node:child_process';
import { basename, delimiter, dirname, join } from 'node:path';
import { promisify } from 'node:util';
import type { PythonInfo } from '../../protocol';
import { exists, projectFolders } from './projectFolders';

const run = promisify(execFile);

export interface Python extends PythonInfo {
  /** Its `.conda` or `.venv`; null for one of the system. */
  environment: string | null;
}

/** The folder's own Python, else the first of the system that can run notebooks. */
export async function findPython(folder: string): Promise<Python | undefined> {
  for (const project of await projectFolders(folder)) {
    for (const name of ['.conda', '.venv']) {
      const environment = join(project, name);
      const executable = join(environment, 'bin/python');
      if (!(await exists(executable))) continue;
      const version = await versionOf(executable);
      if (version) return { name: basename(project), version, executable, environment };
    }
  }
  return findSystemPython();
}

/** The first of those on the `PATH`, and the system's own, that can run notebooks. */
export async function findSystemPython(): Promise<Python | undefined> {
  const folders = (process.env.PATH ?? '').split(delimiter).filter(Boolean);
  const candidates = new Set([...folders.map((folder) => join(folder, 'python3')), '/usr/bin/python3']);
  for (const executable of candidates) {
    if (!(await exists(executable))) continue;
    const version = await versionOf(executable, 'import ipykernel; ');
    if (version) return { name: 'Python', version, executable, environment: null };
  }
  return undefined;
}

async function versionOf(executable: string, first = ''): Promise<string | undefined> {
  const code = `${first}import sys; print("%d.%d.%d" % sys.version_info[:3])`;
  try {
    const { stdout } = await run(executable, ['-c', code], { cwd: dirname(executable), timeout: 20_000 });
    return stdout.trim();
  } catch {
    return undefined;
  }
}
