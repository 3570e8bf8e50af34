/*
 * Keeps the selected package names in React state and derives the selected packages, and the flags
 * for all and some, from the visible rows on each render.
 */
import { useState } from 'react';
import type { CondaPackage } from '../../contracts';

const none: ReadonlySet<string> = new Set();

/** Which of the installed packages are selected. What a search hides stays selected, but counts only once it shows. */
export function useInstalledSelection(visible: readonly CondaPackage[]) {
  const [selectedNames, setSelectedNames] = useState(none);
  const selectedPackages = visible.filter(({ name }) => selectedNames.has(name));
  // Without the length check an empty table would count as fully selected, as 0 equals 0.
  const allSelected = visible.length > 0 && selectedPackages.length === visible.length;
  return {
    selectedNames,
    selectedPackages,
    allSelected,
    someSelected: !allSelected && selectedPackages.length > 0,
    toggle: (name: string) =>
      setSelectedNames((before) => {
        // A fresh copy, since React skips the update when it gets the same object back.
        const after = new Set(before);
        if (!after.delete(name)) after.add(name);
        return after;
      }),
    toggleAll: () => setSelectedNames(allSelected ? none : new Set(visible.map(({ name }) => name))),
    clear: () => setSelectedNames(none),
  };
}

export type PackageSelection = ReturnType<typeof useInstalledSelection>;
