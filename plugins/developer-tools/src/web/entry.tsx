import { definePlugin } from '@vorn/kernel';
import { Activity } from 'lucide-react';
import { lazy } from 'react';
import { developerPlugin } from '../contracts';

export { domainMapRendererPlugin } from './domain-map/entry';

const DiagnosticsPage = lazy(async () => ({
  default: (await import('./diagnostics/DiagnosticsPage')).DiagnosticsPage,
}));

export const developerRendererPlugin = definePlugin({
  register(sdk) {
    sdk.extensions.implement(developerPlugin.settingsSections.diagnostics, {
      component: DiagnosticsPage,
      icon: Activity,
    });
  },
});
