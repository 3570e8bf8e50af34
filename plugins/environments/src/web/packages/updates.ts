import type { CondaPackage, RepodataFindResult } from '../../contracts';

/** An installed package with the newer versions that there are, the newest first. */
export interface UpdateCandidate {
  pkg: CondaPackage;
  latestVersion?: string;
  availableVersions: readonly string[];
}

/** The newer versions of each package that has any, the newest first. */
export type NewerVersions = ReadonlyMap<string, readonly string[]>;

export const isPipPackage = ({ channel }: Pick<CondaPackage, 'channel'>): boolean => channel === 'pypi';

/** A plain order by numbers and letters, which is enough to tell that there is something newer. */
export function isNewerVersion(a: string, b: string): boolean {
  const [partsA, partsB] = [a, b].map((version) => version.split(/[._-]/)) as [string[], string[]];
  for (let index = 0; index < Math.max(partsA.length, partsB.length); index++) {
    const [partA, partB] = [partsA[index], partsB[index]];
    if (partA === undefined || partB === undefined) return partB === undefined;
    const [isNumberA, isNumberB] = [partA, partB].map((part) => /^\d+$/.test(part));
    if (isNumberA !== isNumberB) return isNumberA === true;
    if (isNumberA && Number(partA) !== Number(partB)) return Number(partA) > Number(partB);
    if (!isNumberA && partA !== partB) return partA > partB;
  }
  return false;
}

export function findNewerVersions(
  found: RepodataFindResult | undefined,
  installed: readonly CondaPackage[],
): NewerVersions {
  const installedVersions = new Map(installed.map(({ name, version }) => [name, version]));
  const newer = new Map<string, readonly string[]>();
  for (const { name, versions } of found?.packages ?? []) {
    const own = installedVersions.get(name);
    if (own === undefined) continue;
    const above = versions.map(({ version }) => version).filter((version) => isNewerVersion(version, own));
    if (above.length > 0) newer.set(name, above);
  }
  return newer;
}

export function toUpdateCandidate(pkg: CondaPackage, newer: NewerVersions): UpdateCandidate {
  const availableVersions = newer.get(pkg.name) ?? [];
  const [latestVersion] = availableVersions;
  return { pkg, availableVersions, ...(latestVersion !== undefined && { latestVersion }) };
}
