import { execFile } from 'node:child_process';
import { existsSync } from 'node:fs';
import { readdir, realpath } from 'node:fs/promises';
import { homedir } from 'node:os';
import { delimiter, join } from 'node:path';
import { setTimeout as sleep } from 'node:timers/promises';
import { promisify } from 'node:util';

export interface Python {
  version: string;
  executable: string;
  /** A copy of pip that Python can load as it is, where there is one. */
  pip?: string;
}

const run = promisify(execFile);

// What stands on the PATH may be a script or belong to a virtual environment: only Python itself knows where it is. Pip
// comes with it, or in a package of the system.
const QUESTION = `
import glob, json, os, platform, sys, sysconfig
folder = sysconfig.get_config_var('WHEEL_PKG_DIR') or os.path.join(os.path.dirname(os.__file__), 'ensurepip', '_bundled')
pips = glob.glob(os.path.join(folder, 'pip-*.whl'))
executable = getattr(sys, '_base_executable', None) or sys.executable
print(json.dumps({'version': platform.python_version(), 'executable': executable, 'pip': (pips or [None])[0]}))
`;

let found: Promise<readonly Python[]> | undefined;

/** Every Python 3 of this computer, the oldest first. */
export function findPythons(): Promise<readonly Python[]> {
  found ??= search().catch((error: unknown) => {
    found = undefined;
    throw error;
  });
  return found;
}

async function search(): Promise<readonly Python[]> {
  const { PATH = '', PYENV_ROOT = join(homedir(), '.pyenv'), RUNTIMED_PYTHON_SETUP: setup } = process.env;
  // On a fresh machine Python, or its pip, is still being installed as long as this file exists.
  while (setup && existsSync(setup)) await sleep(500);
  const installed = [
    ...(await childrenOf(join(PYENV_ROOT, 'versions'))),
    ...(await childrenOf(join(homedir(), '.local/share/uv/python'))),
  ].map((folder) => join(folder, 'bin'));
  // pyenv's scripts lead to the Pythons in its folder, slowly.
  const onPath = PATH.split(delimiter).filter((folder) => folder !== '' && folder !== join(PYENV_ROOT, 'shims'));
  const files = (await Promise.all([...onPath, '/usr/bin', ...installed].map(childrenOf))).flat();
  const named = files.filter((path) => /\/python3(\.\d+)?$/.test(path));
  const programs = new Set(await Promise.all(named.map((path) => realpath(path).catch(() => path))));
  const answers = await Promise.all([...programs].map(ask));
  // A busy computer keeps them all waiting. The next request asks them again.
  if (programs.size > 0 && !answers.some(Boolean)) throw new Error('No Python of this computer answered in time.');
  const byVersion = new Map<string, Python>();
  for (const python of answers) if (python && !byVersion.has(python.version)) byVersion.set(python.version, python);
  return [...byVersion.values()].sort((a, b) => a.version.localeCompare(b.version, 'en', { numeric: true }));
}

async function childrenOf(folder: string): Promise<string[]> {
  const names = await readdir(folder).catch(() => []);
  return names.map((name) => join(folder, name));
}

async function ask(program: string): Promise<Python | undefined> {
  try {
    const { stdout } = await run(program, ['-I', '-c', QUESTION], { timeout: 20_000 });
    const { pip, ...python } = JSON.parse(stdout) as Python & { pip: string | null };
    return { ...python, ...(pip !== null && { pip }) };
  } catch {
    // One that does not run is none.
    return undefined;
  }
}
