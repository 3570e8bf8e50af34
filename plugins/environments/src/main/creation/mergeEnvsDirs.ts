/*
 * Lists the folders for new environments: the envs folder of each installation by falling
 * priority, then the given envsDirs, without repeats.
 */
import type { CondaDistribution } from '../../contracts';

const withoutEnd = (folder: string) => folder.replace(/[\\/]+$/, '');

/** The folders to offer for a new environment, those of the best installation first. */
export function mergeEnvsDirs(envsDirs: readonly string[], distributions: readonly CondaDistribution[]): string[] {
  const ofDistributions = distributions
    .toSorted((a, b) => b.priority - a.priority)
    .filter(({ prefix }) => prefix !== '')
    .map(({ prefix }) => {
      // Only a prefix with backslashes and no slash gets a backslash: C:\conda gives
      // C:\conda\envs, C:/conda gives C:/conda/envs.
      const separator = prefix.includes('\\') && !prefix.includes('/') ? '\\' : '/';
      return `${withoutEnd(prefix)}${separator}envs`;
    });
  const folders = new Map<string, string>();
  for (const folder of [...ofDistributions, ...envsDirs]) {
    // The first spelling stays, so /a/envs/ hides a later /a/envs.
    const key = withoutEnd(folder);
    if (key !== '' && !folders.has(key)) folders.set(key, folder);
  }
  return [...folders.values()];
}
