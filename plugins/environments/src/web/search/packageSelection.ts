/*
 * Keeps the choice of packages for the search table and the panel beside it, and works out the
 * size text of a row. Two states are held together: the packages chosen, and the version each row
 * shows even when it is not chosen. Changing a version writes to both, and ticking a row copies
 * its version into the choice.
 */
import { useState } from 'react';
import type { RepodataPackage } from '../../contracts';

/** A package to install. Without a version it is the newest. */
export interface SelectedPackage {
  name: string;
  version: string | null;
}

/** As conda is asked for it. */
export const toMatchSpec = ({ name, version }: SelectedPackage): string => (version ? `${name}=${version}` : name);

/** What is chosen in a search, and the version that each row shows, chosen or not. */
export function usePackageSelection(preset: readonly SelectedPackage[] = []) {
  // The preset counts on the first render alone; a later change to it has no effect.
  const [selected, setSelected] = useState(preset);
  const [rowVersions, setRowVersions] = useState<ReadonlyMap<string, string | null>>(
    () => new Map(preset.map(({ name, version }) => [name, version])),
  );
  return {
    selected,
    has: (name: string) => selected.some((entry) => entry.name === name),
    // Null covers both a row that was never touched and one set back to the newest version.
    rowVersion: (name: string) => rowVersions.get(name) ?? null,
    // The row keeps its version, so ticking the package again brings back the one chosen before.
    remove: (name: string) => setSelected((before) => before.filter((entry) => entry.name !== name)),
    toggle: ({ name }: RepodataPackage) =>
      setSelected((before) =>
        before.some((entry) => entry.name === name)
          ? before.filter((entry) => entry.name !== name)
          : [...before, { name, version: rowVersions.get(name) ?? null }],
      ),
    changeVersion({ name }: RepodataPackage, version: string | null): void {
      setRowVersions((before) => new Map(before).set(name, version));
      // Updates a package that is chosen already and does not add one that is not.
      setSelected((before) => before.map((entry) => (entry.name === name ? { name, version } : entry)));
    },
    // Empties the choice instead of going back to the preset.
    reset(): void {
      setSelected([]);
      setRowVersions(new Map());
    },
  };
}

export type PackageSelection = ReturnType<typeof usePackageSelection>;

const UNITS = ['B', 'KB', 'MB', 'GB'];

export function formatPackageSize(bytes: number | undefined): string {
  // Unknown and zero sizes get a dash.
  if (!bytes || bytes <= 0) return '—';
  let size = bytes;
  let unit = 0;
  // For 1536 one division gives 1.5 and the unit KB. The loop stops at the last unit, so larger
  // sizes stay in GB.
  for (; size >= 1024 && unit < UNITS.length - 1; unit++) size /= 1024;
  return `${unit === 0 ? size : size.toFixed(1)} ${UNITS[unit]}`;
}

/** The size of the version that a row shows. */
export function packageRowSize({ version, versions }: RepodataPackage, rowVersion: string | null): number | undefined {
  const sizeOf = (wanted: string | null) => versions.find((entry) => entry.version === wanted);
  // Without a chosen version the package's own is looked up, then the first entry is used. A
  // chosen version that is not listed gives undefined, with no fallback.
  return (rowVersion === null ? (sizeOf(version) ?? versions[0]) : sizeOf(rowVersion))?.size;
}
