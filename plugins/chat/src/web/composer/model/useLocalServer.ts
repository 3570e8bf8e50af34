/*
 * Tells whether the chosen rail is that of the local server and whether its models are still to
 * come, and offers to start it or to open its settings. The status comes from the shared model
 * selection; the only thing kept here is that a start asked for here is under way.
 */
import { logFailure } from '@vorn/kernel';
import { useDomainObject, useSdk } from '@vorn/kernel/react';
import { navigationObject } from '@vorn/plugin-shell/contracts';
import { useRef, useState } from 'react';
import { useChatModelSelection } from '../../selection/modelSelection';

/** The server of this computer's own models. Choosing its rail starts it. */
export function useLocalServer(rail: string | undefined) {
  const { modelSource: source, catalog, isCatalogFetching } = useChatModelSelection();
  const navigation = useDomainObject(navigationObject);
  const sdk = useSdk();
  // Held twice: the ref changes at once and stops a second call before the next render, while the
  // state below makes the loading show.
  const starting = useRef(false);
  const [isStarting, setStarting] = useState(false);
  const isRunning = ['ready', 'loading-model'].includes(source?.status ?? '');
  const isComing = ['preparing-runtime', 'starting'].includes(source?.status ?? '');
  const isShown = source !== undefined && rail === source.providerId;
  // A catalog fetch counts only when the source says it has models, so a server without any does
  // not look as if it were loading.
  const isListAwaited = isShown && (isComing || source.pending || (source.hasModels && isCatalogFetching));
  // One listed model ends the loading, whatever the status says.
  const hasListed = catalog?.models.some(({ providerID }) => providerID === source?.providerId) === true;
  return {
    isShown,
    /** Its models are not listed yet, and will be soon. */
    isLoading: !hasListed && (isStarting || isListAwaited),
    start() {
      if (!source || isRunning || isComing || starting.current) return;
      starting.current = true;
      setStarting(true);
      source
        .start()
        // Its state tells why it could not start.
        .catch(() => {})
        .finally(() => {
          // Runs after a failure too, so that the next call can try again.
          starting.current = false;
          setStarting(false);
        });
    },
    openSettings() {
      const section = source?.settingsSection;
      navigation?.methods
        .openSettings(section === undefined ? {} : { section })
        .catch(logFailure(sdk, 'Could not open the settings'));
    },
  };
}
