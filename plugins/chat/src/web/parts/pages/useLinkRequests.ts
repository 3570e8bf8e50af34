import { kernelOsObject } from '@vorn/kernel';
import { useDomainObject } from '@vorn/kernel/react';
import { useId } from 'react';
import { confirmOpenLink } from './confirmOpenLink';

/** Asks the person about a link that a page in a frame wants to open. Without a click of theirs nothing happens. */
export function useLinkRequests(): (url: unknown) => void {
  const id = useId();
  const system = useDomainObject(kernelOsObject);
  return (url) => {
    if (!system || typeof url !== 'string' || !URL.canParse(url) || !/^https?:$/.test(new URL(url).protocol)) return;
    if (!navigator.userActivation.isActive) return;
    confirmOpenLink(url, `page-link-${id}`, (address) => system.methods.openExternal({ url: address }));
  };
}
