/*
 * Watches the window's location for an install link and hands the caller a request with a fresh
 * id. Each link is remembered, removed from the location and tracked before its outcome is shown:
 * a request, a toast or a warning in the log. The refs outlive renders without causing any, while
 * the request is state, so that setting it renders the caller.
 */
import { kernelFlagsObject } from '@vorn/kernel';
import { useDomainObject, useDomainState, useSdk, useTrackEvent } from '@vorn/kernel/react';
import { navigationObject } from '@vorn/plugin-shell/contracts';
import { toast } from '@vorn/ui';
import { useEffect, useRef, useState } from 'react';
import { MODEL_CATALOG_FLAG } from '../../../contracts';
import { useFlagEnabled } from '../../client/windowHooks';
import { modelInstallLinkTelemetry, parseModelInstallLink } from './parseModelInstallLink';

/** A link asks for a model. The same link twice makes two requests. */
export interface ModelInstallRequest {
  id: number;
  model: string;
  file?: string;
}

/** Takes a link out of the window's location, once, and answers what it asks for. */
export function useModelInstallRequest() {
  const { windowId = '', logger } = useSdk();
  const navigation = useDomainObject(navigationObject);
  const location = useDomainState(navigationObject, ({ windows }) => windows[windowId]);
  const hasCatalog = useFlagEnabled(MODEL_CATALOG_FLAG);
  const areFlagsReady = useDomainState(kernelFlagsObject, ({ ready }) => ready) === true;
  const track = useTrackEvent();
  const [request, setRequest] = useState<ModelInstallRequest>();
  // The search handled last, as text, because a location with equal values may be another object.
  const handled = useRef<string>(undefined);
  const count = useRef(0);

  useEffect(() => {
    const link = location && parseModelInstallLink(location.search);
    if (!link) {
      // Once the search holds no link, the same link may come again and count as new.
      handled.current = undefined;
      return;
    }
    // A flag that reads as off may just not be loaded, so an install link stays in the location
    // until the flags are ready. Refused links do not depend on the flag and go on at once.
    if (link.kind === 'install' && !hasCatalog && !areFlagsReady) return;
    const text = JSON.stringify(location.search);
    // The effect may run again before the navigation has emptied the search; without this check
    // one link would be tracked and requested twice.
    if (text === handled.current) return;
    handled.current = text;
    // Nobody who reopens the page or loads it anew asks for the model again.
    void navigation?.methods.navigate({ windowId, path: location.path, search: {} }).catch(() => {});
    const { event, data } = modelInstallLinkTelemetry(link);
    track(event, data);
    if (link.kind === 'install') {
      if (!hasCatalog) return void toast.error('The model catalog is not available.');
      count.current += 1;
      const { model, file } = link;
      setRequest({ id: count.current, model, ...(file !== undefined && { file }) });
    } else if (link.reason === 'unsupported-action') {
      // The action comes from the link: it is cut to 64 characters, and quoting escapes line
      // breaks that would split the log entry.
      const action = JSON.stringify((location.search.modelAction ?? '').slice(0, 64));
      logger.warn(`Ignored a models link with the unsupported action ${action}.`);
    } else {
      toast.error('This model link is invalid.', { description: 'Check the link and try again.' });
    }
  }, [location, navigation, windowId, hasCatalog, areFlagsReady, track, logger]);

  return { request, clear: () => setRequest(undefined) };
}
