import type { YNotebook } from '@jupyter/ydoc';
import { readSmallFile, readText } from '@vorn/kernel/files';
import { parse } from 'yaml';
import { findEnvironmentFile, systemPythons } from './findPython';
import { PythonError, runPython } from './runPython';

/** Packages as they were written, by whose names they are written in. */
export interface DeclaredPackages {
  conda: string[];
  pypi: string[];
}

const textsIn = (value: unknown): string[] =>
  Array.isArray(value) ? value.filter((item): item is string => typeof item === 'string') : [];

/** What the notebook and the project's `environment.yml` name. */
export async function declaredPackages(notebook: YNotebook, folder: string): Promise<DeclaredPackages> {
  const { conda, uv } = (notebook.getMetadata() ?? {}) as Record<string, { dependencies?: unknown } | undefined>;
  const file = await findEnvironmentFile(folder);
  const listed = file ? await readDependencies(file) : [];
  const pip = listed.flatMap((item) => textsIn((item as { pip?: unknown } | null)?.pip));
  return {
    conda: [...new Set([...textsIn(conda?.dependencies), ...textsIn(listed)])],
    pypi: [...new Set([...textsIn(uv?.dependencies), ...pip])],
  };
}

async function readDependencies(file: string): Promise<unknown[]> {
  try {
    const { dependencies } = parse(await readText(file)) as { dependencies?: unknown };
    return Array.isArray(dependencies) ? dependencies : [];
  } catch {
    // Half written, or not theirs to read: whoever edits it sees what is wrong there.
    return [];
  }
}

/** Packages that the two indexes name differently. */
const PYPI_NAMES = new Map([
  ['pytorch', 'torch'],
  ['py-opencv', 'opencv-python'],
  ['opencv', 'opencv-python'],
  ['matplotlib-base', 'matplotlib'],
  ['pytables', 'tables'],
]);
/** Not packages of Python. */
const NO_PACKAGES = ['python', 'pip', 'nodejs', 'r-base'];

/** How PyPI names a package of conda: `conda-forge::numpy=1.26` is `numpy==1.26.*`. Undefined for what it lacks. */
export function toRequirement(spec: string): string | undefined {
  const [, name = '', constraint = ''] = /^(?:.*::)?\s*([\w.-]+)\s*(.*)$/s.exec(spec.trim()) ?? [];
  if (name === '' || NO_PACKAGES.includes(name.toLowerCase())) return undefined;
  const [, exact, version] = /^(==?)?\s*(\d[^\s=,]*)/.exec(constraint) ?? [];
  const wanted = version === undefined ? constraint.replaceAll(' ', '') : wantedVersion(exact === '==', version);
  return (PYPI_NAMES.get(name.toLowerCase()) ?? name) + wanted;
}

const wantedVersion = (isExact: boolean, version: string) =>
  isExact || version.endsWith('*') ? `==${version}` : `==${version}.*`;

/** Without it there are no notebooks, so it needs no mention. */
export const KERNEL_PACKAGE = 'ipykernel';

/** As it was written, and as PyPI names it. */
export interface MissingPackage {
  spec: string;
  requirement: string;
}

/** Who tells which packages there are: a Python of its own, or another one that looks into these folders. */
export interface PackageSource {
  executable: string;
  folders?: string[];
  seesSystem?: boolean;
}

/** Runs a script that finds `paths` and `wanted` set. */
const askPackages = async (
  { executable, folders = [], seesSystem = true }: PackageSource,
  script: string,
  wanted: string[] = [],
): Promise<unknown> =>
  JSON.parse(
    await runPython(executable, ['-c', PREPARE + script], { input: JSON.stringify({ folders, seesSystem, wanted }) }),
  );

const PREPARE = `
import json, os, re, sys
from importlib.metadata import PathDistribution, distributions

# A project may bring links in place of files. What has no end is no regular file, or says that it is empty.
def read_text(self, name, read=PathDistribution.read_text):
    path = str(self._path.joinpath(name))
    is_small_file = os.path.isfile(path) and 0 < os.path.getsize(path) < 2**22
    return read(self, name) if is_small_file else ""

PathDistribution.read_text = read_text
asked = json.load(sys.stdin)
paths = [*filter(os.path.isdir, asked["folders"])] + (sys.path if asked["seesSystem"] else [])
wanted = asked["wanted"]
`;

/** The packages that this Python lacks or has in another version. */
export async function missingPackages(
  source: PackageSource,
  { conda, pypi }: DeclaredPackages,
): Promise<MissingPackage[]> {
  const wanted = [
    ...conda.map((spec) => ({ spec, requirement: toRequirement(spec) })),
    ...pypi.map((spec) => ({ spec, requirement: spec })),
  ].filter((item): item is MissingPackage => item.requirement !== undefined);
  wanted.push({ spec: KERNEL_PACKAGE, requirement: KERNEL_PACKAGE });
  const requirements = wanted.map(({ requirement }) => requirement);
  const missing = new Set((await askPackages(source, FIND_MISSING, requirements)) as string[]);
  return wanted.filter(({ requirement }) => missing.delete(requirement));
}

const FIND_MISSING = `
try:
    from packaging.requirements import Requirement
except ImportError:
    Requirement = None

def is_missing(text):
    name = re.match(r"[\\w.-]*", text).group()
    found = name and next(iter(distributions(name=name, path=paths)), None)
    version = found and found.metadata["Version"]
    if not version:
        return True
    try:
        return Requirement is not None and not Requirement(text).specifier.contains(version, prereleases=True)
    except ValueError:
        return False

json.dump([text for text in wanted if is_missing(text)], sys.stdout)
`;

export interface Installation {
  /** What went wrong, if anything did. */
  failure?: string;
  /** PyPI does not have these: many packages of conda are not for Python at all. */
  unknown: string[];
}

/** Installs into the Python of an environment: all, or without those that PyPI does not have. */
export async function installPackages(
  python: string,
  requirements: string[],
  signal: AbortSignal,
): Promise<Installation> {
  const pip = await findPip(python);
  const unknown: string[] = [];
  let failure: string | undefined;
  for (;;) {
    const left = requirements.filter((requirement) => !unknown.includes(requirement));
    if (left.length === 0) return { failure, unknown };
    try {
      await runPython(pip.executable, [...pip.args, ...INSTALL, ...left], { signal });
      return { failure, unknown };
    } catch (error) {
      if (!(error instanceof PythonError)) throw error;
      const { message, output } = error;
      failure ??= message;
      const [, name] = /No matching distribution found for ([\w.-]+)/.exec(message) ?? [];
      const missing = left.find((requirement) => name !== undefined && requirement.startsWith(name));
      // Without a connection pip says the same of every package.
      if (!missing || /connection/i.test(output)) return { failure, unknown: [] };
      unknown.push(missing);
    }
  }
}

const INSTALL = ['install', '--quiet', '--disable-pip-version-check', '--no-input', '--'];

/** Its own comes first: those of older systems cannot install for another Python. */
async function findPip(python: string): Promise<{ executable: string; args: string[] }> {
  if (await hasPip(python)) return { executable: python, args: ['-m', 'pip'] };
  const executable = (await Promise.all(systemPythons().map(hasPip))).find(Boolean);
  if (!executable) throw new Error('Packages cannot be installed: install the package python3-pip first.');
  return { executable, args: ['-m', 'pip', '--python', python] };
}

const hasPip = (executable: string): Promise<string | undefined> =>
  runPython(executable, ['-m', 'pip', '--version']).then(
    () => executable,
    () => undefined,
  );

/** All packages that this Python sees, sorted by name. */
export const listPackages = async (source: PackageSource) =>
  (await askPackages(source, LIST_PACKAGES)) as { name: string; version: string }[];

const LIST_PACKAGES = `
found = {}
for distribution in distributions(path=paths):
    name = distribution.metadata["Name"]
    if name:
        found.setdefault(name.lower(), {"name": name, "version": distribution.version})
json.dump([found[name] for name in sorted(found)], sys.stdout)
`;

/** That of plotly has 5 MB. */
const LARGEST_SCRIPT_BYTES = 32 * 1024 * 1024;

/** What plotly brings along for pages that draw its plots. */
export async function readPlotScript(source: PackageSource): Promise<string | null> {
  const file = (await askPackages(source, FIND_PLOT_SCRIPT)) as string | null;
  return file === null ? null : (await readSmallFile(file, LARGEST_SCRIPT_BYTES)).toString();
}

/**
 * The result that is drawn gets the script to read. Package managers make links to files of the same name; a stranger's project
 * may have one to anything.
 */
const FIND_PLOT_SCRIPT = `
name = "plotly.min.js"
files = [os.path.realpath(os.path.join(path, "plotly/package_data", name)) for path in paths]
json.dump(next((file for file in files if os.path.basename(file) == name and os.path.exists(file)), None), sys.stdout)
`;
