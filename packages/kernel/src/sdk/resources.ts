import { messageOf } from '../errors';
import type { ManifestContribution } from '../manifest/types';
import type { HostServices } from './hostServices';

/** Puts the folder in place of every `${resources}` within a value. */
export function substituteResources(value: unknown, folder: string): unknown {
  if (typeof value === 'string') return value.replaceAll('${resources}', () => folder);
  if (Array.isArray(value)) return value.map((item) => substituteResources(item, folder));
  if (typeof value !== 'object' || value === null) return value;
  return Object.fromEntries(Object.entries(value).map(([key, item]) => [key, substituteResources(item, folder)]));
}

/** A contribution with the paths of its plugin's packaged resources, or as it was after a warning. */
export function resolveContributionResources(
  contribution: ManifestContribution,
  assets: HostServices['assets'] | undefined,
  warn: (reason: string) => void,
): ManifestContribution {
  if (!assets) {
    warn('the host has no assets for its plugin');
    return contribution;
  }
  try {
    const folder = assets.resolve('resources/').replace(/[/\\]+$/, '');
    const { entry } = contribution;
    return { ...contribution, entry: { ...entry, metadata: substituteResources(entry.metadata, folder) } };
  } catch (error) {
    warn(messageOf(error));
    return contribution;
  }
}
