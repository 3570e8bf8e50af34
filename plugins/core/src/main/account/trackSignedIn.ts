import type { SdkDomainObjects } from '@vorn/kernel';
import { accountObject } from '../../contracts';

export interface SignedIn {
  isSignedIn(): boolean;
  /** Tells of each change; answers what ends that. */
  subscribe(listener: () => void): () => void;
}

/** Follows whether an account is signed in. While nobody knows, none is. */
export function trackSignedIn(domainObjects: Pick<SdkDomainObjects, 'track'>): SignedIn {
  const listeners = new Set<() => void>();
  let isSignedIn = false;
  let stopFollowing: () => unknown = () => {};
  const set = (value: boolean) => {
    if (value === isSignedIn) return;
    isSignedIn = value;
    for (const listener of listeners) listener();
  };
  domainObjects.track(accountObject, {
    added(account) {
      stopFollowing = account.subscribe(({ signedIn }) => set(signedIn === true));
      set(account.getState().signedIn === true);
    },
    removed() {
      void stopFollowing();
      set(false);
    },
  });
  return {
    isSignedIn: () => isSignedIn,
    subscribe(listener) {
      listeners.add(listener);
      return () => void listeners.delete(listener);
    },
  };
}
