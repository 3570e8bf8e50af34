/*
 * Fills the account panel's extension point with a view whose module is imported by a loader,
 * apart from this entry.
 */
import { definePlugin } from '@vorn/kernel';
import { lateView } from '@vorn/ui';
import { fernholdPlugin } from '../contracts';

const AccountPanel = lateView(async () => (await import('./FernholdAccountPanel')).FernholdAccountPanelHost);

export const fernholdRendererPlugin = definePlugin({
  register(sdk) {
    sdk.extensions.implement(fernholdPlugin.accountPanels.fernhold, AccountPanel);
  },
});
