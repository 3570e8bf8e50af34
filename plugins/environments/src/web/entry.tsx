/*
 * Registers the settings section and the chat views of the plugin; the settings page sits behind a
 * dynamic import, so its code is not part of this entry.
 */
import { definePlugin } from '@vorn/kernel';
import { lateView } from '@vorn/ui';
import { FlaskConical } from 'lucide-react';
import { environmentsPlugin } from '../contracts';
import { registerChatViews } from './chat/registerChatViews';

export const environmentsRendererPlugin = definePlugin({
  register(sdk) {
    sdk.extensions.implement(environmentsPlugin.settingsSections.environments, {
      component: lateView(async () => (await import('./page/EnvironmentsSettings')).EnvironmentsSettings),
      icon: FlaskConical,
    });
    registerChatViews(sdk);
  },
});
