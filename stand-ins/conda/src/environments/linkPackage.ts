/*
 * Writes a package's files below an environment's folder and answers their paths relative to it,
 * which `applyChange` records and later uses to remove them. Python becomes links and settings, a
 * program becomes one link, and other packages become a small module, except pip, which gets no
 * files.
 */
import { mkdir, rm, symlink, writeFile } from 'node:fs/promises';
import { basename, dirname, join } from 'node:path';
import { findPythons } from '../pythons';
import type { PackageRecord } from '../records';

/** The folder of a Python's modules is named after it. */
export const pythonFolderOf = ({ version }: PackageRecord): string => `python${/^\d+\.\d+/.exec(version)?.[0]}`;

/** Puts a package into an environment, and answers its files. */
export async function linkPackage(prefix: string, record: PackageRecord, pythonFolder: string): Promise<string[]> {
  if (record.name === 'python') return linkPython(prefix, record, pythonFolder);
  if (record.program !== undefined) return linkProgram(prefix, record.program);
  // Python brings its own. A sample of it would stand in the way.
  if (record.name === 'pip') return [];
  // pillow names its module `PIL`; msgpack-numpy names none and becomes `msgpack_numpy`, since a
  // hyphen cannot stand in an import.
  const { name, version, module = name.replaceAll('-', '_'), summary = name } = record;
  const file = `lib/${pythonFolder}/site-packages/${module}.py`;
  const lines = [`"""${summary}. A sample that only knows its version."""`, '', `__version__ = "${version}"`, ''];
  await write(prefix, file, lines.join('\n'));
  return [file];
}

async function linkProgram(prefix: string, program: string): Promise<string[]> {
  const file = `bin/${basename(program)}`;
  await mkdir(join(prefix, 'bin'), { recursive: true });
  // `symlink` fails where something already exists, so an earlier link has to go first.
  await rm(join(prefix, file), { force: true });
  await symlink(program, join(prefix, file));
  return [file];
}

/** A Python of this computer, in the form of a virtual environment. */
async function linkPython(prefix: string, { version }: PackageRecord, pythonFolder: string): Promise<string[]> {
  const python = (await findPythons()).find((candidate) => candidate.version === version);
  if (!python) throw new Error(`Python ${version} is no longer on this computer.`);
  const files = ['bin/python', 'bin/python3', `bin/${pythonFolder}`];
  await mkdir(join(prefix, 'bin'), { recursive: true });
  for (const [index, file] of files.entries()) {
    await rm(join(prefix, file), { force: true });
    // Only `bin/python` points out of the environment; the other two point at the `python` beside
    // them.
    await symlink(index === 0 ? python.executable : 'python', join(prefix, file));
  }
  const settings = {
    home: dirname(python.executable),
    'include-system-site-packages': 'false',
    version,
    executable: python.executable,
  };
  const lines = Object.entries(settings).map(([name, value]) => `${name} = ${value}\n`);
  // Python looks for this file near its executable, and takes the folder as a virtual environment
  // because of it.
  await write(prefix, 'pyvenv.cfg', lines.join(''));
  const pipFile = `lib/${pythonFolder}/site-packages/pip.pth`;
  // Python adds the folder named in a `.pth` file to its import path. Without `python.pip` the
  // line is blank and is skipped.
  await write(prefix, pipFile, `${python.pip ?? ''}\n`);
  return [...files, 'pyvenv.cfg', pipFile];
}

async function write(prefix: string, file: string, text: string): Promise<void> {
  await mkdir(dirname(join(prefix, file)), { recursive: true });
  await writeFile(join(prefix, file), text);
}
