import { existsSync, watch } from 'node:fs';
import { mkdir, readdir, writeFile } from 'node:fs/promises';
import { basename, delimiter, isAbsolute, join, relative } from 'node:path';
import type { PythonInfo } from '@vorn/notebook-client/protocol';
import { readText } from '@vorn/kernel/files';
import { projectFolders } from '@vorn/notebook-client';
import { defaultDataFolder } from '../places';
import { runPython } from './runPython';

export interface Python extends PythonInfo {
  /** The folder that it lies in with its packages; null for one of the system. */
  environment: string | null;
  /** Whether all folders without a Python of their own have it. */
  isShared?: boolean;
}

interface SystemPython extends Python {
  /** Whether pip must not install into it: the system's own programs need it as it is. */
  refusesPackages: boolean;
}

const ENVIRONMENT_FILES = ['environment.yml', 'environment.yaml'];

const pythonIn = (environment: string) => join(environment, 'bin/python');

/** The project's `environment.yml`, if it has one. */
export const findEnvironmentFile = async (folder: string): Promise<string | undefined> =>
  (await projectFolders(folder))
    .flatMap((project) => ENVIRONMENT_FILES.map((name) => join(project, name)))
    .find((file) => existsSync(file));

/** Programs write files in several steps. */
const FILE_SETTLE_MS = 100;

/** Tells when an `environment.yml` of the project comes, changes or goes. */
export async function watchEnvironmentFiles(folder: string, signal: AbortSignal, onChange: () => void) {
  let timer: NodeJS.Timeout | undefined;
  for (const project of await projectFolders(folder)) {
    try {
      const watcher = watch(project, { persistent: false, signal }, (_event, name) => {
        if (!ENVIRONMENT_FILES.includes(name ?? '')) return;
        clearTimeout(timer);
        timer = setTimeout(onChange, FILE_SETTLE_MS).unref();
      });
      watcher.on('error', () => watcher.close());
    } catch {
      // The folder is gone, or not theirs to read. They are looked at again when Python starts.
    }
  }
}

/**
 * The nearest Python on the way up to the project's top, else one of the system. Where an `environment.yml` comes
 * first, it is one that is still to be made: the executable does not exist yet.
 */
export async function findPython(folder: string): Promise<Python | undefined> {
  for (const project of await projectFolders(folder)) {
    const name = basename(project);
    for (const environment of ['.conda', '.venv', 'venv'].map((kind) => join(project, kind))) {
      const executable = pythonIn(environment);
      const version = existsSync(executable) && (await versionIn(environment));
      if (version) return { name, version, executable, environment };
    }
    if (ENVIRONMENT_FILES.some((file) => existsSync(join(project, file)))) {
      const system = await findSystemPython();
      return system && newPython(project, system);
    }
  }
  const system = await findSystemPython();
  return system?.refusesPackages ? besideSystem(system) : system;
}

/**
 * Sees the system's packages, and takes those that it refuses. It lies in no project: there it would come before an
 * environment that somebody makes later.
 */
function besideSystem(system: Python): Python {
  const [major, minor] = system.version.split('.');
  const folder = join(defaultDataFolder(), `python${major}.${minor}`);
  return { ...newPython(folder, system), name: system.name, isShared: true };
}

/** The Python that a folder would get. */
export function newPython(folder: string, { version }: PythonInfo): Python {
  const environment = join(folder, '.conda');
  return { name: basename(folder), version, executable: pythonIn(environment), environment };
}

/**
 * While it makes an environment, Python keeps the system's packages from it. A full disk, or a computer that goes off, would
 * leave it so.
 */
const MAKE_ENVIRONMENT = `
import sys, venv
class Builder(venv.EnvBuilder):
    def create_configuration(self, context):
        self.system_site_packages = True
        super().create_configuration(context)
Builder(symlinks=True).create(sys.argv[1])
`;

/** Python looks for packages in the folders that such a file names, too. */
const SHARED_PACKAGES = 'shared.pth';

/** Makes the folder of a new Python. It sees the packages of the system's, and its own come first. */
export async function makeEnvironment(environment: string) {
  const system = await findSystemPython();
  if (!system) throw new Error(NO_PYTHON);
  const shared = besideSystem(system).environment!;
  // Before Python is there: it runs notebooks from then on, whatever else fails.
  if (environment !== shared) await seePackages(environment, shared);
  const make = () => runPython(system.executable, ['-c', MAKE_ENVIRONMENT, environment]);
  await make().catch(async () => {
    // Where a disk knows no links, Python fails at this one alone. It makes none where something has the name.
    await mkdir(join(environment, 'lib64'), { recursive: true }).catch(() => {});
    await make();
  });
  // Else a list of changed files would fill up with it.
  await writeFile(join(environment, '.gitignore'), '*\n');
}

/** Cells of a folder may have installed packages in the shared Python before it gets one of its own. */
async function seePackages(environment: string, shared: string) {
  const [packages] = (await packageFolders(shared)).folders;
  if (!packages) return;
  const own = join(environment, relative(shared, packages));
  await mkdir(own, { recursive: true });
  // The second line is for packages that only lead to a project's folder, as "pip install -e" makes them.
  const lines = [packages, `import site; site.addsitedir(${JSON.stringify(packages)})`];
  await writeFile(join(own, SHARED_PACKAGES), lines.join('\n'));
}

/** Starts the Python beside it, wherever the folder is by then. */
const PIP = '#!/bin/sh\nexec "$(dirname "$0")/python" -m pip "$@"\n';

/** `!pip` in a cell would else be another Python's, and install where the notebook never looks. */
export async function addPip(environment: string) {
  // One of conda has its own, and in a `.venv` its owner decides.
  if (basename(environment) !== '.conda' || !existsSync(join(environment, 'pyvenv.cfg'))) return;
  for (const name of ['pip', 'pip3']) {
    // Where nothing can be written, nothing can be installed.
    await writeFile(join(environment, 'bin', name), PIP, { mode: 0o755, flag: 'wx' }).catch(() => {});
  }
}

export const NO_PYTHON = 'No Python was found that can run notebooks. Install the package python3-ipykernel.';

/** Those of the system: the ones on the `PATH`, then its own. On developers' machines the first one is often bare. */
export function systemPythons(): string[] {
  const folders = (process.env.PATH ?? '').split(delimiter).filter(Boolean);
  const candidates = [...folders.map((folder) => join(folder, 'python3')), '/usr/bin/python3'];
  return [...new Set(candidates)].filter((executable) => existsSync(executable));
}

let readyPython: SystemPython | undefined;

/** The first Python of the system that can run notebooks. */
export async function findReadyPython(): Promise<SystemPython | undefined> {
  if (!readyPython || !existsSync(readyPython.executable)) readyPython = await firstSystemPython('ipykernel');
  return readyPython;
}

/** One that can run notebooks, else any: what it lacks can be installed for a folder. */
export const findSystemPython = async (): Promise<SystemPython | undefined> =>
  (await findReadyPython()) ?? firstSystemPython('venv');

async function firstSystemPython(module: string): Promise<SystemPython | undefined> {
  for (const executable of systemPythons()) {
    try {
      const answer = await runPython(executable, ['-c', DESCRIBE, module]);
      return { name: 'Python', executable, environment: null, ...(JSON.parse(answer) as Description) };
    } catch {
      // It does not run, or lacks the module.
    }
  }
  return undefined;
}

type Description = Pick<SystemPython, 'version' | 'refusesPackages'>;

/** An environment that is activated takes packages also where the Python that it was made from refuses them. */
const DESCRIBE = `
import importlib.util, json, os, sys, sysconfig
importlib.util.find_spec(sys.argv[1]) or sys.exit(1)
mark = os.path.join(sysconfig.get_path("stdlib"), "EXTERNALLY-MANAGED")
print(json.dumps({
    "version": "%d.%d.%d" % sys.version_info[:3],
    "refusesPackages": sys.prefix == sys.base_prefix and os.path.exists(mark),
}))
`;

/** What a `.venv` notes of itself. */
const settingsOf = (environment: string) => readText(join(environment, 'pyvenv.cfg'));

/** Read from its files: a folder's own Python runs nothing before somebody runs a cell. */
async function versionIn(environment: string): Promise<string | undefined> {
  const settings = await settingsOf(environment);
  return /^version(?:_info)?\s*=\s*(\d+\.\d+\.\d+)/m.exec(settings)?.[1] ?? (await libraryOf(environment))?.version;
}

/** The folder of its modules, whose name tells the version. */
async function libraryOf(environment: string): Promise<{ folder: string; version: string } | undefined> {
  const names = await readdir(join(environment, 'lib')).catch(() => []);
  // Conda lets `python3.1` lead to that of a later version, such as `python3.11`.
  const name = names
    .filter((candidate) => /^python\d+\.\d+$/.test(candidate))
    .toSorted()
    .at(-1);
  return name === undefined
    ? undefined
    : { folder: join(environment, 'lib', name), version: name.slice('python'.length) };
}

/** Where its packages lie. */
export async function packageFolders(environment: string): Promise<{ folders: string[]; seesSystem: boolean }> {
  const library = await libraryOf(environment);
  const settings = await settingsOf(environment);
  const own = library && join(library.folder, 'site-packages');
  return {
    folders: own ? [own, ...(await readText(join(own, SHARED_PACKAGES))).split('\n').filter(isAbsolute)] : [],
    seesSystem: /^include-system-site-packages\s*=\s*true/m.test(settings),
  };
}
