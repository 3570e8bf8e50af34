/*
 * Keeps the selection in the navigation state and not in React state: selecting navigates to the
 * same path with another search, and the value returned follows once that state has changed.
 */
import { logFailure } from '@vorn/kernel';
import { useDomainObject, useDomainState, useKernel, useSdk } from '@vorn/kernel/react';
import { navigationObject } from '@vorn/plugin-shell/contracts';

/** The folder of the environment whose page is open. It is part of the window's address. */
export function useSelectedEnvironment(): [string | undefined, (prefix: string | undefined) => void] {
  const { windowId } = useKernel();
  const sdk = useSdk();
  const navigation = useDomainObject(navigationObject);
  const location = useDomainState(navigationObject, ({ windows }) => windows[windowId ?? 'main']);
  const select = (prefix: string | undefined) => {
    if (!navigation || !location) return;
    const search: Record<string, string> = prefix === undefined ? {} : { env: prefix };
    void navigation.methods
      .navigate({ path: location.path, search })
      .catch(logFailure(sdk, 'Could not open the environment'));
  };
  // An empty env counts as no selection, as does a window whose location is not known yet.
  return [location?.search.env || undefined, select];
}
