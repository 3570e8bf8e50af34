import { readdir, readFile } from 'node:fs/promises';
import { join } from 'node:path';
import type { PackageRecord } from '../records';

/** A package in an environment, as `conda-meta` tells of it. */
export interface InstalledPackage extends PackageRecord {
  /** All that belongs to it, relative to the environment. */
  files: string[];
  /** What was asked for; absent for what only came along. */
  requested_spec?: string;
}

export const metaFileOf = ({ name, version, build }: PackageRecord): string =>
  `conda-meta/${name}-${version}-${build}.json`;

export async function readInstalled(prefix: string): Promise<InstalledPackage[]> {
  const folder = join(prefix, 'conda-meta');
  const names = (await readdir(folder)).filter((name) => name.endsWith('.json')).sort();
  return Promise.all(names.map(async (name) => JSON.parse(await readFile(join(folder, name), 'utf8'))));
}

/** What pip put there, by its own notes. */
export async function readPipPackages(prefix: string): Promise<{ name: string; version: string }[]> {
  const packages = [];
  for (const python of await readdir(join(prefix, 'lib')).catch(() => [])) {
    const folder = join(prefix, 'lib', python, 'site-packages');
    for (const entry of await readdir(folder).catch(() => [])) {
      if (!entry.endsWith('.dist-info')) continue;
      const metadata = await readFile(join(folder, entry, 'METADATA'), 'utf8').catch(() => '');
      const field = (name: string) => new RegExp(`^${name}: (.+)$`, 'm').exec(metadata)?.[1]?.trim();
      const [name, version] = [field('Name'), field('Version')];
      if (name && version) packages.push({ name, version });
    }
  }
  return packages;
}
