import { useQuery } from '@tanstack/react-query';
import { useMemo } from 'react';
import type { CondaPackage } from '../../contracts';
import { condaQueryOptions, useCondaMethods } from '../data/conda';
import { findNewerVersions, isPipPackage, toUpdateCandidate } from './updates';

/** As many as one search answers. */
const MAX_NAMES = 500;

/** Which of the installed packages have newer versions. All are looked up at once. */
export function usePackageUpdates(installed: readonly CondaPackage[]) {
  const names = installed
    .filter((pkg) => !isPipPackage(pkg))
    .map(({ name }) => name)
    .slice(0, MAX_NAMES);
  const lookup = useQuery({
    ...condaQueryOptions(useCondaMethods(), 'findRepodata', { names, limit: MAX_NAMES }),
    enabled: names.length > 0,
  });
  const newer = useMemo(() => findNewerVersions(lookup.data, installed), [lookup.data, installed]);
  return {
    newer,
    candidates: installed.filter(({ name }) => newer.has(name)).map((pkg) => toUpdateCandidate(pkg, newer)),
    isChecking: names.length > 0 && lookup.isPending,
  };
}
