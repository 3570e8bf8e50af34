import type { PluginSdk } from '@vorn/kernel';
import { accountObject } from '@vorn/plugin-core/contracts';
import { navigationObject } from './navigation';

/** Begins a sign-in to the Vorn account, and shows where it goes on. What goes wrong is told there. */
export function startSignIn({ domainObjects }: Pick<PluginSdk, 'domainObjects'>): void {
  const steps = [
    domainObjects.get(accountObject)?.methods.signIn(),
    domainObjects.get(navigationObject)?.methods.openSettings({ section: 'vorn.shell/account' }),
  ];
  for (const step of steps) step?.catch(() => {});
}
