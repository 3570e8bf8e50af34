/*
 * Puts the diagnostics page into the settings sections of the developer plugin. The page's module
 * is imported inside `lateView`'s callback, so loading this entry does not load it.
 */
import { definePlugin } from '@vorn/kernel';
import { lateView } from '@vorn/ui';
import { Activity } from 'lucide-react';
import { developerPlugin } from '../contracts';

export { domainMapRendererPlugin } from './domain-map/entry';

const DiagnosticsPage = lateView(async () => (await import('./diagnostics/DiagnosticsPage')).DiagnosticsPage);

export const developerRendererPlugin = definePlugin({
  register(sdk) {
    sdk.extensions.implement(developerPlugin.settingsSections.diagnostics, {
      component: DiagnosticsPage,
      icon: Activity,
    });
  },
});
