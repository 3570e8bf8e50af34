/*
 * Finds the file that declares a folder's Python environment, or writes an `environment.yml` if
 * there is none. The folder is checked first, then project files are looked for in the folders
 * that `projectFolders` yields, then uv's traces in the folder itself, and only after that may a
 * file be created. The preparer keeps no record of its own: which notebooks have had their turn is
 * read and written through the options.
 */
import { existsSync } from 'node:fs';
import { stat, writeFile } from 'node:fs/promises';
import { homedir } from 'node:os';
import { isAbsolute, join, resolve } from 'node:path';
import { messageOf } from '@vorn/kernel';
import { projectFolders } from '@vorn/notebook-client';
import type { NotebookEnvironmentOutcome } from '../../contracts';

/** Files that declare a project's Python, the first one first. */
const PROJECT_FILES = ['pyproject.toml', 'pixi.toml', 'environment.yml', 'environment.yaml'];
/**
 * Looked for in the notebook's own folder alone, unlike the project files.
 */
const UV_MARKERS = ['uv.lock', join('.venv', 'pyvenv.cfg')];

interface PreparerOptions {
  /** Whether folders without any get an `environment.yml`. */
  mayCreateFile: () => boolean;
  isPrepared: (notebookId: string) => boolean;
  markPrepared: (notebookId: string) => void;
  home?: string;
}

/** Makes sure, once for each notebook, that all notebooks of a folder find the same Python. */
export class WorkspaceEnvironmentPreparer {
  readonly #options: PreparerOptions;

  constructor(options: PreparerOptions) {
    this.#options = options;
  }

  async prepare({
    notebookId,
    workingDirectory,
  }: {
    notebookId: string;
    workingDirectory: string;
  }): Promise<NotebookEnvironmentOutcome> {
    // Must come before `resolve`, which would quietly turn a relative path into one below the
    // process's current directory.
    const reason = await faultOfFolder(workingDirectory);
    if (reason) return { outcome: 'failed', reason };
    const outcome = await this.#findOrCreate(notebookId, resolve(workingDirectory));
    // A skipped or existing outcome counts as the notebook's turn too. A failure does not, so the
    // next call may still create the file.
    if (outcome.outcome !== 'failed') this.#options.markPrepared(notebookId);
    return outcome;
  }

  async #findOrCreate(notebookId: string, folder: string): Promise<NotebookEnvironmentOutcome> {
    const { home = homedir(), isPrepared, mayCreateFile } = this.#options;
    // The nearest decision is by folder, then by name: the first folder holding any project file
    // ends the search, even if a later folder has a name that stands earlier in the list.
    for (const project of await projectFolders(folder, home)) {
      const file = firstOf(project, PROJECT_FILES);
      if (file) return { outcome: 'existing', path: file };
    }
    const marker = firstOf(folder, UV_MARKERS);
    if (marker) return { outcome: 'uv', path: marker };
    // Asked only after the searches, so a notebook that was prepared before still learns of a file
    // that exists now.
    if (isPrepared(notebookId) || !mayCreateFile()) return { outcome: 'skipped' };

    const path = join(folder, 'environment.yml');
    try {
      // The flag `wx` makes the write fail if the path exists, so a file that appeared since the
      // search is kept and reported as existing instead of being overwritten.
      await writeFile(path, environmentFile(folder), { flag: 'wx' });
      return { outcome: 'created', path };
    } catch (error) {
      if ((error as NodeJS.ErrnoException).code === 'EEXIST') return { outcome: 'existing', path };
      return { outcome: 'failed', reason: `Could not create environment.yml: ${messageOf(error)}` };
    }
  }
}

async function faultOfFolder(folder: string): Promise<string | undefined> {
  if (!isAbsolute(folder)) return 'The workspace directory must be absolute.';
  try {
    return (await stat(folder)).isDirectory() ? undefined : 'The workspace path is not a directory.';
  } catch {
    return 'The workspace directory does not exist.';
  }
}

const firstOf = (folder: string, names: string[]): string | undefined =>
  names.map((name) => join(folder, name)).find((path) => existsSync(path));

/**
 * `JSON.stringify` quotes the path, and YAML reads such a string the same way. A folder named `a
 * "b"` thus becomes `a \"b\"` inside the quotes and does not break the file.
 */
const environmentFile = (folder: string) => `# Notebooks in this folder share one conda environment.
# The environment is built in .conda/ the first time a notebook starts.
channels:
  - defaults
dependencies:
  - ipykernel
prefix: ${JSON.stringify(join(folder, '.conda'))}
`;
