import { createValue, type SdkDomainObjects } from '@vorn/kernel';
import { accountObject } from '../../contracts';

export interface SignedIn {
  isSignedIn(): boolean;
  /** Tells of each change; answers what ends that. */
  subscribe(listener: () => void): () => void;
}

/** Follows whether an account is signed in. While nobody knows, none is. */
export function trackSignedIn(domainObjects: Pick<SdkDomainObjects, 'track'>): SignedIn {
  const isSignedIn = createValue(false);
  let stopFollowing: () => unknown = () => {};
  domainObjects.track(accountObject, {
    added(account) {
      stopFollowing = account.subscribe(({ signedIn }) => isSignedIn.set(signedIn === true));
      isSignedIn.set(account.getState().signedIn === true);
    },
    removed() {
      void stopFollowing();
      isSignedIn.set(false);
    },
  });
  return { isSignedIn: isSignedIn.get, subscribe: isSignedIn.subscribe };
}
