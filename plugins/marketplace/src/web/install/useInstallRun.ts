/*
 * Sends one install request to a list of places and keeps the progress and the outcome as state
 * for the dialog. A click is tracked once for the whole run, a success once for each place.
 */
import { messageOf } from '@vorn/kernel';
import { useTrackEvent } from '@vorn/kernel/react';
import { useState } from 'react';
import { type MarketplaceInstallRequest, type MarketplaceItem, MARKETPLACE_TELEMETRY_EVENTS } from '../../contracts';
import { useInstall } from '../queries/marketplaceQueries';
import { telemetryItemData } from '../queries/windowHooks';
import type { InstallPlace } from './installPlaces';

export interface RunOutcome {
  failed: { place: InstallPlace; message: string }[];
  succeeded: InstallPlace[];
}

/** Installs in one place after the other. What fails in one does not keep the others from trying. */
export function useInstallRun(item: MarketplaceItem) {
  const { mutateAsync } = useInstall();
  const track = useTrackEvent();
  const [isInstalling, setInstalling] = useState(false);
  const [outcome, setOutcome] = useState<RunOutcome>();

  // Failed installations do not reject the promise; the caller has to look at the failed list.
  async function run(
    places: readonly InstallPlace[],
    request: Omit<MarketplaceInstallRequest, 'scope' | 'workspaceId'>,
  ): Promise<RunOutcome> {
    setInstalling(true);
    // Takes the messages of the last try off the screen while the new one runs.
    setOutcome(undefined);
    track(MARKETPLACE_TELEMETRY_EVENTS.installClicked, telemetryItemData(item));
    const result: RunOutcome = { failed: [], succeeded: [] };
    for (const place of places) {
      const { scope, workspaceId } = place;
      try {
        await mutateAsync({ ...request, scope, workspaceId });
        track(MARKETPLACE_TELEMETRY_EVENTS.itemInstalled, telemetryItemData(item, scope));
        result.succeeded.push(place);
      } catch (error) {
        result.failed.push({ place, message: messageOf(error) });
      }
    }
    setInstalling(false);
    setOutcome(result);
    // Returned as well as stored, because the caller still holds the state of its own render and
    // could not read the new outcome from it.
    return result;
  }

  return { isInstalling, outcome, run };
}
