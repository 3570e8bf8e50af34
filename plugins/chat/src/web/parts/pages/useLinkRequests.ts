import { useSdk } from '@vorn/kernel/react';
import { openLink } from '@vorn/plugin-shell/contracts';
import { useId } from 'react';
import { confirmOpenLink } from './confirmOpenLink';

/** Asks the person about a link that a page in a frame wants to open. Without a click of theirs nothing happens. */
export function useLinkRequests(): (url: unknown) => void {
  const id = useId();
  const sdk = useSdk();
  return (url) => {
    if (typeof url !== 'string' || !URL.canParse(url) || !/^https?:$/.test(new URL(url).protocol)) return;
    if (!navigator.userActivation.isActive) return;
    confirmOpenLink(url, `page-link-${id}`, (address) => void openLink(sdk, address));
  };
}
