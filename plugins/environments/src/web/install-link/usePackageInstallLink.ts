/*
 * Watches the address of the current window for a package link and hands the caller a pending
 * install request with a function to dismiss it. A link is copied into state during render, then
 * an effect keyed on its id empties the address, records telemetry and reports a refused link.
 * State outlives the address: clearing the search drops the text but keeps the link, so the
 * request stays pending until it is dismissed.
 */
import { logFailure } from '@vorn/kernel';
import { useDomainObject, useDomainState, useKernel, useSdk } from '@vorn/kernel/react';
import { PACKAGE_SITE_DOMAIN } from '@vorn/plugin-core/contracts';
import { navigationObject } from '@vorn/plugin-shell/contracts';
import { toast } from '@vorn/ui';
import { useEffect, useState } from 'react';
import { ENVIRONMENTS_TELEMETRY_EVENTS } from '../../contracts';
import { useEnvironmentsTelemetry } from '../data/conda';
import {
  type PackageInstallLink,
  type PackageInstallRequest,
  parsePackageInstallLink,
} from './parsePackageInstallLink';

/** Only where it is known what a link calls itself. */
const sourceForTelemetry = (source: string | undefined) => {
  if (source === undefined) return 'none';
  // The source is free text from the link, so an unknown value is reduced to 'other' before it is
  // recorded.
  return source === 'dot-org' ? source : 'other';
};

interface SeenLink {
  /** Each opening of a link is another one. */
  id: number;
  /** As it stands in the address; absent again once it has been taken out. */
  text?: string | undefined;
  link?: PackageInstallLink | undefined;
}

interface PendingLink {
  id: number;
  request: PackageInstallRequest;
}

/** Takes a package link out of the window's address, and answers it until it is dismissed. */
export function usePackageInstallLink(): [PendingLink | undefined, () => void] {
  const { windowId = 'main' } = useKernel();
  const sdk = useSdk();
  const { logger } = sdk;
  const navigation = useDomainObject(navigationObject);
  const location = useDomainState(navigationObject, ({ windows }) => windows[windowId]);
  const track = useEnvironmentsTelemetry();
  const [seen, setSeen] = useState<SeenLink>({ id: 0 });

  const inAddress = location && parsePackageInstallLink(location.search);
  // Compared as text, because equal searches may arrive as different objects.
  const text = inAddress && JSON.stringify(location.search);
  // Setting state during render is sound here because the next pass finds equal texts and stops. A
  // new link raises the id, say from 0 to 1. When the address is emptied, text becomes undefined
  // while id and link stay, so opening the same link again counts as new and gets id 2.
  if (text !== seen.text) {
    setSeen(inAddress ? { id: seen.id + 1, text, link: inAddress } : { ...seen, text: undefined });
  }

  useEffect(() => {
    const { link } = seen;
    // The first run after mounting with no link ends here, with id 0.
    if (!link || !location) return;
    // Keeps the path and empties the search. A failure is logged and does not hold up the
    // telemetry or the messages below.
    void navigation?.methods
      .navigate({ path: location.path, search: {} })
      .catch(logFailure(sdk, 'Could not take the link out of the address'));
    if (link.kind === 'install') {
      const { version, channel, source } = link.request;
      track(ENVIRONMENTS_TELEMETRY_EVENTS.packageInstallLinkReceived, {
        hasVersion: version !== undefined,
        hasChannel: channel !== undefined,
        source: sourceForTelemetry(source),
      });
      return;
    }
    const { reason, source } = link;
    track(ENVIRONMENTS_TELEMETRY_EVENTS.packageInstallLinkRejected, { reason, source: sourceForTelemetry(source) });
    if (reason === 'unsupported-action') {
      // The action comes from the address: it is cut to 64 characters, and JSON.stringify escapes
      // quotes and line breaks so that it stays on one log line.
      const action = JSON.stringify((location.search.packageAction ?? '').slice(0, 64));
      logger.warn(`Ignored a packages link with the unsupported action ${action}.`);
    } else {
      toast.error('This install link is invalid.', {
        description: `Check the link on ${PACKAGE_SITE_DOMAIN} and try again.`,
      });
    }
    // oxlint-disable-next-line react-hooks/exhaustive-deps -- Once for each link.
  }, [seen.id]);

  // A refused link never becomes pending; the effect has already dealt with it.
  const pending = seen.link?.kind === 'install' ? { id: seen.id, request: seen.link.request } : undefined;
  // Dismissing clears the link but keeps id and text. The effect therefore does not run again, and
  // a link still in the address is not taken for a new one.
  return [pending, () => setSeen((before) => ({ ...before, link: undefined }))];
}
