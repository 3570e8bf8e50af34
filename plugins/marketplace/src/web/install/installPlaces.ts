import type { InstalledItem, MarketplaceTarget } from '../../contracts';
import { ALL_WORKSPACES, isInstalledGlobally, remainingTargets } from '../model/installations';

/** What the person chose: all workspaces at once, or some of them, in the order of the choice. */
export type PlaceChoice = 'all' | readonly string[];

export interface InstallPlace {
  label: string;
  scope: 'global' | 'workspace';
  workspaceId?: string;
}

interface Surroundings {
  installations: readonly InstalledItem[];
  targets: readonly MarketplaceTarget[];
  /** Comes first when there is nothing to choose for all. */
  activeWorkspaceId: string | undefined;
}

/** The choice as far as it is still possible: meanwhile the item may have been installed there. */
export function possibleChoice(choice: PlaceChoice, { installations, targets, activeWorkspaceId }: Surroundings) {
  const available = remainingTargets(installations, targets);
  if (choice !== 'all') return choice.filter((id) => available.some((target) => target.id === id));
  if (!isInstalledGlobally(installations)) return choice;
  const first = available.find(({ id }) => id === activeWorkspaceId) ?? available[0];
  return first ? [first.id] : [];
}

export function placesOf(choice: PlaceChoice, targets: readonly MarketplaceTarget[]): InstallPlace[] {
  if (choice === 'all') return [{ label: ALL_WORKSPACES, scope: 'global' }];
  return choice.flatMap((id): InstallPlace[] => {
    const target = targets.find((one) => one.id === id);
    return target ? [{ label: target.name, scope: 'workspace', workspaceId: id }] : [];
  });
}

/** "All workspaces", the name of the only workspace, or how many there are. */
export const placesLabel = (places: readonly InstallPlace[]): string =>
  places.length > 1 ? `${places.length} workspaces` : (places[0]?.label ?? 'Select a location');
