/*
 * Registers the web side of the plugin with the kernel by filling three extension points declared
 * in the contracts: a settings section, a model source for the chat and a status bar item.
 */
import { definePlugin } from '@vorn/kernel';
import { lateView } from '@vorn/ui';
import { MonitorSmartphone } from 'lucide-react';
import {
  LOCAL_MODEL_SERVER,
  LOCAL_MODEL_SETTINGS_SECTION,
  localInferencePlugin,
  MODEL_LOADING_STATUS_ITEM,
} from '../contracts';
import { createLocalModelSource } from './chat-source/createLocalModelSource';
import { LocalModelToasts } from './loading/LocalModelToasts';

export const localInferenceRendererPlugin = definePlugin({
  register(sdk) {
    // The import stands inside the function, so that loading this module does not load the page.
    sdk.extensions.implement(localInferencePlugin.settingsSections[LOCAL_MODEL_SETTINGS_SECTION], {
      component: lateView(async () => (await import('./page/LocalModelServerPage')).LocalModelServerPage),
      icon: MonitorSmartphone,
    });
    sdk.extensions.implement(localInferencePlugin.modelSources[LOCAL_MODEL_SERVER], createLocalModelSource(sdk));
    // This item draws nothing in the bar; it is there to raise toasts.
    sdk.extensions.implement(localInferencePlugin.statusBarItems[MODEL_LOADING_STATUS_ITEM], {
      kind: 'view',
      Component: LocalModelToasts,
    });
  },
});
