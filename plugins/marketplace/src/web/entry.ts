/*
 * Registers the Marketplace page as a settings section. The page comes through a dynamic import,
 * so its code is not loaded along with this entry.
 */
import { definePlugin } from '@vorn/kernel';
import { lateView } from '@vorn/ui';
import { Bot } from 'lucide-react';
import { marketplacePlugin } from '../contracts';

export const marketplaceRendererPlugin = definePlugin({
  register(sdk) {
    sdk.extensions.implement(marketplacePlugin.settingsSections['vorn-marketplace'], {
      component: lateView(async () => (await import('./page/MarketplacePage')).MarketplacePage),
      icon: Bot,
    });
  },
});
